/*
 * Teaches lessons against a whole service, started anew in a temporary folder for each test. A
 * test books lessons, starts the teachers, which hang their handlers on the classroom areas, and
 * then calls these handlers as the student's page would. Waiting is skipped by faking setTimeout
 * or setInterval alone: the date stays real, so the service's clock is moved by its offset where
 * time has to pass there. Real timers return before the service closes. The checks look at what
 * reached the student, the stars, and what is finished.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import type { Course } from '#common/school/lesson'
import { AgoraSocketEvents } from '#common/school/second-class'
import { areas } from './areas'
import { type Service, startService } from './core/service'
import type { Lesson } from './lessons/records'
import { startSecondTeacher } from './second-teacher'
import { startTeacher, account as teacher } from './teacher'
import { startAfterClass } from './teacher-after-class'
import type { Work } from './works/records'

const minute = 60_000

// A test that fails halfway does not get to its own useRealTimers, and the next one would begin
// with timers that stand still.
afterEach(() => vi.useRealTimers())

/** The student's page comes into the lesson, in either classroom. */
function enter({ control }: Service, { student, course, series }: Lesson): void {
  // The handlers are there only once a teacher has started, so this is called after that. The
  // optional calls let a test start just one of the two teachers.
  const { liveClass, secondClass } = control.areas
  vi.spyOn(secondClass, 'teacherOf').mockReturnValue({ lesson: { members: {} } } as never)
  // The course stands for the room: the teacher takes the current lesson as entered only if its
  // course is this one.
  liveClass.onJoin?.(student, course)
  const data = { class_id: series * 10 }
  secondClass.onMessage?.({ from: `u-${student}`, event: AgoraSocketEvents.STU_JOIN, data })
}

const samples = [{ id: 4, name: '小车出发' }]

test('a lesson ends some time after its video, with questions, stars and goodbye', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-teacher-'))
  const service = await startService({ folder, areas })
  const { account, lessons, liveClass, messaging, stars } = service.control.areas
  const { id } = account.first
  const [lesson] = lessons.set(id, [{ startsIn: -60_000, courseFields: { samples } }])
  startTeacher(service)
  enter(service, lesson!)

  vi.useFakeTimers({ toFake: ['setTimeout'] })
  // A page that is loaded anew reports the end once more.
  for (let times = 0; times < 2; times++) liveClass.onVideo?.(id, { end: true })
  // The task in samples is left to do, so the teacher gives it the full 300 s after the video.
  // After 60 s there must be no record yet.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(messaging.records(`u-${id}`)).toEqual([])
  // The questions come at 300 s, the stars 60 s later and the goodbye after 3 s more. That makes
  // 363 s, well within these 660 s.
  await vi.advanceTimersByTimeAsync(600_000)
  vi.useRealTimers()
  expect(messaging.records(`u-${id}`).map(({ type }) => type)).toEqual(['QUESTION_NAIRE', 'CLASS_OVER'])
  // Ten stars and not twenty: endLesson remembers the lesson's id, so the second report of the
  // video's end changes nothing.
  expect(stars[id]).toEqual({ left: 10, all: 10 })
  expect(lesson!.finished).toBeGreaterThan(0)
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})

/**
 * The relation_id is the id of the one task in samples, which ties this work to it.
 */
const handedIn = { type: 'COURSE_SUBMIT', relation_id: 4 } as const

// Each row holds the name, the course's fields, the work that comes late, and a part of what the
// teacher says when the video ends.
test.each<[string, Partial<Course>, Partial<Work>, string]>([
  [
    'a block work is published',
    { samples },
    { ...handedIn, program: { id: 1, name: '' } },
    '还有 5 分钟：做完作品，再点“发布作品”',
  ],
  ['the robot’s last task is handed in', { classification: 102, samples }, handedIn, '“小车出发”'],
  [
    'the last task of a Python lesson is handed in',
    { type: 12, python_sample_pythons: [] },
    { type: 'HOMEWORK', status: 'SUBMITTED', homework_id: 41 },
    '“密码锁”',
  ],
])('a lesson ends half a minute after %s', async (_when, courseFields, work, told) => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-last-task-'))
  const service = await startService({ folder, areas })
  const { account, homework, lessons, liveClass, messaging, works } = service.control.areas
  const { id } = account.first
  const [lesson] = lessons.set(id, [{ startsIn: -60_000, courseFields }])
  // Only the Python row needs it: its work refers to homework 41, and the teacher names it.
  homework.give({ id: 41, course: lesson!.course, name: '密码锁', scratch_url: '' })
  startTeacher(service)
  enter(service, lesson!)

  vi.useFakeTimers({ toFake: ['setTimeout'] })
  liveClass.onVideo?.(id, { end: true })
  await vi.advanceTimersByTimeAsync(100_000)
  const ends = () => messaging.records(`u-${id}`).filter(({ type }) => type === 'QUESTION_NAIRE').length
  const before = ends()
  works.works.unshift({ student: id, updated: service.control.now(), ...work } as Work)
  // The teacher looks every 3 s what is left, so the work from 100 s is noticed at 102 s. After 30
  // s of practising the questions come at 132 s, and this wait lasts until 134 s. Without the work
  // they would not come before 300 s.
  await vi.advanceTimersByTimeAsync(34_000)
  vi.useRealTimers()
  expect([before, ends()]).toEqual([0, 1])
  // This was written before the work came, so it names what was still left then. The 5 minutes are
  // the 300,000 ms of finishing, put into words by lengthText.
  expect(JSON.stringify(messaging.arrived(`u-${id}`))).toContain(told)
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})

