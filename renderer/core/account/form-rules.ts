import { type InputRule, inputPatterns } from '#common/input-rules'

/** The rules of the account's forms. A form that asks for a password twice hands in its own record to compare with. */

export const registerRules = (form: { password1: string }) =>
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

const password = (name: string): InputRule => ({
  required: true,
  requiredMsg: `${name}不能为空`,
  reg: inputPatterns.password,
  regMsg: '密码格式错误',
})

export const passwordRules = (form: { newPassword: string }) =>
  ({
    password: password('原密码'),
    newPassword: password('新密码'),
    rePassword: {
      required: true,
      requiredMsg: '确认新密码不能为空',
      customCheck: value => ({ status: value === form.newPassword, msg: '两次输入的密码不一致！' }),
    },
  }) satisfies Record<string, InputRule>

export const profileRules = {
  nickname: {
    required: true,
    requiredMsg: '昵称不能为空',
    reg: inputPatterns.nickname,
    regMsg: '昵称长度过长',
  },
  bio: { reg: /^.{0,40}$/u, regMsg: '个性签名长度太长' },
} satisfies Record<string, InputRule>
