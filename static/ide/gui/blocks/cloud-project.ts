import { errorText, logFailure } from '../log'
import { idePage } from '../page'
import type { IdeSession } from '../session/session'
import { fetchProfile } from '../session/student'
import { fetchWorkId } from '../works/new-id'

const noLogin = '未登陆！ 创建云变量请先登陆'
const noIdForNew = '项目Id生成异常，请重试或者保存项目先'
const noIdForLoaded = '含有云变量项目，生成projectId异常，请重新保存项目先'

/** Cloud variables belong to a work that the service knows. */
export class CloudProject {
  /** Whoever asks while a request runs waits for the same answer. */
  #request?: Promise<void>

  /** @param givesIds a work that was never saved gets its id here */
  constructor(
    private readonly session: Pick<IdeSession, 'vm' | 'store' | 'api' | 'openWork' | 'layers'>,
    private readonly givesIds = false,
  ) {}

  /** Goes on with `make` once there are a student and an id; tells the student why it doesn't. */
  async beforeNew(make: () => void): Promise<void> {
    const { layers, openWork } = this.session
    const work = openWork.current()
    if (!(await this.#hasStudent())) return layers.customAlert(noLogin)
    if (await this.#hasId(noIdForNew)) {
      // Another project may have been opened meanwhile.
      if (openWork.current() === work) make()
    }
  }

  /** Brings the cloud variables of a project that was just opened up to date. */
  async afterLoad(): Promise<void> {
    if (!this.givesIds) return
    const manager = this.session.vm.runtime.getCloudVarManager()
    if (!manager.hasCloudVariables()) return
    if (idePage.projectInfo.projectId) manager.synVariables()
    else await this.#hasId(noIdForLoaded)
  }

  /** The profile is asked for once more: the first request may have failed. */
  async #hasStudent(): Promise<boolean> {
    const { layers, store } = this.session
    if (!idePage.userInfo.user_id && store.getState().scratchGui.token) {
      layers.handleLoading(true, '获取用户信息')
      await fetchProfile(this.session)
      layers.handleLoading(false)
    }
    return Boolean(idePage.userInfo.user_id)
  }

  async #hasId(failure: string): Promise<boolean> {
    if (idePage.projectInfo.projectId) return true
    const { layers } = this.session
    if (!this.givesIds) {
      layers.customAlert(failure)
      return false
    }
    this.#request ??= this.#fetchId().finally(() => {
      this.#request = undefined
    })
    try {
      await this.#request
      return true
    } catch (error) {
      logFailure('get_project_id', ['cloud'], errorText(error))
      layers.customAlert(failure)
      return false
    }
  }

  async #fetchId(): Promise<void> {
    const { openWork, layers } = this.session
    const work = openWork.current()
    layers.handleLoading(true, '获取project_id')
    try {
      openWork.adopt(work, { id: await fetchWorkId(this.session) })
    } finally {
      layers.handleLoading(false)
    }
  }
}
