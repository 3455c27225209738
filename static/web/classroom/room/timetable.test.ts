// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followServerTime, now, setServerTime } from '#common/clock'
import { $Ajax } from '../../shell/server-api'
import { box, boxQueue } from '../../shell/services/message-box'
import { openClassPage } from '../class-owners'
import { useClass } from '../use-class'
import { Timetable } from './timetable'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))
/**
 * Vitest moves `vi.mock` above the imports, so what its factory uses has to be hoisted too.
 */
const redirect = vi.hoisted(() => vi.fn())
// The rest of the module stays real; what replaces the redirect lets the tests count how often the
// class is entered.
vi.mock('../../shell/course-redirect', async load => ({
  ...(await load<object>()),
  redirectByCourseType: redirect,
}))

/**
 * The `finish_time` values in the tables below are absolute and hang on this moment: 09:55 is five
 * minutes before it, 16:00 is 360 minutes after.
 */
const start = new Date('2026-03-04T10:00:00Z')
const minute = 60_000
/**
 * The async variant also lets promises settle between timers, which the answers of the service
 * need.
 */
const pass = (minutes: number) => vi.advanceTimersByTimeAsync(minutes * minute)

beforeEach(() => {
  vi.useFakeTimers({ now: start })
  // Server time and the faked computer clock start out equal; some tests then move just one of
  // them.
  setServerTime(start.getTime())
  setActivePinia(createPinia())
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const idle = { ide: null, keep: async () => {}, save: async () => {} }
const exam = { mayGo: async () => true }
const left = () => useClass().room.countDown.left
/**
 * The text of the confirm button tells the questions apart; undefined means that none is open.
 */
const button = () => (box.value.visible ? box.value.request?.confirmButtonText : undefined)

/** What the timetable has from now on. */
function book(minutes: number, fields = {}) {
  // Counted from the server time of the call, so booking the same minutes again later moves the
  // lesson.
  const book_time = new Date(now() + minutes * minute).toISOString()
  const lesson = {
    id: 1,
    book_time,
    course: { id: 2, title: '迷宫', type: 10, classification: 101 },
    ...fields,
  }
  // Replaces the earlier answer, but nobody is told: the timetable learns of it when it asks the
  // service again.
  vi.spyOn($Ajax, 'GetClassInfo').mockResolvedValue({ study_schedule: lesson } as never)
}

function work(minutes: number, fields = {}) {
  book(minutes, fields)
  return openClassPage('scratch').room.timetable
}

/** Hands back what asks for the window elsewhere. */
function inApplication(): () => void {
  // The listener registers itself later, so the function handed back looks `open` up when it is
  // called. Until then it does nothing. The stub has to be in place before the timetable
  // registers.
  let open = () => {}
  const on = (_channel: string, listener: () => void) => {
    open = listener
    return () => {}
  }
  vi.stubGlobal('tavomiDesktop', { on, send() {}, getGlobal() {}, store: () => undefined })
  return () => open()
}

/**
 * The message box is shared by all tests here. A question left open, or a timer still running,
 * would reach into the next case.
 */
async function end(tip: Timetable) {
  tip.stop()
  if (button()) boxQueue.close()
  await vi.advanceTimersByTimeAsync(1000)
}

// Minutes until the lesson, extra fields, the answers given, and the question open at the end.
// Each answer is followed by 130 seconds, so 3.5 minutes shrink to 1 minute 20 and the last
// question comes, while 50 minutes shrink to about 48 and nothing does.
test.for([
  [61, {}, [], undefined],
  [50, {}, [], '立即进入教室'],
  [50, {}, ['close'], undefined],
  [1.5, {}, [], '直接上课'],
  // The hour's reminder comes once, the last one all the same.
  [3.5, {}, ['close'], '直接上课'],
  [1.5, { status: 6 }, [], undefined],
  [-30, { finish_time: '2026-03-04T09:55:00Z' }, [], undefined],
] as const)('a lesson in %f minutes, %j: %j, then "%s"', async ([minutes, fields, answers, text]) => {
  const tip = work(minutes, fields)
  tip.follow(true)
  // Moves no time, but lets the first answer of the service arrive.
  await vi.advanceTimersByTimeAsync(0)
  for (const answer of answers) {
    boxQueue[answer]()
    await vi.advanceTimersByTimeAsync(130_000)
  }
  expect(button()).toBe(text)
  await end(tip)
})

test('a page that waits for a class in a room of the school tells of that one, whatever the timetable has', async () => {
  const book_time = new Date(now() + 90 * minute).toISOString()
  const tip = work(30)
  const { connection } = useClass()
  connection.take({ study_schedule: { id: 7, book_time, course: { title: '机器人' } } } as never)
  connection.isOffline = true
  tip.follow(true)
  await pass(20)
  // The timetable's lesson is now 10 minutes away and would have been asked about; lesson 7 is
  // still 70 minutes off. Twelve minutes later it is 58, within the hour, and its question comes.
  expect([connection.lesson?.id, connection.isOffline, button()]).toEqual([7, true, undefined])
  await pass(12)
  expect(box.value.request?.msg).toBe('您即将上《机器人》，是否进入教室')
  await end(tip)
})

test('when the lesson begins, whoever has stayed at the homework is asked at once', async () => {
  const tip = work(1.5)
  tip.follow(true)
  await vi.advanceTimersByTimeAsync(0)
  boxQueue.close()
  await vi.advanceTimersByTimeAsync(88_000)
  // Of the 90 seconds 88 are gone, and the closed question has stayed away. Four seconds more
  // carry the clock past the beginning.
  expect([left(), button()]).toEqual([2, undefined])
  await vi.advanceTimersByTimeAsync(4000)
  expect(button()).toBe('直接上课')
  await end(tip)
})

test.for([
  [50, '立即进入教室', true],
  [1.5, '直接上课', true],
  [1.5, '直接上课', false],
  [61, undefined, true],
] as const)(
  'a child that has put the question away and asks for the window elsewhere, %f minutes before: "%s"; the service answers: %s',
  async ([minutes, text, answers]) => {
    const open = inApplication()
    const tip = work(minutes)
    tip.follow(true)
    await pass(0)
    boxQueue.close()
    await vi.advanceTimersByTimeAsync(1000)
    expect(button()).toBeUndefined()
    // The question has to come even if the timetable cannot be fetched anew at this moment.
    if (!answers) vi.spyOn($Ajax, 'GetClassInfo').mockRejectedValue(new Error('no network'))
    open()
    await vi.advanceTimersByTimeAsync(1000)
    expect(button()).toBe(text)
    await end(tip)
    vi.unstubAllGlobals()
  },
)

test('the countdown follows a lesson that is moved, and ends with one that is cancelled', async () => {
  const tip = work(300)
  tip.follow(true)
  await vi.advanceTimersByTimeAsync(0)
  const shown = [left()]
  for (const change of [() => book(400), () => book(400, { status: 6 }), () => book(0, { id: undefined })]) {
    change()
    await vi.advanceTimersByTimeAsync(60_000)
    shown.push(left())
  }
  // 300 minutes are 18,000 seconds. The move to 400 minutes is read after one of them has passed,
  // which leaves 399 × 60 = 23,940. Status 6 and a lesson without an id both bring the countdown
  // to zero.
  expect(shown).toEqual([18_000, 23_940, 0, 0])
  await end(tip)
})

test.for<[string, () => unknown, string | undefined]>([
  ['moved away', () => book(300), undefined],
  ['moved to the next minutes', () => book(2.5), '直接上课'],
  ['left', () => book(50, { status: 6 }), undefined],
  ['cancelled', () => book(50, { id: undefined }), undefined],
  ['the same', () => {}, '立即进入教室'],
])('the question stands as long as it is about the lesson that comes: it is %s', async ([, change, text]) => {
  const tip = work(50)
  tip.follow(true)
  await pass(0)
  expect(button()).toBe('立即进入教室')
  change()
  // A little more than a minute, so that the timetable has asked again. The lesson moved to 2.5
  // minutes is then 1.4 away, near enough for the other question.
  await pass(1.1)
  expect(button()).toBe(text)
  await end(tip)
})

test.for([
  ['the reminder', 300, 250, {}, '立即进入教室'],
  ['the start', 300, 310, {}, '直接上课'],
  ['the end', 300, 400, { finish_time: '2026-03-04T16:00:00Z' }, undefined],
] as const)('the computer sleeps through %s', async ([, minutes, slept, since, text]) => {
  const tip = work(minutes)
  tip.follow(true)
  await pass(0)
  // Booked before the clock moves, so the lesson keeps its time; afterwards it would be shifted
  // along with the sleep.
  book(minutes, since)
  // Sleep is a leap of the server time without any timer firing. After 250 of 300 minutes 50 are
  // left; after 310 the lesson has begun; after 400 it is past its end at 360.
  setServerTime(now() + slept * minute)
  await pass(1)
  expect(button()).toBe(text)
  expect(left() > 0).toBe(slept < minutes)
  await end(tip)
})

test.for([1440, 480, 3, -3, -480, -1440])(
  'the computer’s clock jumps by %i minutes: countdown and question stay right',
  async jump => {
    const endFollowing = followServerTime(async () => setServerTime(now()))
    for (const [minutes, text] of [
      [300, undefined],
      [50, '立即进入教室'],
      [-30, '直接上课'],
      [-300, undefined],
    ] as const) {
      const tip = work(minutes)
      tip.follow()
      // Changes the computer's date without running timers. The expected values count just the one
      // minute that really passes: 300 minutes become 299 × 60 seconds, whatever the jump.
      vi.setSystemTime(Date.now() + jump * minute)
      await pass(1)
      expect([button(), left()]).toEqual([text, Math.max(0, minutes - 1) * 60])
      await end(tip)
    }
    endFollowing()
  },
)

const booked = { id: 1 }
test('who stays at an open exam loses nothing, and what Python is just sending arrives before the class takes its place', async () => {
  work(1.5)
  const { connection, room } = useClass()
  let arrive = () => {}
  // Stays pending until `arrive` is called, like work that is still on its way.
  const keep = () => new Promise<void>(done => (arrive = done))
  // Refuses once and then agrees, so the first confirmation must lead nowhere even after `arrive`,
  // and the second must wait for `keep` alone.
  const mayGo = vi.fn(async () => true).mockResolvedValueOnce(false)
  const owners = { connection, exam: { mayGo }, work: { ...idle, keep } }
  const tip = new Timetable({ owners, countDown: room.countDown, lastScene: 'closed', endClass: vi.fn() })
  tip.follow(true)
  await pass(0)
  boxQueue.confirm()
  await pass(0.1)
  arrive()
  await pass(0.1)
  expect(redirect).not.toHaveBeenCalled()
  tip.follow(false, true)
  boxQueue.confirm()
  await pass(0.1)
  expect(redirect).not.toHaveBeenCalled()
  arrive()
  await pass(0.1)
  expect(redirect).toHaveBeenCalledOnce()
  await end(tip)
})

test.for(['confirm', 'cancel'] as const)(
  'a homework that is being handed in arrives before the class, and goes once: %s',
  async answer => {
    // The counter is shared by the whole file; calls from an earlier case would spoil the check
    // for exactly one.
    redirect.mockClear()
    work(1.5)
    const { connection, room } = useClass()
    // Ten seconds: still running at the first check after 6, done at the second after 12. Both
    // answers lead into the class, so both have to wait for it.
    const sending = new Promise(done => setTimeout(done, 10_000))
    const ide = { sending, openProject: { unsaved: false }, makeRoom: async () => true }
    const save = vi.fn(async () => {})
    const owners = { connection, exam, work: { ...idle, save, ide: ide as never } }
    const { countDown } = room
    const tip = new Timetable({ owners, countDown, lastScene: 'closed', endClass: vi.fn() })
    tip.follow(true)
    await pass(0)
    boxQueue[answer]()
    await pass(0.1)
    expect(redirect).not.toHaveBeenCalled()
    await pass(0.1)
    expect(redirect).toHaveBeenCalledOnce()
    expect(save).not.toHaveBeenCalled()
    await end(tip)
  },
)

/**
 * Spread over the default lesson, the explicit undefined removes its id, which is how a timetable
 * without a lesson looks here.
 */
const none = { id: undefined }
// One answer per minute; undefined means that the request fails. The class is left after two
// answers in a row without the lesson. A right answer or a failure in between prevents it, and so
// does the beginning: at 1.5 minutes just one answer comes before it.
test.for<[string, number, (object | undefined)[], boolean]>([
  ['it is cancelled', 40, [none, none], true],
  ['it gets leave', 40, [{ status: 6 }, { status: 6 }], true],
  ['another one comes next', 40, [{ id: 2 }, { id: 2 }], true],
  ['one answer is wrong', 40, [none, booked, none], false],
  ['the service is away', 40, [none, undefined, none, undefined, undefined], false],
  ['it has begun', 1.5, [none, none, none], false],
])('a student waits in the class of a lesson: %s', async ([, minutes, answers, leaves]) => {
  work(minutes)
  const { connection, room } = useClass()
  const { countDown } = room
  // Really leaves the connection, so that the timetable goes on as it would after the end of a
  // class.
  const endClass = vi.fn(async () => connection.leave())
  const tip = new Timetable({
    owners: { connection, exam, work: idle },
    countDown,
    lastScene: 'closed',
    endClass,
  })
  connection.take(await $Ajax.GetClassInfo({ params: {} }))
  connection.roomId = 1
  tip.follow()
  countDown.follow()
  for (const fields of answers) {
    if (fields) book(minutes, fields)
    else vi.spyOn($Ajax, 'GetClassInfo').mockRejectedValue(new Error('no network'))
    await pass(1)
  }
  expect(endClass).toHaveBeenCalledTimes(leaves ? 1 : 0)
  // Each answer takes a minute, so a student who stays still has a countdown if the lesson is
  // further off than there are answers: 40 against 3 or 5, but not 1.5 against 3.
  expect(countDown.left > 0).toBe(!leaves && minutes > answers.length)
  await end(tip)
})

// Another lesson is asked about during lesson 1 if the child presses the button, or unasked once
// lesson 1 is long past, as at 241 minutes. The same id again is no new lesson and brings no
// question.
test.for([
  [90, 2, false, undefined],
  [90, 2, true, '直接上课'],
  [90, 1, true, undefined],
  [241, 2, false, '直接上课'],
  [241, 1, false, undefined],
] as const)(
  'lesson 1 has gone on for %i minutes when %i comes; the child presses “上课”: %s, then "%s"',
  async ([since, next, asks, text]) => {
    work(-since)
    const { connection, room } = useClass()
    const { countDown } = room
    const endClass = vi.fn()
    const tip = new Timetable({
      owners: { connection, exam, work: idle },
      countDown,
      lastScene: 'closed',
      endClass,
    })
    connection.take(await $Ajax.GetClassInfo({ params: {} }))
    connection.roomId = 1
    book(1.5, { id: next })
    const open = inApplication()
    tip.follow()
    // The listener is registered by now and `open` still reaches it; the rest runs as in a
    // browser.
    vi.unstubAllGlobals()
    if (asks) open()
    await pass(2.1)
    // The next lesson was 1.5 minutes away and 2.1 have passed, so the countdown is at zero. The
    // class itself is not ended for the student.
    expect([button(), countDown.left, endClass.mock.calls]).toEqual([text, 0, []])
    // Whoever stays is left alone.
    if (text) boxQueue.close()
    await pass(2.1)
    expect(button()).toBeUndefined()
    await end(tip)
    vi.unstubAllGlobals()
  },
)
