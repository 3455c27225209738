import { refusalOf } from './http'

const silentService = '请查看您的电脑时间是否正确或网络是否正常'
const brokenService = '服务器开小差了，请稍后再试'

/** What to tell the student about a failed request; nothing when the student closed the captcha. */
export function failureText(failure: unknown): string {
  const refusal = refusalOf(failure)
  if (refusal) {
    const { error, message } = refusal.data
    const texts = [error, message].filter(text => text !== undefined)
    // Programs write the others.
    const told = texts.find(text => /\p{Script=Han}/u.test(text))
    return told ?? (texts.length || refusal.status >= 500 ? brokenService : silentService)
  }
  return failure && typeof failure === 'object' && 'ret' in failure ? '' : silentService
}
