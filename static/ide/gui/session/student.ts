import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { errorText, log, logFailure } from '../log'
import { idePage } from '../page'
import type { IdeSession } from './session'

/** The name that programs read as the student's. */
export function setUserInfo(vm: VirtualMachine, user?: { nickname?: string }): void {
  if (user?.nickname) vm.postIOData('userData', { username: user.nickname })
}

/** Fetches the student's profile whenever another login token arrives. */
export function followToken(session: IdeSession): () => void {
  const { store } = session
  let token = ''
  const read = () => {
    const current = store.getState().scratchGui.token
    if (current === token) return
    token = current
    if (!token) {
      console.warn('get user info err, no token~')
      return logFailure('get_user_info', ['info'], 'get user info err, no token~')
    }
    if (token !== idePage.userInfo.token) void fetchProfile(session)
  }
  read()
  return store.subscribe(read)
}

/** Also called again by what needs the student's id, should the first request have failed. */
export async function fetchProfile({
  store,
  api,
  vm,
}: Pick<IdeSession, 'store' | 'api' | 'vm'>): Promise<void> {
  const { userInfo } = idePage
  const { token } = store.getState().scratchGui
  if (!token) return
  userInfo.token = token
  try {
    const { user } = await api.getUserInfo({ token })
    // Meanwhile somebody else may have signed in.
    if (userInfo.token !== token) return
    if (!user) return logFailure('get_user_info', ['info'], 'get user info error, sever return null!')
    Object.assign(userInfo, { nickname: user.nickname, user_id: user.id, name: user.name })
    setUserInfo(vm, userInfo)
    vm.runtime.getCloudVarManager().declareVariables()
    idePage.updatePlugsConfig?.(userInfo)
    log('get_user_info', ['info'], 'get user info success!')
  } catch (error) {
    logFailure('get_user_info', ['info'], `get user info err: ${errorText(error)}`)
  }
}
