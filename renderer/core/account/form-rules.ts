/*
 * Builds the rule records that checkInput applies to the password and profile forms.
 */
import { type InputRule, inputPatterns } from '#common/input-rules'

const password = (name: string): InputRule => ({
  required: true,
  requiredMsg: `${name}不能为空`,
  reg: inputPatterns.password,
  regMsg: '密码格式错误',
})

/** The repetition is compared with the form's own record. */
export const passwordRules = (form: { newPassword: string }) =>
  ({
    password: password('原密码'),
    newPassword: password('新密码'),
    rePassword: {
      required: true,
      requiredMsg: '确认新密码不能为空',
      // Reads the form at each check, so a later change of newPassword counts as long as it is
      // made on the same object.
      customCheck: value => ({ status: value === form.newPassword, msg: '两次输入的密码不一致！' }),
    },
  }) satisfies Record<string, InputRule>

/**
 * An empty bio passes, being neither required nor too short. The u flag counts code points, so one
 * emoji code point uses one of the 40.
 */
export const profileRules = {
  nickname: {
    required: true,
    requiredMsg: '昵称不能为空',
    reg: inputPatterns.nickname,
    regMsg: '昵称长度过长',
  },
  bio: { reg: /^.{0,40}$/u, regMsg: '个性签名长度太长' },
} satisfies Record<string, InputRule>
