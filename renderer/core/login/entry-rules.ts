import { type InputRule, inputPatterns } from '#common/input-rules'

/**
 * Boxes by which a student proves a mobile number and chooses a password, by the names that the service gives them. The
 * repetition is compared with the form's own record.
 */
export const entryRules = (form: { password1: string }) =>
  ({
    nickname: {
      required: true,
      requiredMsg: '请输入昵称',
      reg: inputPatterns.nickname,
      regMsg: '请输入正确的昵称格式',
    },
    mobile: {
      required: true,
      requiredMsg: '请输入手机号码',
      reg: inputPatterns.phone,
      regMsg: '请输入正确的手机号码',
    },
    verify_code: {
      required: true,
      requiredMsg: '请输入验证码',
      reg: inputPatterns.verifyCode,
      regMsg: '请输入正确的验证码格式',
    },
    password1: {
      required: true,
      requiredMsg: '请输入密码',
      reg: inputPatterns.password,
      regMsg: '请输入正确的密码格式',
    },
    password2: {
      required: true,
      requiredMsg: '请再次输入密码',
      customCheck: value => ({ status: value === form.password1, msg: '密码匹配不一致，请重新输入' }),
    },
  }) satisfies Record<string, InputRule>
