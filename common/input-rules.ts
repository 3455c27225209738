/** What a text box accepts, and what it says otherwise. */
export interface InputRule {
  required?: boolean
  requiredMsg?: string
  reg?: RegExp
  regMsg?: string
  /** Takes the place of `reg`. */
  customCheck?(value: string): { status: boolean; msg?: string }
}

export const inputPatterns = {
  nickname: /^.{2,10}$/u,
  phone: /^1[3-9][0-9]{9}$/,
  password: /^\w{8,16}$/,
  verifyCode: /^[0-9]{4,6}$/,
}

export const phoneLength = 11

/** Could be a mobile number. The service asks no more. */
export const isPhoneLike = (text: string): boolean => text.length === phoneLength && /^1\d+$/.test(text)

export interface InputResult {
  passed: boolean
  /** Empty when the text passed. */
  errorMsg: string
}

export function checkInput(value: string, rule: InputRule): InputResult {
  if (rule.required && !value) return { passed: false, errorMsg: rule.requiredMsg ?? '' }
  if (rule.customCheck) {
    const { status, msg } = rule.customCheck(value)
    return { passed: status, errorMsg: status ? '' : (msg ?? '') }
  }
  if (rule.reg && !rule.reg.test(value)) return { passed: false, errorMsg: rule.regMsg ?? '' }
  return { passed: true, errorMsg: '' }
}
