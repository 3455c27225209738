/*
 * Takes one student into a lesson through an address that carries a class number, and checks that
 * the work handed in carries the same number. `book` replaces the student's lessons before a page
 * is loaded, `tell` sends the teacher's commands as messages, and `enter` confirms the lesson by
 * its title. Later steps rely on the same page being reloaded, since they check what it keeps.
 */
import type { Page } from 'puppeteer-core'
import { account as teacher } from '#service/teacher'
import { spriteNames, uncoveredIde } from '#test/harness/class-ide'
import { walkingCat, walkTask } from '#test/harness/film-questions'
import { makeQuick, setClock } from '#test/harness/set-clock'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import { handIn } from '#test/harness/whole-lesson'

const minute = 60_000

test('a class in a room of the school has its own lesson, and its works say so', async ({
  service,
  open,
}) => {
  const { control } = service
  const { account, lessons, liveClass, messaging, works } = control.areas
  const student = account.first.id
  const tell = (record: object) =>
    messaging.command(teacher, `u-${student}`, { ...record, sequenceNumber: control.now() })
  const looks = () => control.received('study_schedules:current').length
  // The first lesson has been running for a minute and the second is the one of the room. Their
  // titles differ, so the title on the page shows which of them was taken.
  const book = (title: string, startsIn = minute) =>
    lessons.set(student, [
      { startsIn: -minute, title: '太空大冒险' },
      {
        startsIn,
        title,
        offline: true,
        courseFields: { questions: [walkTask], samples: [walkingCat] },
      },
    ])
  const enter = async (page: Page, title: string) => {
    await sees(page, '准备上课')
    await sees(page, `《${title}》`)
    await click(page, '确认')
  }

  book('小猫学走路')
  const token = control.sessions.start(student)
  const page = await open(`static/web/index.html?token=${token}&offline_class_id=7#/scratch`, {
    before: makeQuick,
  })
  await enter(page, '小猫学走路')
  await picture(page, 'school-room')
  // Nobody looks it up in the timetable, which knows another lesson.
  await expect.poll(() => control.received('student/ping').length).toBeGreaterThan(5)
  // The pings awaited above give the page time for a look-up, without which a count of zero would
  // prove little.
  expect(looks()).toBe(0)

  await setClock(page, minute)
  tell({
    type: 'VIDEO',
    id: 31,
    name: '小猫学走路',
    pauses: [{ pause_time: '00:01', question_id: walkTask.id }],
  })
  // Not awaited yet: the teacher's check goes out once the work has arrived, and handing in is
  // awaited after that.
  const handingIn = handIn(page)
  await expect.poll(() => works.works.length).toBe(1)
  tell({ type: 'CHECK_WORK', value: 1 })
  await handingIn
  expect(works.works).toMatchObject([{ type: 'NORMAL', offline_class_id: 7 }])
  expect(await spriteNames(page)).toEqual(['Stage', '小猫'])
  expect([control.received('user_device_infos'), liveClass.joins]).toEqual([[], []])

  // The project stays with its class.
  book('小猫学画画')
  await page.reload()
  await enter(page, '小猫学画画')
  expect(await spriteNames(page)).not.toContain('小猫')

  // Opened long before it, the page waits for its class and leads there.
  book('小猫去旅行', 90 * minute)
  await page.reload()
  await uncoveredIde(page)
  // Of the 90 minutes 45 are left once both clocks have moved; service and page have to agree on
  // the time.
  control.setClockOffset(45 * minute)
  await setClock(page, 45 * minute)
  await click(page, '立即进入教室')
  await enter(page, '小猫去旅行')

  // Without such a lesson it is a page like any other.
  lessons.set(student, [{ startsIn: -minute, title: '太空大冒险' }])
  await page.reload()
  await sees(page, '《太空大冒险》')
})
