import { reactive } from 'vue'
import { removeCookie } from '#common/cookies'
import { bodyOf, createHttp, refusalOf } from '#common/http'
import type { Student } from '#common/school/student'
import { portalStudent } from '../desktop-store'
import { useRootStore } from '../stores/root'
import { WebConfig } from '../web-config'
import { keepLogin } from './keep-login'

/** While it is open, the login page lies over the class page, which keeps the student's open work. */
export const loginLayer = reactive({ open: false })

const waiting: ((token: string) => void)[] = []

/** Resolves when the student has signed in again. */
export function signInAgain(): Promise<string> {
  loginLayer.open = true
  return new Promise(done => waiting.push(done))
}

/**
 * The service no longer knows the token: forgets it and lets the student sign in again, on a page that lies over the
 * open work. Answers the new token.
 */
export function endLogin(): Promise<string> {
  removeCookie('token')
  useRootStore().token = ''
  return signInAgain()
}

/** Asks the service; where the login has ended, again once the student has signed in. */
export async function askSignedIn<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  try {
    return await ask()
  } catch (failure) {
    if (refusalOf(failure)?.status !== 401) throw failure
    await signInAgain()
    return askSignedIn(ask)
  }
}

/** Takes the token of a new login; the open work belongs to one student alone. */
export async function resumeWith(token: string): Promise<void> {
  const { user } = useRootStore()
  if (user.id && (await ownerOf(token)) !== user.id) throw refusal('请使用原来的账号登录')
  keepLogin(token)
  loginLayer.open = false
  for (const done of waiting.splice(0)) done(token)
}

/** Whether this new login of the home page is the same student's. The page then takes it over. */
export async function goesOnWith(token: string | undefined): Promise<boolean> {
  const { user } = useRootStore()
  if (!token || !user.id) return false
  const student = portalStudent()?.id ?? (await ownerOf(token).catch(() => undefined))
  if (student !== user.id) return false
  resumeWith(token).catch(console.warn)
  return true
}

/** Not by the page's own client: nothing else may use the token before its owner is known. */
async function ownerOf(token: string): Promise<number | undefined> {
  const http = createHttp(() => WebConfig.apiBase)
  const path = '/scratch-server/student/users:profile'
  return (await bodyOf(http.get<{ user?: Student }>(path, { headers: { token } }))).user?.id
}

/** Shown as a refusal of the service is. */
function refusal(error: string) {
  return { status: 403, data: { error } }
}
