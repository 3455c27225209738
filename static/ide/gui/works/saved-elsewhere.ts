import type { SaveRecord } from '#common/school/work'
import { isFromElsewhere, knowFile } from '#platform/storage/known-files'
import { leaveHomework } from '../session/leave-homework'
import type { Work } from '../session/open-work'
import type { IdeSession } from '../session/session'
import { forgetId, givenId } from './new-id'

/** After so many milliseconds without an answer a save goes on as if nobody else had touched the work. */
const patience = 15_000

/**
 * Makes a new work of what would replace the save of another computer, or a homework that the teacher has got meanwhile.
 * @param signedIn waits for a login that has ended, perhaps by the one on the other computer
 */
export async function unlessSavedElsewhere(
  session: IdeSession,
  record: SaveRecord,
  work: Work,
  signedIn: Promise<unknown>,
): Promise<SaveRecord> {
  const { type, status } = record.project
  // A save whose answer was lost may have arrived, too.
  const id = record.project.id || givenId(work)
  if (!id) return record
  if (work.file) knowFile(work.file)
  await signedIn
  const late = new Promise<undefined>(done => setTimeout(done, patience))
  const { token } = session.store.getState().scratchGui
  const reply = await Promise.race([session.api.getProjectInfo({ id, token }).catch(() => undefined), late])
  const stored = reply?.project
  if (!stored) return record
  const isHandedIn = stored.type === 'HOMEWORK' && stored.status !== 'DRAFT' && status === 'DRAFT'
  if (!isHandedIn && !isFromElsewhere(stored.scratch_url || stored.projects_url)) return record
  forgetId(work, id)
  const anew: SaveRecord = { ...record, op_type: 1, project: { ...record.project, id: null } }
  if (!isHandedIn) return anew
  // A new draft of it would hide the one that was handed in.
  if (type === 'HOMEWORK') leaveHomework(session)
  return { ...anew, project: { ...anew.project, type: 'NORMAL', relation_id: null } }
}
