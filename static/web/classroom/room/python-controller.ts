import { $EventBus } from '../../shell/services/event-bus'
import { ScratchController } from './scratch-controller'

/** Has the open Python project saved with the service, or only written to its folder. */
export function savePythonProject(withService = true): Promise<void> {
  return new Promise((success, error) =>
    $EventBus.emit('save-py-project', { isSave: withService, success, error, isDelete: true }),
  )
}

/** The controller of a Python class. Its workspace stands in the page itself, and hears of everything by the event bus. */
export class PythonController extends ScratchController {
  override readonly classType = 'python'
  protected override readonly loadingTimes = { step: 20, work: 1800, end: 200 }
  protected override readonly keepingLimit = 4000
  switchPatterne: 'classRoom' | 'afterClass' | '' = ''
  homeWorkId: number | string = ''

  constructor() {
    super()
    this.classVideoInfo.level = 0
  }

  override async init(): Promise<void> {
    this.startLoading()
    this.takeWindow()
    await this.overLoading()
  }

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

  protected override keepWork(): Promise<void> {
    return new Promise((success, error) => $EventBus.emit('reload-save', { success, error }))
  }
}
