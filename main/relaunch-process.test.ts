/*
 * Checks that the next start is detached only on Windows with no service to keep; a missing option
 * counts as false.
 */
import { expect, test } from 'vitest'
import { nextStart } from './relaunch-process'

test.each([
  ['win32', false, true],
  ['win32', true, false],
  ['darwin', false, false],
] as const)(
  'on %s, with a local service to keep: %s, the next start stands alone: %s',
  (os, keeps, alone) => {
    expect(nextStart(os, keeps).detached === true).toBe(alone)
  },
)
