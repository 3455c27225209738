import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { captureEvent, type SentEvent, setCaptureInterval, startSending, stopCapture } from './capture'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  stopCapture()
  vi.useRealTimers()
})

/** Events at their times: `n` marks those that come fast. What left is told as "time data", with `n` likewise. */
function run(
  events: [time: number, eventType: string, data: unknown, n?: 'n'][],
  milliseconds?: number,
): string[] {
  const sent: string[] = []
  const start = performance.now()
  setCaptureInterval(150)
  startSending(
    ({ data, n }: SentEvent) => sent.push(`${performance.now() - start} ${data}${n ? ' n' : ''}`),
    milliseconds,
  )
  for (const [time, eventType, data, n] of events) {
    vi.advanceTimersByTime(start + time - performance.now())
    captureEvent(null, null, { eventType, data }, n === 'n')
  }
  vi.advanceTimersByTime(1000)
  return sent
}

test.for([
  {
    case: 'a burst: the newest in each interval, and the last one always',
    events: [10, 60, 110, 160, 210, 260].map((time): [number, string, unknown, 'n'] => [
      time,
      'drag',
      time,
      'n',
    ]),
    sent: ['150 110 n', '300 260 n'],
  },
  {
    case: 'exactly at the end of the interval',
    events: [[150, 'drag', 'a', 'n']],
    sent: ['150 a n'],
  },
  {
    case: 'two kinds at once',
    events: [
      [10, 'drag', 'a', 'n'],
      [20, 'scroll', 'b', 'n'],
      [30, 'drag', 'c', 'n'],
    ],
    sent: ['150 c n', '150 b n'],
  },
  {
    case: 'an event that must not be lost comes after what waits, and begins the interval anew',
    events: [
      [10, 'drag', 'a', 'n'],
      [20, 'drop', 'b'],
      [30, 'drag', 'c', 'n'],
    ],
    sent: ['20 a n', '20 b', '170 c n'],
  },
  {
    case: 'another interval',
    interval: 60,
    events: [
      [10, 'drag', 'a', 'n'],
      [61, 'drag', 'b', 'n'],
    ],
    sent: ['60 a n', '120 b n'],
  },
  {
    case: 'an interval of 0 changes nothing',
    interval: 0,
    events: [[10, 'drag', 'a', 'n']],
    sent: ['150 a n'],
  },
  {
    case: 'written when it leaves, unless it has gone',
    events: [
      [10, 'drag', () => 'late', 'n'],
      [20, 'change', () => undefined],
    ],
    sent: ['20 late n'],
  },
  {
    case: 'the same script twice in a row',
    events: [
      [10, 'updateBlock', 'x'],
      [11, 'updateBlock', 'x'],
      [12, 'delBlock', 'y'],
      [13, 'updateBlock', 'x'],
    ],
    sent: ['10 x', '12 y', '13 x'],
  },
] as { case: string; interval?: number; events: [number, string, unknown, 'n'?][]; sent: string[] }[])(
  '$case',
  ({ events, interval, sent }) => expect(run(events, interval)).toEqual(sent),
)

test('nothing leaves before the start and after the end, and what fails outside harms nobody', () => {
  const take = vi.fn(() => {
    throw new Error('full')
  })
  vi.spyOn(console, 'warn').mockReturnValue()
  captureEvent(null, null, { eventType: 'a', data: 1 })
  startSending(take)
  const data = { x: 1 }
  captureEvent(null, null, { eventType: 'b', data })
  captureEvent(null, null, { eventType: 'c', data: 3 }, true)
  stopCapture()
  vi.advanceTimersByTime(1000)
  data.x = 2
  expect(take.mock.calls).toEqual([[{ eventType: 'b', data: { x: 1 }, id: expect.any(String) }]])
})
