import { SmsType } from '#common/school/sms-type'
import { randomDigits } from './students'

/** The class client names the purposes. */
export const smsTypeNames: Record<string, number | undefined> = {
  SIGN_UP: SmsType.signUp,
  RESET_PASSWORD: SmsType.resetPassword,
  LOGIN: SmsType.login,
}

export interface SmsCode {
  mobile: string
  type: number
  code: string
  sentAt: number
}

const lifetime = 10 * 60_000
const tries = 5

/** The last code of each mobile number. Nothing is sent: whoever listens shows it. */
export class SmsCodes {
  readonly sent: SmsCode[] = []
  readonly #open = new Map<string, SmsCode & { tries: number }>()
  readonly #listeners: ((code: SmsCode) => void)[] = []

  constructor(readonly now: () => number) {}

  onSent(listener: (code: SmsCode) => void): void {
    this.#listeners.push(listener)
  }

  send(mobile: string, type: number): void {
    const code = { mobile, type, code: randomDigits(6), sentAt: this.now() }
    this.#open.set(mobile, { ...code, tries })
    this.sent.push(code)
    for (const listener of this.#listeners) listener(code)
  }

  /** Without a type, a code for any purpose will do. */
  matches(mobile: string, code: string, type?: number): boolean {
    const open = this.#open.get(mobile)
    if (!open || open.tries-- <= 0 || this.now() - open.sentAt > lifetime) return false
    return open.code === code && (type === undefined || open.type === type)
  }

  /** Like `matches`; a code that was right cannot be used again. */
  use(mobile: string, code: string, type: number): boolean {
    const right = this.matches(mobile, code, type)
    if (right) this.#open.delete(mobile)
    return right
  }
}
