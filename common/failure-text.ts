import { refusalOf } from './http'

const silentService = '请查看您的电脑时间是否正确或网络是否正常'

/** What to tell the student about a failed request; nothing when the student closed the captcha. */
export function failureText(failure: unknown): string {
  const refusal = refusalOf(failure)
  if (refusal) return refusal.data.error ?? refusal.data.message ?? silentService
  return failure && typeof failure === 'object' && 'ret' in failure ? '' : silentService
}