test('a homework is marked a minute after each try, and a lesson that is over has its report at once', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-marks-'))
  const service = await startService({ folder, areas })
  const { account, homework, lessons, stars, works } = service.control.areas
  const student = account.first.id
  // The values only have to be truthy: a lesson gets its report when both are set. The second
  // lesson has neither.
  const over = { attended: 1, finished: 2 }
  const [lesson, missed] = lessons.set(student, [
    { startsIn: -2 * minute, courseFields: { samples }, ...over },
    { startsIn: -minute },
  ])
  // Booked anew, the same homework has another id.
  homework.give({ id: 41, course: lesson!.course, name: '海底合唱', scratch_url: '' })
  const { corrections, reports } = homework.tables
  // The time is the service's, offset included, since the wait for the mark is measured on the
  // same clock.
  const handIn = (id: number, work: Partial<Work>) =>
    works.works.unshift({ id, student, updated: service.control.now(), ...work } as Work)
  const again = { type: 'HOMEWORK', status: 'SUBMITTED', homework_id: 41 } as const
  // Of these three only the second gets a mark: the first is no HOMEWORK, and the third is not
  // SUBMITTED. The first is what the report refers to.
  handIn(1, handedIn)
  handIn(2, again)
  handIn(3, { ...again, status: 'DRAFT' })

  vi.useFakeTimers({ toFake: ['setInterval'] })
  const end = startAfterClass(service)
  // The array goes on growing and is checked again below, so the number is taken now, after the
  // look that startAfterClass makes at once.
  const { length } = corrections
  for (const [time, id] of [
    [minute, 4],
    [2 * minute, 5],
  ] as const) {
    // The interval only makes the teacher look; whether a minute has passed is told by this clock.
    // At one minute work 2 is due, and work 4 is handed in after that, so it is due at two. Five
    // looks in each round must still give one mark each.
    service.control.setClockOffset(time)
    vi.advanceTimersByTime(5000)
    if (id === 4) handIn(id, again)
  }
  end()
  vi.useRealTimers()
  expect(length).toBe(0)
  expect(corrections).toMatchObject([
    { project_id: 2, level: 'A', integrals: 2, remark: expect.stringContaining('三条小鱼') },
    { project_id: 4, level: 'SSS', integrals: 0 },
  ])
  // The newest work stands first: 4, 3, 2 and 1. The last one was given no status.
  expect(works.works.map(({ status }) => status)).toEqual(['FINISHED', 'DRAFT', 'FINISHED', undefined])
  expect(stars[student]).toEqual({ left: 2, all: 2 })
  expect(reports).toMatchObject([{ lesson: lesson!.id, work: 1 }])
  expect(missed!.finished).toBeUndefined()
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})

test('a lesson that takes longer than an hour ends, and not the one of the evening', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-long-lesson-'))
  const service = await startService({ folder, areas })
  const { account, lessons, liveClass, messaging, secondClass } = service.control.areas
  const { id } = account.first
  const from = `u-${id}`
  // Moves the service's clock to noon of today, so that the evening's lesson, seven hours later,
  // falls on the same day whenever the test runs.
  const noon = new Date().setHours(12, 0, 0, 0) - Date.now()
  service.control.setClockOffset(noon)
  const [lesson, evening] = lessons.set(id, [
    { startsIn: -56 * minute, walkIn: true, attended: 1 },
    { startsIn: 420 * minute, series: 7 },
  ])
  startTeacher(service)
  startSecondTeacher(service)

  vi.useFakeTimers({ toFake: ['setTimeout'] })
  enter(service, lesson!)
  // The lesson began 56 minutes before noon, so it has now lasted 66 minutes.
  service.control.setClockOffset(noon + 10 * minute)
  // The connection was lost for a moment.
  enter(service, lesson!)
  liveClass.onVideo?.(id, { end: true })
  secondClass.onMessage?.({ from, event: AgoraSocketEvents.STU_FINISHED_COURSE, data: {} })
  await vi.advanceTimersByTimeAsync(10 * minute)
  vi.useRealTimers()
  // The first two come from the teacher and the third from the second classroom. Other records may
  // lie between them, in any order.
  const ends = [{ type: 'QUESTION_NAIRE' }, { type: 'CLASS_OVER' }, { description: '下课' }]
  expect(messaging.records(from)).toEqual(
    expect.arrayContaining(ends.map(end => expect.objectContaining(end))),
  )
  expect(evening!.finished).toBeUndefined()
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})

