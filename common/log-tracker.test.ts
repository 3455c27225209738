/*
 * Drives the tracker with a fake clock, a local storage in memory and a log store that answers
 * when the test says so. Each post adds an entry to `batches` and stays pending until its `answer`
 * is called, which lets a test log more while an upload is under way. Records carry their number
 * as message, so order and loss can be read off as ranges.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Tracker, type TrackerLog, type TrackerOptions } from './log-tracker'

/** A log store whose answers the test gives, one by one. */
const batches: { logs: TrackerLog[]; answer(reply: { code?: number } | Error): Promise<void> }[] = []
const http = {
  post: vi.fn(
    (_address: string, body: { __logs__: TrackerLog[] }) =>
      new Promise((resolve, reject) => {
        batches.push({
          logs: body.__logs__,
          async answer(reply) {
            if (reply instanceof Error) reject(reply)
            else resolve({ data: reply })
            // Lets the tracker's code after its await run, so that queue and status are settled
            // when the caller goes on.
            await vi.advanceTimersByTimeAsync(0)
          },
        })
      }),
  ),
}
/**
 * Every record goes to storage at once here, and 200 may wait. The `ide` options keep the
 * defaults: 50 records, stored after a failure or at the start.
 */
const classClient = {
  projectName: 'web',
  config: { MAX_CACHED_ERROR_LOG_COUNT: 200 },
  upload: { source: () => 'web', http: http as never, keepEvery: true },
} satisfies TrackerOptions
const ide = { projectName: 'IDE', upload: { source: () => 'scratch-ide', http: http as never } }

beforeEach(() => {
  const entries = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, value: string) => entries.set(key, value),
    removeItem: (key: string) => entries.delete(key),
  })
  vi.useFakeTimers({ now: 1_000 })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  batches.splice(0)
  http.post.mockClear()
})

function log(tracker: Tracker, from: number, to: number): void {
  for (let number = from; number <= to; number++) tracker.info({ message: String(number) })
}
const messages = (logs: TrackerLog[]) => logs.map(({ message }) => Number(message))
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => from + index)
const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? 'null')

// `warn` sets its level after the item's own fields, so 9 becomes 3. NaN has the JSON text "null",
// while undefined has none and its field is dropped.
test('a record reaches the log store as texts, the later source of a field winning', () => {
  const tracker = new Tracker(ide)
  tracker.addDefaultParams({ user_id: Number.NaN, client_type: 'web' })
  tracker.warn(
    { tags: ['ide', 'error'], code: 0, payload: {}, message: 'm', level: 9, missing: undefined },
    true,
  )
  expect(batches[0]!.logs).toEqual([
    {
      user_id: 'null',
      client_type: 'web',
      timestamp: '1000',
      tags: '["ide","error"]',
      code: '0',
      payload: '{}',
      message: 'm',
      level: '3',
    },
  ])
  expect(http.post).toHaveBeenCalledWith(
    expect.stringContaining('/log-store/track'),
    expect.objectContaining({ __topic__: 'topic', __source__: 'scratch-ide' }),
    { timeout: 60_000, headers: { 'x-log-apiversion': '0.6.0', 'x-log-bodyrawsize': '1' } },
  )
})

// The first timer finds an empty queue and sends nothing. Record 50 starts a batch; 51 and 52 wait
// behind it, even though 52 asks for real time, and leave with the timer after the answer.
test('the 50th record and every 20 seconds start an upload, one at a time', async () => {
  const tracker = new Tracker(classClient)
  await vi.advanceTimersByTimeAsync(20_000)
  log(tracker, 1, 49)
  expect(batches).toHaveLength(0)
  log(tracker, 50, 51)
  tracker.info({ message: '52' }, { realTime: true })
  expect(batches.map(({ logs }) => messages(logs))).toEqual([range(1, 50)])
  await batches[0]!.answer({})
  await vi.advanceTimersByTimeAsync(20_000)
  expect(messages(batches[1]!.logs)).toEqual([51, 52])
})

test.each([
  ['an error', new Error('Network Error')],
  ['a reply with a code', { code: 5 }],
])('after %s the batch waits in front of what came meanwhile', async (_name, reply) => {
  const tracker = new Tracker(classClient)
  log(tracker, 1, 40)
  tracker.uploadLog()
  log(tracker, 41, 50)
  await batches[0]!.answer(reply)
  expect(messages(tracker.cacheLogs)).toEqual(range(1, 50))
  // Record 51 makes the queue long enough to send 1 to 51. The other 209 wait and are cut to the
  // newest 200, which are 61 to 260. When the batch fails it is put in front again, and the same
  // cut removes all of it.
  log(tracker, 51, 260)
  expect(messages(tracker.cacheLogs).length).toBeLessThanOrEqual(200)
  await batches[1]!.answer(reply)
  expect(messages(tracker.cacheLogs)).toEqual(range(61, 260))
})

test('a reload loses nothing, even when another tracker of the origin took the batch in flight', () => {
  const tracker = new Tracker(classClient)
  log(tracker, 1, 3)
  tracker.uploadLog()
  log(tracker, 4, 5)
  // This tracker takes records 1 to 3 from the shared upload key and clears it. They survive
  // because the class client also wrote its batch in flight, with 4 and 5, under its own key.
  new Tracker(ide)
  expect(messages(new Tracker(classClient).cacheLogs)).toEqual(range(1, 5))
})

// The batch in flight counts as older than the queue: 30 and 30 records make 60, and the cut to 50
// drops 1 to 10.
test('the IDE keeps the newest 50 of the batch in flight and the stored records', () => {
  const record = (message: number) => ({ message })
  localStorage.setItem('trackerUploadLogs', JSON.stringify(range(1, 30).map(record)))
  localStorage.setItem('trackerCacheLogs-IDE', JSON.stringify(range(31, 60).map(record)))
  expect(messages(new Tracker(ide).cacheLogs)).toEqual(range(11, 60))
  expect(messages(stored('trackerCacheLogs-IDE'))).toEqual(range(11, 60))
  expect(stored('trackerUploadLogs')).toBeNull()
  localStorage.setItem('trackerCacheLogs-IDE', '{broken')
  expect(new Tracker(ide).cacheLogs).toEqual([])
})

test('a tracker without upload holds its newest 200 records as they are', async () => {
  const tracker = new Tracker({ projectName: 'zIreru' })
  log(tracker, 1, 250)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(messages(tracker.cacheLogs)).toEqual(range(51, 250))
  expect(tracker.cacheLogs[0]).toEqual({ timestamp: 1000, message: '51', level: 2 })
  // The error list holds 50 and turns away what comes later, so 51 is lost and not 1, the opposite
  // of the queue's rule. `reportLogs` then moves the list to the queue and clears its key.
  for (const message of range(1, 51)) tracker.cacheErrorLog({ message })
  tracker.reportLogs()
  expect(messages(tracker.cacheLogs).slice(-50)).toEqual(range(1, 50))
  expect(stored('trackerErrorLogs-zIreru')).toBeNull()
  await expect(tracker.setConfig('x' as never)).rejects.toThrow('param error')
})
