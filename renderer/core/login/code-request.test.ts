/*
 * Runs `useCodeRequest` with the captcha and the service's call mocked, so a request goes through
 * without a dialog or a network. One test follows `sent` and `waiting` beyond the countdown, the
 * other looks at the number that reaches `GetVerifyCode`.
 */
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { runCaptcha } from '#platform/captcha/captcha'
import { $Ajax } from '../api/ajax'
import { useCodeRequest } from './code-request'

vi.mock('#platform/captcha/captcha', () => ({ runCaptcha: vi.fn() }))
vi.mock('../api/ajax', () => ({ $Ajax: { GetVerifyCode: vi.fn() } }))

test('a code counts for longer than the next one has to wait', async () => {
  vi.useFakeTimers()
  vi.mocked(runCaptcha).mockResolvedValue({ ret: 0, ticket: 'T', randstr: 'R' })
  const scope = effectScope()
  const form = { smsType: 2, mobile: () => '13800138000', check: () => true, tell: () => {} }
  const { askCode, sent, waiting } = scope.run(() => useCodeRequest(form))!
  expect(sent.value).toBe(false)
  await askCode()
  const states = [[sent.value, waiting.value]]
  // One second more than the minute of waiting: `waiting` falls back to false, while `sent` has
  // nothing that resets it and stays true.
  await vi.advanceTimersByTimeAsync(61_000)
  states.push([sent.value, waiting.value])
  expect(states).toEqual([
    [true, true],
    [true, false],
  ])
  scope.stop()
  vi.useRealTimers()
})

test('the code goes to the number that was checked, whatever is typed until the captcha has come', async () => {
  let typed = '13800138000'
  // Edits the number between the check and the sending. `askCode` reads `mobile()` before it
  // awaits the captcha, so '1390' must not get through.
  vi.mocked(runCaptcha).mockImplementation(async () => {
    typed = '1390'
    return { ret: 0, ticket: 'T', randstr: 'R' }
  })
  const scope = effectScope()
  const form = { smsType: 2, mobile: () => typed, check: () => true, tell: () => {} }
  await scope.run(() => useCodeRequest(form))!.askCode()
  scope.stop()
  expect($Ajax.GetVerifyCode).toHaveBeenCalledWith({
    mobile: '13800138000',
    sms_type: 2,
    ticket: 'T',
    rand_str: 'R',
  })
})
