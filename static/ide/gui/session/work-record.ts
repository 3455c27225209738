import { errorText, logFailure } from '../log'
import { setSample } from '../store/project'
import type { IdeSession } from './session'

/** The service's name of the open work. Its file may hold an older one; that makes no edit. */
export function takeName({ vm, edits }: Pick<IdeSession, 'vm' | 'edits'>, name: string): void {
  edits.withoutEdit(() => {
    vm.runtime.setProjectName(name)
    vm.projectNameListener?.(vm.runtime.getProjectName())
  })
}

/** Name and texts of the open work as the service has them, unless the student has gone on before they come. */
export async function takeRecord(session: IdeSession, id: string): Promise<void> {
  const { vm, store, api, openWork } = session
  const { token } = store.getState().scratchGui
  if (!token) return
  const work = openWork.current()
  const name = vm.runtime.getProjectName()
  try {
    const { project } = await api.getProjectInfo({ id, token })
    if (!project || openWork.current() !== work) return
    if (vm.runtime.getProjectName() === name) takeName(session, project.name)
    const { description, operation_guide } = project
    if (!store.getState().scratchGui.project.sample)
      store.dispatch(setSample({ description: description ?? '', operation_guide: operation_guide ?? '' }))
  } catch (error) {
    logFailure('load_project', ['load_project'], `no record of the work: ${errorText(error)}`)
  }
}
