/*
 * Pins the text for each kind of failure: the service's own if it has Chinese characters,
 * otherwise a fixed one, and none for `ret`.
 */
import { expect, test } from 'vitest'
import { failureText } from './failure-text'

test.each([
  ['账号或密码错误', { status: 200, data: { code: 1, error: '账号或密码错误' } }],
  ['验证码错误', { status: 400, data: { error: 'Bad Request', message: '验证码错误' } }],
  ['服务器开小差了，请稍后再试', { status: 500, data: { error: 'Internal Server Error' } }],
  ['服务器开小差了，请稍后再试', { status: 502, data: '<html>' }],
  ['请查看您的电脑时间是否正确或网络是否正常', new Error('Network Error')],
  ['', { ret: 2 }],
])('%j is told', (text, failure) => {
  expect(failureText(failure)).toBe(text)
})
