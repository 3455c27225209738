// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { setServerTime } from '#common/clock'
import { WebRouter } from '../../shell/router'
import { $Ajax } from '../../shell/server-api'
import { openClassPage } from '../class-owners'
import { startTimeOf } from '../connection/lesson'

vi.mock('../../shell/router', () => ({ WebRouter: { replace: vi.fn() } }))

const later = { id: 5, book_time: '2026-03-04T20:00:00+08:00' }
const none = { id: undefined }

// Each answer serves one minute of the watch. The clock stands at 18:00 in the +08:00 zone, an
// hour before the lesson at 19:00. Two empty answers in a row make the student leave; one that is
// followed by the lesson does not.
test.for<[string, (object | undefined)[], boolean, string]>([
  ['is moved', [later, later], false, '2026-03-04 20:00:00'],
  ['is cancelled', [none, none], true, '2026-03-04 19:00:00'],
  ['is missing in one answer', [none, later, none], false, '2026-03-04 20:00:00'],
  ['is unknown while the service is away', [none, undefined, undefined, later], false, '2026-03-04 20:00:00'],
])('the lesson that a student waits for %s', async ([, answers, leaves, start]) => {
  vi.useFakeTimers({ now: new Date('2026-03-04T10:00:00Z') })
  setServerTime(Date.now())
  vi.mocked(WebRouter.replace).mockClear()
  const { connection, room } = openClassPage()
  connection.lesson = { ...connection.lesson, id: 5 }
  connection.startTime = '2026-03-04 19:00:00'
  room.awaitStart()
  for (const study_schedule of answers) {
    // An `undefined` answer makes the request fail, which the watch takes as no news: neither
    // cancelled nor moved.
    vi.spyOn($Ajax, 'GetClassInfo').mockImplementation(async () => {
      if (!study_schedule) throw new Error('away')
      return { study_schedule }
    })
    // One pause of the watch, so it asks once before the next answer is put in place.
    await vi.advanceTimersByTimeAsync(60_000)
  }
  room.release()
  expect(WebRouter.replace).toHaveBeenCalledTimes(leaves ? 1 : 0)
  expect(connection.startTime).toBe(start)
  vi.useRealTimers()
})

// The number counts the minutes since the lesson began, and `in` those until the next one, 2 if it
// is not given. While nobody has ended the lesson, 90 minutes still keep the student in it and 241
// do not.
test.for<[string, number, boolean, object, boolean]>([
  ['after its lesson', 90, true, { id: 6 }, true],
  ['after its lesson, which was the last one', 90, true, { id: undefined }, false],
  ['after its lesson, before the class of the next one is open', 90, true, { id: 6, in: 61 }, false],
  ['after its lesson, for the same one', 90, true, { id: 5 }, false],
  ['after having gone on elsewhere', 9, true, { id: 5, isElsewhere: true }, true],
  ['in a lesson that nobody has ended', 241, false, { id: 6 }, true],
  ['in a lesson that runs late', 90, false, { id: 6 }, false],
])('the student asks for the window by “上课” %s', async ([, since, isOver, next, leaves]) => {
  vi.useFakeTimers({ now: new Date('2026-03-04T10:00:00Z') })
  setServerTime(Date.now())
  vi.mocked(WebRouter.replace).mockClear()
  const at = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString()
  // Keeps the listener that the watch registers, so that the test itself can ask for the window.
  let open = () => {}
  const on = (_: string, listener: () => void) => {
    open = listener
    return () => {}
  }
  vi.stubGlobal('tavomiDesktop', { on })
  const study_schedule = { book_time: at('in' in next ? Number(next.in) : 2), ...next }
  vi.spyOn($Ajax, 'GetClassInfo').mockResolvedValue({ study_schedule })
  const { connection, room } = openClassPage()
  connection.lesson = { ...connection.lesson, id: 5 }
  connection.startTime = startTimeOf({ book_time: at(-since) })
  room.awaitStart()
  connection.inClass = !isOver
  connection.isElsewhere = 'isElsewhere' in next
  open()
  // The second request comes while the first still waits for its answer. The first to go on sets
  // `asks`, so the student leaves once and not twice.
  open()
  // Lets the waiting promises settle without reaching the next minute of the watch.
  await vi.advanceTimersByTimeAsync(0)
  room.release()
  expect(WebRouter.replace).toHaveBeenCalledTimes(leaves ? 1 : 0)
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
