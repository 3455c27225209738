import { hostPage } from '../page'
import { setToken } from '../store/token'
import type { IdeSession } from './session'

/** Makes a request with the login token; when the login has ended, again as soon as the student has signed in. */
export async function signedIn<Reply>(
  { store }: Pick<IdeSession, 'store'>,
  request: (token: string) => Promise<Reply>,
): Promise<Reply> {
  for (;;) {
    const { token } = store.getState().scratchGui
    try {
      return await request(token)
    } catch (failure) {
      if (!isLoginEnd(failure)) throw failure
      const next = await hostPage.tavoLoginEnded?.(token)
      if (!next) throw failure
      store.dispatch(setToken(next))
    }
  }
}

export function isLoginEnd(failure: unknown): boolean {
  return (failure as { status?: number } | undefined)?.status === 401
}
