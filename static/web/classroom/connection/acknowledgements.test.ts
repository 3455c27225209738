// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { $Ajax } from '../../shell/server-api'
import { CustomMessageCtrl } from './acknowledgements'

const start = Date.parse('2026-03-04T18:00:00Z')
let sent: { toId: number[]; msg: string }[] = []
let reports: CustomMessageCtrl

beforeEach(() => {
  vi.useFakeTimers({ now: start })
  sent = []
  vi.spyOn($Ajax, 'SendBatchSendMsg').mockImplementation(async body => {
    sent.push(body as never)
    return {}
  })
  reports = new CustomMessageCtrl('t-4711')
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const records = () => sent.map(({ msg }) => JSON.parse(msg))

/** What becomes of a report. */
function outcome(type: string): { of: string } {
  const result = { of: 'waiting' }
  reports.sendCustomMessage({ type, title: type }).then(
    () => (result.of = 'acknowledged'),
    failure => (result.of = failure.message),
  )
  return result
}

const acknowledge = (value: string, number: number) =>
  reports.checkResponseMessage({ type: 'RESPONSE', value, sequenceNumber: start + number })

test('a report waits for its own acknowledgement, five seconds at most', async () => {
  const [exit, first, second] = [outcome('EXIT'), outcome('SYSTEM_TYPE_MSG'), outcome('SYSTEM_TYPE_MSG')]
  await vi.advanceTimersByTimeAsync(10)
  expect(sent[0]!.toId).toEqual([4711])
  expect(records().map(({ sequenceNumber }) => sequenceNumber - start)).toEqual([1, 2, 3])
  expect(first.of).toBe('replaced')
  acknowledge('SYSTEM_TYPE_MSG', 2)
  acknowledge('EXIT', 1)
  await vi.advanceTimersByTimeAsync(4980)
  expect([exit.of, second.of]).toEqual(['acknowledged', 'waiting'])
  await vi.advanceTimersByTimeAsync(10)
  expect(second.of).toBe('timeout')
  vi.mocked($Ajax.SendBatchSendMsg).mockRejectedValueOnce(new Error('Network Error'))
  const lost = outcome('EXIT')
  await vi.advanceTimersByTimeAsync(0)
  expect(lost.of).toBe('发送失败')
})

test.each<[string, [type: string, number?: number][], (number | undefined)[]]>([
  [
    'numbers that grow',
    [
      ['LOCK', 50],
      ['LOCK', 50],
      ['LOCK', 49],
      ['LOCK', 51],
    ],
    [50, 51],
  ],
  [
    'each type by itself',
    [
      ['LOCK', 50],
      ['VIDEO', 20],
    ],
    [50, 20],
  ],
  ['no number, until there is one', [['LOCK'], ['LOCK'], ['LOCK', 3], ['LOCK']], [undefined, undefined, 3]],
  [
    'no chat and no acknowledgement',
    [
      ['RESPONSE', 1],
      ['SOUND_MESSAGE', 2],
      ['PIC_MSG', 3],
    ],
    [],
  ],
])('acknowledges %s', (_name, received, acknowledged) => {
  for (const [type, sequenceNumber] of received)
    reports.responseMessage({ type, ...(sequenceNumber && { sequenceNumber }) })
  expect(records().map(({ sequenceNumber }) => sequenceNumber)).toEqual(acknowledged)
  expect(records().every(({ type }) => type === 'RESPONSE')).toBe(true)
})
