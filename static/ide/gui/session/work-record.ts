import { errorText, logFailure } from '../log'
import { setSample } from '../store/project'
import type { IdeSession } from './session'

/** Name and texts of the open work as the service has them, unless the student has gone on before they come. */
export async function takeRecord(session: IdeSession, id: string): Promise<void> {
  const { vm, store, api, openWork, edits } = session
  const { token } = store.getState().scratchGui
  if (!token) return
  const work = openWork.current()
  const name = vm.runtime.getProjectName()
  try {
    const { project } = await api.getProjectInfo({ id, token })
    if (!project || openWork.current() !== work) return
    if (vm.runtime.getProjectName() === name) edits.takeName(project.name)
    const { description, operation_guide } = project
    if (!store.getState().scratchGui.project.sample)
      store.dispatch(setSample({ description: description ?? '', operation_guide: operation_guide ?? '' }))
  } catch (error) {
    logFailure('load_project', ['load_project'], `no record of the work: ${errorText(error)}`)
  }
}
