/*
 * Checks that `oneAtATime` drops a call while another is at work, and takes calls again after a
 * rejection.
 */
import { expect, test } from 'vitest'
import { oneAtATime } from './one-at-a-time'

test('a second press does nothing until the first is done, even if that fails', async () => {
  const begun: { fail(): void }[] = []
  const press = oneAtATime(
    () => new Promise((_done, fail) => begun.push({ fail: () => fail(new Error('no')) })),
  )
  const first = press()
  // Resolves although the first is still pending: a dropped call returns at once.
  await press()
  expect(begun).toHaveLength(1)
  begun[0]!.fail()
  await expect(first).rejects.toThrow('no')
  press()
  expect(begun).toHaveLength(2)
})
