import type { InputRule } from '#common/input-rules'
import { WebConfig } from '../web-config'

const { regex } = WebConfig

const needed = (requiredMsg: string, reg: RegExp, regMsg: string): InputRule => ({
  required: true,
  requiredMsg,
  reg,
  regMsg,
})
/** The boxes have the names that the service gives them. */
const verify_code = needed('请输入验证码', regex.verifyCode, '请输入正确的验证码格式')
const mobile = needed('请输入手机号码', regex.phone, '请输入正确的手机号码')
const password = needed('请输入密码', regex.password, '请输入正确的密码格式')

export const loginRules = {
  mobile: needed('请输入账号', /^.{1,100}$/u, '请输入账号或昵称'),
  password,
  verify_code,
}

/** For a page on which the student chooses a password: typed twice, the second like the first. */
export function passwordRules(first: () => string) {
  const again: InputRule = {
    required: true,
    requiredMsg: '请再次输入密码',
    customCheck: value => ({ status: value === first(), msg: '两次密码不一致' }),
  }
  return { mobile, verify_code, password1: password, password2: again }
}

export const nicknameRule = needed('请输入昵称', regex.nickname, '请输入正确的昵称格式')
