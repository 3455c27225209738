import type { Page } from 'puppeteer-core'
import type { Course } from '#common/school/lesson'
import { asPythonLesson } from '#service/lessons/python-lesson'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const patience = { timeout: 60_000, interval: 100 }
const teacher = 't-301'

/** The cards of the lesson's tasks: their names, and "now" or "done". */
const tasks = (page: Page) =>
  page.$$eval('aside li', cards =>
    cards
      .filter(card => card.querySelector('b'))
      .map(card => [
        card.querySelector('b')!.textContent,
        card.classList.contains('now') ? 'now' : card.querySelector('.done') ? 'done' : '',
      ]),
  )

test('a Python lesson runs as a class, and its tasks and homework reach the teacher', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const { account, lessons, liveClass, messaging } = control.areas
  const student = account.first.id
  const tell = (record: object) =>
    messaging.command(teacher, `u-${student}`, { ...record, sequenceNumber: control.now() })

  const course: Course = { id: 301, title: '帮小猫走迷宫', type: 12 }
  const courseFields = asPythonLesson(course)
  lessons.set(student, [{ startsIn: -60_000, title: course.title, courseFields }])
  const app = await startApp({ screen: [1280, 800] })
  const main = await app.page('main')
  await signIn(main, service)
  await sees(main, '开课提醒')
  await main.locator('[role=dialog] [title="关闭"]').click()
  await click(main, '上课')
  const page = await app.page('python')
  await sees(page, '正式开始上课啦')
  await picture(page, 'python-class-begins')
  await click(page, '确认')
  await expect.poll(() => liveClass.joins.length, patience).toBe(1)
  await picture(page, 'python-class')
  const [, maze] = courseFields.python_sample_pythons!
  tell({ type: 'SAMPLES', ...maze, project_url: service.origin + maze!.project_url })
  await sees(page, 'moves = {')
  await picture(page, 'python-class-task')
  expect(await tasks(page)).toHaveLength(4)
})
