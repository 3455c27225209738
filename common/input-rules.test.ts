/*
 * Checks the order in which `checkInput` applies its rules, and the limits of each input pattern.
 */
import { expect, test } from 'vitest'
import { checkInput, type InputRule, inputPatterns } from './input-rules'

const same: InputRule['customCheck'] = value => ({ status: value === 'abc', msg: 'differs' })

// An empty required text fails before `customCheck` is asked. After that `customCheck` decides
// alone: "abc" passes in the last row although /x/ does not match it.
test.for<[string, InputRule, string | true]>([
  ['', { required: true, requiredMsg: 'empty', reg: /x/, regMsg: 'wrong' }, 'empty'],
  ['y', { required: true, requiredMsg: 'empty', reg: /x/, regMsg: 'wrong' }, 'wrong'],
  ['x', { required: true, reg: /x/ }, true],
  ['', { required: true, requiredMsg: 'empty', customCheck: same }, 'empty'],
  ['ab', { reg: /ab/, customCheck: same }, 'differs'],
  ['abc', { reg: /x/, regMsg: 'wrong', customCheck: same }, true],
])('"%s" against %o', ([value, rule, outcome]) => {
  const passed = outcome === true
  expect(checkInput(value, rule)).toEqual({ passed, errorMsg: passed ? '' : outcome })
})

test.for<[keyof typeof inputPatterns, string[], string[]]>([
  ['phone', ['13812345678', '16612345678', '19212345678'], ['12012345678', '1381234567', '138123456789']],
  ['password', ['abcd_123', '1234567890123456'], ['abc-1234', '1234567', '12345678901234567']],
  ['nickname', ['小明', '一二三四五六七八九十'], ['小', '一二三四五六七八九十一']],
  ['verifyCode', ['1234', '123456'], ['123', '1234567', '12a4']],
])('%s', ([name, right, wrong]) => {
  // The filter keeps the order, so one comparison proves both that the right texts match and that
  // no wrong one slips in.
  expect([...right, ...wrong].filter(text => inputPatterns[name].test(text))).toEqual(right)
})
