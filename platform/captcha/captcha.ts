import { deployment } from '#common/deployment'
import { askHere } from './own-box'

/** What the service checks before it sends an SMS code. Spelled so by the captcha's script. */
export interface CaptchaResult {
  /** 0 when the student has passed. */
  ret: number
  ticket: string
  randstr: string
}

type Widget = new (appId: string, answer: (result: CaptchaResult) => void) => { show(): void }

let script: Promise<void> | undefined

function load(address: string): Promise<void> {
  script ??= new Promise((resolve, reject) => {
    const element = document.createElement('script')
    element.src = address
    element.onload = () => resolve()
    element.onerror = () => {
      // The next request for a code tries again.
      script = undefined
      element.remove()
      reject(new Error('The captcha can not be loaded'))
    }
    document.head.append(element)
  })
  return script
}

async function askService(appId: string, address: string): Promise<CaptchaResult> {
  await load(address)
  const { TencentCaptcha } = globalThis as unknown as { TencentCaptcha: Widget }
  return new Promise(resolve => new TencentCaptcha(appId, resolve).show())
}

/** Has the student pass the captcha; fails with its result when the student closes it. */
export async function runCaptcha(): Promise<CaptchaResult> {
  const { captchaAppId, captchaScript } = deployment()
  const result = await (captchaAppId ? askService(captchaAppId, captchaScript) : askHere())
  if (result.ret !== 0) throw result
  return result
}
