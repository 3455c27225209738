import { $EventBus } from '../../shell/services/event-bus'
import { ScratchController } from './scratch-controller'

/** Saves the open Python project with the service. */
export function savePythonProject(): Promise<void> {
  return new Promise((success, error) =>
    $EventBus.emit('save-py-project', { isSave: true, success, error, isDelete: true }),
  )
}

/** The controller of a Python class. The Python workspace hears of everything by the event bus. */
export class PythonController extends ScratchController {
  override readonly classType = 'python'
  switchPatterne: 'classRoom' | 'afterClass' | '' = ''
  homeWorkId: number | string = ''

  setSwitchPatterne({
    mode = '',
    homeWorkId = '',
    submitHomeworkButton = false,
  }: Partial<Pick<PythonController, 'homeWorkId' | 'submitHomeworkButton'>> & {
    mode?: PythonController['switchPatterne']
  }): void {
    this.switchPatterne = mode
    this.homeWorkId = homeWorkId
    this.submitHomeworkButton = submitHomeworkButton
  }

  override saveProject(): Promise<unknown> {
    return savePythonProject()
  }

  override async reload(): Promise<void> {
    $EventBus.emit('reload-save')
    return super.reload()
  }
}
