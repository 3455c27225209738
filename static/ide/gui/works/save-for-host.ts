import { exporting } from '../session/export-project'
import type { IdeSession } from '../session/session'
import type { SaveOptions, SaveReply } from './save-options'
import { saveProjectToServer } from './save-records'

/** A save as the host asks for it. */
export async function saveProjectOnProgress(
  session: IdeSession,
  options: SaveOptions = {},
): Promise<SaveReply> {
  const { openWork, handleLoading } = session
  // The student goes on meanwhile: a layer that shows then is another's, such as that of the next project.
  const leavesOpenWork = options.type === 'COURSE_SUBMIT' || options.closedProject !== undefined
  const work = openWork.current()
  if (!leavesOpenWork) handleLoading(true, exporting)
  try {
    const reply = await saveProjectToServer(session, options)
    // What was handed in is finished: the student goes on with a work of its own.
    if (!leavesOpenWork) openWork.adopt(work, reply.project)
    return reply
  } finally {
    if (!leavesOpenWork) handleLoading(false)
  }
}
