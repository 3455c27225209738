/*
 * Sends the open homework to the service and then asks for the stars it earns. The loading layer
 * both covers the page and serves as the lock against a second hand-in. Once the homework has
 * arrived, the session leaves it and the open work takes over what the service answered; the stars
 * are requested without anybody waiting for them.
 */
import { retried } from '#common/retried'
import { errorText, record } from '../log'
import { idePage } from '../page'
import { leaveHomework } from '../session/leave-homework'
import type { IdeSession } from '../session/session'
import { isLoginEnd } from '../session/signed-in'
import type { SaveReply } from './save-options'
import { commitHomework } from './save-records'
import type { ShowResult } from './save-work'

/** Hands the homework in. Answers whether it arrived; the reward follows on its own. */
export async function handInHomework(
  session: IdeSession,
  showResult: ShowResult,
  showStars: (count: number) => void,
): Promise<boolean> {
  const { layers, handleLoading, openWork, homeworkId } = session
  if (layers.get().loading) return false
  // Taken before the wait, so that the answer is given to the work that was sent, even if another
  // is open by then.
  const work = openWork.current()
  handleLoading(true, '提交作业中')
  let reply: SaveReply
  try {
    reply = await commitHomework(session, homeworkId)
  } catch {
    handleLoading(false)
    showResult('作业提交失败', false)
    return false
  }
  leaveHomework(session)
  openWork.adopt(work, reply.project)
  openWork.finish(work)
  // Not awaited: requestStars catches its own errors, so a failed reward cannot turn an arrived
  // homework into a failure.
  void requestStars(session, reply.project.id, showStars)
  handleLoading(false)
  return true
}

async function requestStars(
  { api, homeworkId }: IdeSession,
  workId: string | number,
  showStars: (count: number) => void,
): Promise<void> {
  const log = (message: string) => {
    const entry = record('homework_star', ['homework'], message)
    idePage.tracker?.logger({ ...entry, sub_event_id: 'homework', code: 1 })
  }
  try {
    // Built once, outside the retries, so each try carries the same request_id: work 7 gives
    // homework-7.
    const order = {
      add_user_id_list: [Number(idePage.userInfo.user_id)],
      // A homework that was handed in, made of blocks.
      role_type: 12,
      relation_id: Number(homeworkId),
      relation_type_id: 1,
      request_id: `homework-${workId}`,
    }
    const reply = await retried(() => api.grantIntegrals(order), isLoginEnd)
    log(`get praise star request: ${JSON.stringify(reply)}`)
    if (reply.code === 0 && reply.data) showStars(reply.data.give_integrals_num)
  } catch (error) {
    log(`get praise star request exception: ${errorText(error)}`)
  }
}
