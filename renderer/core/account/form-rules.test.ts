/*
 * Runs the rules of the registration, password and profile forms through checkInput and compares
 * the messages that come back. Each row of the table is one rule followed by pairs of a value and
 * its expected message, where an empty message means that the value passes.
 */
import { expect, test } from 'vitest'
import { checkInput, type InputRule } from '#common/input-rules'
import { entryRules } from '../login/entry-rules'
import { passwordRules, profileRules } from './form-rules'

/**
 * The repetition is judged against this record: starry_1 passes as password2 below, starry_2 does
 * not.
 */
const registration = entryRules({ password1: 'starry_1' })
const password = passwordRules({ newPassword: 'moony_12' })

test.for<[InputRule, ...[value: string, text: string][]]>([
  [registration.nickname, ['', '请输入昵称'], ['星', '请输入正确的昵称格式'], ['小星', '']],
  [registration.mobile, ['', '请输入手机号码'], ['12345678901', '请输入正确的手机号码'], ['13912345678', '']],
  [registration.verify_code, ['', '请输入验证码'], ['12a4', '请输入正确的验证码格式'], ['123456', '']],
  [registration.password1, ['', '请输入密码'], ['1234567', '请输入正确的密码格式'], ['starry_1', '']],
  [
    registration.password2,
    ['', '请再次输入密码'],
    ['starry_2', '密码匹配不一致，请重新输入'],
    ['starry_1', ''],
  ],
  [password.password, ['', '原密码不能为空'], ['1234567', '密码格式错误'], ['12345678', '']],
  [password.newPassword, ['', '新密码不能为空'], ['有汉字的密码呀呀', '密码格式错误'], ['moony_12', '']],
  [password.rePassword, ['', '确认新密码不能为空'], ['moony_13', '两次输入的密码不一致！'], ['moony_12', '']],
  [
    profileRules.nickname,
    ['', '昵称不能为空'],
    ['星', '昵称长度过长'],
    ['星'.repeat(11), '昵称长度过长'],
    ['星'.repeat(10), ''],
  ],
  [profileRules.bio, ['', ''], ['好'.repeat(40), ''], ['好'.repeat(41), '个性签名长度太长']],
])('what each box says', ([rule, ...cases]) => {
  // Rebuilds each pair from the value and the message it got, so the whole row can be compared
  // with its own cases.
  expect(cases.map(([value]) => [value, checkInput(value, rule).errorMsg])).toEqual(cases)
})
