/*
 * Keeps the user info on the page and the name in the VM in step with the login token. Each change
 * of the store compares its token with the last one seen; a new one leads to a request, whose
 * reply is copied to the page, then to the VM and the plugs.
 */
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { errorText, log, logFailure } from '../log'
import { idePage } from '../page'
import type { IdeSession } from './session'

/** The name that programs read as the student's. */
export function setUserInfo(vm: VirtualMachine, user?: { nickname?: string }): void {
  if (user?.nickname) vm.postIOData('userData', { username: user.nickname })
}

/** Fetches the student's profile whenever another login token arrives. */
export function followToken({ store, api, vm }: IdeSession): () => void {
  let token = ''
  const read = () => {
    const current = store.getState().scratchGui.token
    if (current === token) return
    // Noted before the request, so other store changes meanwhile do not start it again.
    token = current
    void refreshUser(token)
  }

  async function refreshUser(token: string) {
    if (!token) {
      console.warn('get user info err, no token~')
      return logFailure('get_user_info', ['info'], 'get user info err, no token~')
    }
    const { userInfo } = idePage
    if (token === userInfo.token) return
    // Also marks whose reply is awaited: if token B is written here while A's request runs, A's
    // reply no longer matches and is dropped.
    userInfo.token = token
    try {
      const { user } = await api.getUserInfo({ token })
      // Meanwhile somebody else may have signed in.
      if (userInfo.token !== token) return
      if (!user) return logFailure('get_user_info', ['info'], 'get user info error, sever return null!')
      Object.assign(userInfo, { nickname: user.nickname, user_id: user.id, name: user.name })
      setUserInfo(vm, userInfo)
      idePage.updatePlugsConfig?.(userInfo)
      log('get_user_info', ['info'], 'get user info success!')
    } catch (error) {
      logFailure('get_user_info', ['info'], `get user info err: ${errorText(error)}`)
    }
  }

  // `subscribe` reports only later changes, so a token that is already in the store has to be read
  // here.
  read()
  return store.subscribe(read)
}
