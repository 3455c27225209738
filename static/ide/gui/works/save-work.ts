import { errorText, record } from '../log'
import { hostPage, idePage } from '../page'
import type { IdeSession } from '../session/session'
import { setIdeMode } from '../store/mode'
import type { SaveReply } from './save-options'
import { commitHomework, saveProject, saveToLibrary } from './save-records'

/** Tells the student in a few words how something has ended. */
export type ShowResult = (text: string, success: boolean) => void

/** The save button: the open work, or the draft of the homework that the page was opened for. */
export function saveWork(session: IdeSession, showResult: ShowResult): Promise<void> {
  const { openWork, store, homeworkId } = session
  const { isHomeworkMode } = store.getState().scratchGui.mode
  const work = openWork.current()
  return underCover(session, showResult, async () => {
    const { project } = await saveProject(session, isHomeworkMode ? homeworkId : undefined)
    openWork.adopt(work, project.id)
  })
}

/** The open work's id stays as it is: later saves still go to that one. */
export function saveCopy(session: IdeSession, showResult: ShowResult): Promise<void> {
  return underCover(session, showResult, () => saveToLibrary(session))
}

async function underCover(
  { layers, handleLoading }: IdeSession,
  showResult: ShowResult,
  save: () => Promise<unknown>,
): Promise<void> {
  if (layers.get().loading) return
  handleLoading(true, '作品保存中')
  const success = await save().then(
    () => true,
    () => false,
  )
  handleLoading(false)
  showResult(success ? '保存成功' : '保存失败', success)
}

/** Hands the homework in. Answers whether it arrived; the reward follows on its own. */
export async function handInHomework(
  session: IdeSession,
  showResult: ShowResult,
  showStars: (count: number) => void,
): Promise<boolean> {
  const { layers, handleLoading, openWork, store, homeworkId, product } = session
  if (layers.get().loading) return false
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
  store.dispatch(setIdeMode(false))
  openWork.adopt(work, reply.project.id)
  openWork.finish(work)
  forgetHomework(product.works.hostRoute)
  idePage.tavoIde?.listenerList?.exitHomeworkModeLisener?.()
  void requestStars(session, showStars)
  handleLoading(false)
  return true
}

/** The host's page, loaded anew, opens this editor for the same student, and not for the homework. */
function forgetHomework(route: string): void {
  const token = new URLSearchParams(hostPage.location.search).get('token')
  const login = token ? `?token=${encodeURIComponent(token)}` : ''
  hostPage.history.replaceState(hostPage.history.state, '', `./${login}${route}`)
}

async function requestStars(
  { api, homeworkId }: IdeSession,
  showStars: (count: number) => void,
): Promise<void> {
  const log = (message: string) => {
    const entry = record('homework_star', ['homework'], message)
    idePage.tracker?.logger({ ...entry, sub_event_id: 'homework', code: 1 })
  }
  try {
    const reply = await api.grantIntegrals({
      add_user_id_list: [Number(idePage.userInfo.user_id)],
      // A homework that was handed in, made of blocks.
      role_type: 12,
      relation_id: Number(homeworkId),
      relation_type_id: 1,
    })
    log(`get praise star request: ${JSON.stringify(reply)}`)
    if (reply.code === 0 && reply.data) showStars(reply.data.give_integrals_num)
  } catch (error) {
    log(`get praise star request exception: ${errorText(error)}`)
  }
}