test('a lesson that has made room for another one does not end that one', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-next-lesson-'))
  const service = await startService({ folder, areas })
  const { account, lessons, liveClass, messaging, secondClass } = service.control.areas
  const { id } = account.first
  const from = `u-${id}`
  const [lesson] = lessons.set(id, [{ startsIn: -60_000 }])
  startTeacher(service)
  startSecondTeacher(service)

  vi.useFakeTimers({ toFake: ['setTimeout'] })
  enter(service, lesson!)
  liveClass.onVideo?.(id, { end: true })
  secondClass.onMessage?.({ from, event: AgoraSocketEvents.STU_FINISHED_COURSE, data: {} })
  // Nobody enters the new lesson, so the teacher still goes by the old one's id. Its next
  // isOnAfter is false, and endLesson stops before the questions.
  const [next] = lessons.set(id, [{ startsIn: -60_000 }])
  await vi.advanceTimersByTimeAsync(600_000)
  vi.useRealTimers()
  expect([messaging.records(from), next!.finished]).toEqual([[], undefined])
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})

test('a task brings stars, once if the page has heard nothing and sends it again; a homework waits for its mark', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-passes-'))
  const service = await startService({ folder, areas })
  const { account, lessons, messaging, stars } = service.control.areas
  const { id } = account.first
  const [lesson] = lessons.set(id, [{ startsIn: -60_000 }])
  startTeacher(service)
  enter(service, lesson!)

  vi.useFakeTimers({ toFake: ['setTimeout'] })
  // Work with an address that was seen before gets no answer, so these three bring two.
  for (const project_url of ['/first.sb3', '/first.sb3', '/second.sb3'])
    messaging.command(`u-${id}`, teacher, { type: 'HOMEWORK', project_url })
  const last = { type: 'HOMEWORK', workType: 'afterHomeWork', project_url: '/last.csp' }
  messaging.command(`u-${id}`, teacher, last)
  await vi.advanceTimersByTimeAsync(10_000)
  vi.useRealTimers()
  const passed = messaging.records(`u-${id}`).filter(({ type }) => type === 'CHECK_WORK')
  // Each task brings 2 stars, 4 in all. The homework is answered with 0, as its stars come with
  // the mark.
  expect(passed).toMatchObject([{ value: 2 }, { value: 2 }, { value: 0 }])
  expect(stars[id]!.all).toBe(4)
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})

test('the second classroom greets once, as soon as the page hears it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-greeting-'))
  const service = await startService({ folder, areas })
  const { account, lessons, messaging } = service.control.areas
  const from = `u-${account.first.id}`
  const courseFields = { samples: [{ id: 4 }] }
  const [lesson] = lessons.set(account.first.id, [{ startsIn: -60_000, courseFields }])
  startSecondTeacher(service)
  // As long as this is false, no page is there to hear anything, and the greeting has to wait.
  const isPresent = vi.spyOn(messaging, 'isPresent').mockReturnValue(false)

  vi.useFakeTimers({ toFake: ['setTimeout'] })
  for (let times = 0; times < 2; times++) enter(service, lesson!)
  await vi.advanceTimersByTimeAsync(9000)
  const before = messaging.arrived(from).length
  isPresent.mockReturnValue(true)
  await vi.advanceTimersByTimeAsync(200)
  vi.useRealTimers()
  expect([before, messaging.arrived(from).length]).toEqual([0, 2])
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})

test('the second classroom goes on in time, however often the page tells its question', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-second-teacher-'))
  const service = await startService({ folder, areas })
  const { account, lessons, messaging, secondClass } = service.control.areas
  const { id } = account.first
  const from = `u-${id}`
  const courseFields = { questions: [{ id: 5, type: 'SIKAO' }] } satisfies Partial<Course>
  const [lesson] = lessons.set(id, [{ startsIn: -60_000, courseFields }])
  startSecondTeacher(service)

  vi.useFakeTimers({ toFake: ['setTimeout'] })
  enter(service, lesson!)
  const event = AgoraSocketEvents.STU_DOING_EXERCISE
  // The page tells its question at 0, 20 and 40 s. If each telling pushed the end back by more
  // than 20 s, there would be no record after these 60 s; more than one would mean that a repeated
  // telling counted again.
  for (let times = 0; times < 3; times++) {
    secondClass.onMessage?.({ from, event, data: { question_id: 5 } })
    await vi.advanceTimersByTimeAsync(20_000)
  }
  vi.useRealTimers()
  expect(messaging.records(from)).toMatchObject([{ description: '继续上课' }])
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})
