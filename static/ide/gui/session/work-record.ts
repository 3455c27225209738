import { errorText, logFailure } from '../log'
import { setSample } from '../store/project'
import type { IdeSession } from './session'
import { isLoginEnd } from './signed-in'

/** The student's login, as soon as there is another one than this. Nobody is asked to sign in for it. */
function loginAfter({ store }: Pick<IdeSession, 'store'>, refused: string): Promise<string> {
  return new Promise(done => {
    const read = () => {
      const { token } = store.getState().scratchGui
      if (!token || token === refused) return
      stop()
      done(token)
    }
    const stop = store.subscribe(read)
    read()
  })
}

/** Name and texts of the open work as the service has them, unless the student has gone on before they come. */
export async function takeRecord(session: IdeSession, id: string): Promise<void> {
  const { vm, store, api, openWork, edits } = session
  const work = openWork.current()
  const name = vm.runtime.getProjectName()
  const ask = async (refused = ''): ReturnType<typeof api.getProjectInfo> => {
    const token = await loginAfter(session, refused)
    return api.getProjectInfo({ id, token }).catch(failure => {
      if (isLoginEnd(failure)) return ask(token)
      throw failure
    })
  }
  try {
    const { project } = await ask()
    if (!project || openWork.current() !== work) return
    if (vm.runtime.getProjectName() === name) edits.takeName(project.name)
    const { sample } = store.getState().scratchGui.project
    const description = sample?.description || project.description || ''
    const operation_guide = sample?.operation_guide || project.operation_guide || ''
    store.dispatch(setSample({ ...sample, description, operation_guide }))
  } catch (error) {
    logFailure('load_project', ['load_project'], `no record of the work: ${errorText(error)}`)
  }
}
