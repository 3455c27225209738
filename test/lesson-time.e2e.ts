import { StudyStatus } from '#common/school/lesson'
import { reload } from '#test/harness/app'
import { makeQuick, setClock } from '#test/harness/set-clock'
import { click } from '#test/harness/sign-in'
import { expect, test } from '#test/harness/test'

const minute = 60_000
/** Minutes. */
const jumps = [1440, 3, -480]

/** Runs in a page: which of these words stand there, and the minutes that are counted down. */
function look(words: Record<string, string[]>): string {
  const found = Object.entries(words).flatMap(([selector, wanted]) => {
    const texts = [...document.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) => innerText)
    return wanted.filter(word => texts.some(text => text.trim().split(/\s+/).includes(word)))
  })
  const [, hours, minutes, seconds] = /离上课还有\s*(\d+):(\d+):(\d+)/.exec(document.body.innerText) ?? []
  const left = hours && Math.ceil(60 * Number(hours) + Number(minutes) + Number(seconds) / 60)
  return [...found, left && `还有${left}分`].filter(Boolean).join(' ')
}

const reminder = { '.reminder header': ['开课提醒'] }
const home = {
  '.way': ['进入课堂'],
  '.card.current button': ['上课', '旷课', '请假', '取消请假'],
  ...reminder,
}
/** With the lesson's dialog open. */
const map = { '.actions button': ['上课'], '.actions p': ['上课时间'], ...reminder }
const classWindow = { '[role=alertdialog]': ['立即进入教室', '直接上课', '准备上课', '开始上课'] }

/** Before, in and after the lesson. */
const jumpsWhen = [
  'is in five hours',
  'begins during a sleep',
  'ends during a sleep',
  'is waited for in class',
]

type Row = [what: string, happens: () => unknown, home: string, map: string, classWindow: string]

test('whatever clocks, computer and timetable do, every page knows when the lesson is', async ({
  service,
  startApp,
  open,
}) => {
  const { control } = service
  const { account, lessons } = control.areas
  const student = account.first.id
  const nobody = account.students.add({ mobile: '', password: '', name: '' }).id
  const [lesson] = lessons.set(student, [{ startsIn: 300 * minute, title: '太空大冒险' }])
  const token = control.sessions.start(student)
  // Only this start leaves the home page open beside the class window.
  const app = await startApp({ argument: `tavomi://wisdom?token=${token}`, screen: [1280, 800] })
  const mapPath = `renderer/index.html?token=${token}#/currentSeries?id=${lesson!.series}&isShowCard=0`
  const [main, classPage] = [await app.page('main'), await app.page('class')]
  for (const page of [main, classPage]) {
    await makeQuick(page)
    await reload(page)
  }
  const mapPage = await open(mapPath, { before: makeQuick })
  const pages = [
    [main, home],
    [mapPage, map],
    [classPage, classWindow],
  ] as const
  const shown = () => Promise.all(pages.map(([page, words]) => page.evaluate(look, words)))
  const uncovered = () =>
    classPage.waitForFunction(
      () => document.querySelector('#ideIframe') && !document.querySelector('[role=progressbar]'),
    )
  // A page that opens within the hour goes into the class.
  await uncovered()

  const begun = lesson!.start - 300 * minute
  /** Minutes of the lesson's day. Those that the test takes do not count, or a slow machine would come to the next one. */
  let passed = 0
  /** @param wrong minutes by which the computer's own clock is off */
  const setClocks = (wrong = 0) => {
    const ahead = begun + passed * minute - Date.now()
    control.setClockOffset(ahead)
    return Promise.all(pages.map(([page]) => setClock(page, ahead + wrong * minute)))
  }
  const sleep = (minutes: number) => () => void (passed += minutes)
  /** The school changes the timetable, for which the pages ask every ten minutes. */
  const change = (fields: Partial<typeof lesson>, startsIn?: number) => () => {
    passed += 10
    Object.assign(lesson!, fields, startsIn && { start: begun + (passed + startsIn) * minute })
  }
  const enterClass = async () => {
    await Promise.all([classPage.waitForNavigation(), click(classPage, '立即进入教室')])
    await uncovered()
  }
  const asked = () => control.received('/get_unix').length
  /** The computer's clock alone is set, again and again: nothing changes. */
  const jump = async (expected: string[]) => {
    for (const wrong of jumps) {
      // A page that is asking just now takes over the new clock with the answer, and does not ask again.
      await new Promise(done => setTimeout(done, 1000))
      const before = asked()
      await setClocks(wrong)
      await expect.poll(asked).toBeGreaterThanOrEqual(before + pages.length)
      await new Promise(done => setTimeout(done, 400))
      // One page may have asked twice, and another not yet.
      const message = `the computer's clock is ${wrong} minutes off`
      await expect.poll(shown, { message }).toEqual(expected)
    }
  }

  const rows: Row[] = [
    ['is in five hours', () => {}, '请假', '上课时间', '还有300分'],
    ['comes within the hour, during a sleep', sleep(245), '上课 请假', '上课', '立即进入教室 还有55分'],
    [
      'comes within half an hour',
      sleep(30),
      '进入课堂 上课 请假 开课提醒',
      '上课 开课提醒',
      '立即进入教室 还有25分',
    ],
    ['is left', change({ status: StudyStatus.leave }), '取消请假', '', ''],
    ['is moved', change({ status: StudyStatus.booked }, 120), '请假', '上课时间', '还有120分'],
    ['begins during a sleep', sleep(125), '进入课堂 上课 开课提醒', '上课 开课提醒', '直接上课'],
    ['is cancelled', change({ student: nobody }), '', '', ''],
    [
      'is booked',
      change({ student }, 20),
      '进入课堂 上课 请假 开课提醒',
      '开课提醒',
      '立即进入教室 还有20分',
    ],
    ['ends during a sleep', sleep(300), '', '', ''],
    [
      'is booked again',
      change({ status: StudyStatus.booked }, 29),
      '进入课堂 上课 请假 开课提醒',
      '开课提醒',
      '立即进入教室 还有29分',
    ],
    ['is waited for in class', enterClass, '进入课堂 上课 请假 开课提醒', '开课提醒', '准备上课 还有29分'],
    ['begins in class, during a sleep', sleep(30), '进入课堂 上课 开课提醒', '开课提醒', '开始上课'],
  ]
  for (const [what, happens, ...expected] of rows) {
    await happens()
    await setClocks()
    await expect.poll(shown, { message: `the lesson ${what}` }).toEqual(expected)
    if (jumpsWhen.includes(what)) await jump(expected)
  }
})
