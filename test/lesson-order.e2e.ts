/*
 * Sends a class its film and, three times, the same task, and checks that the task's project opens
 * only once the film's question is answered. The tell helper waits for the page's response to each
 * record before the test goes on, so the order of sending is certain. Between the sendings a
 * screen capture is opened over the question and left again. At the end the server asks the page
 * to load anew.
 */
import { SocketEvent } from '#common/school/class-socket'
import type { Course } from '#common/school/lesson'
import { account as teacher } from '#service/teacher'
import { spriteNames } from '#test/harness/class-ide'
import { walkingCat, whoFlies } from '#test/harness/film-questions'
import { click, joinLesson, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const course: Partial<Course> = {
  questions: [whoFlies(71), { id: 76, location: 'MAIN', type: 'FREESTYLE', content: { sample_id: 5 } }],
  samples: [walkingCat],
}

test('what the teacher sends keeps its order', async ({ service, startApp }) => {
  // The task comes while the film's question is still announced.
  const app = await startApp({ ownPace: true })
  const { account, lessons, liveClass, messaging } = service.control.areas
  const id = account.first.id
  const answered: unknown[] = []
  const tell = async (record: { type: string; [field: string]: unknown }) => {
    messaging.command(teacher, `u-${id}`, { ...record, sequenceNumber: service.control.now() })
    answered.push(record.type)
    const responses = () =>
      messaging.records<{ type: string; value?: string }>(teacher).filter(({ type }) => type === 'RESPONSE')
    // The whole list is compared, in order: after the film and one task it has to be VIDEO,
    // MAIN_QUESTION.
    await expect.poll(() => responses().map(({ value }) => value)).toEqual(answered)
  }
  lessons.set(id, [{ startsIn: -60_000, courseFields: course }])
  const page = await joinLesson(app, service)
  await expect.poll(() => liveClass.joins.length).toBe(1)
  const filmPlays = () => page.$eval('.player video', film => !(film as HTMLVideoElement).paused)

  // While the film asks, or is about to, there is no room for a task.
  const task = { type: 'MAIN_QUESTION', id: 76 }
  // Watching starts before the film is sent, since the announcement goes away again.
  const announced = sees(page, '准备好了吗？')
  await tell({ type: 'VIDEO', id: 31, name: '小猫学走路', pauses: [{ pause_time: 4, question_id: 71 }] })
  await announced
  await tell(task)
  await sees(page, '谁会飞？')
  await page.waitForFunction(() => !document.body.innerText.includes('准备好了吗？'))
  // Sent first during the announcement and now during the question, the task may open its project
  // neither time.
  await tell(task)
  expect(await spriteNames(page)).not.toContain('小猫')

  // A picture of the page is cut out: the question waits below, and there is a way out.
  await page.locator('[title="打字"]').click()
  await page.locator('[title="截屏"]').click()
  await page.waitForSelector('.capture .cropper-drag-box')
  await page.waitForSelector('[inert] .option')
  await picture(page, 'screen-capture')
  await page.keyboard.press('Escape')
  await page.waitForFunction(() => !document.querySelector('.capture, [inert] .option'))

  await page.locator('::-p-xpath(//*[@role="option"][b="B"])').click()
  await click(page, '提交')
  await expect.poll(filmPlays).toBe(true)
  // With the question answered and the film running again, the same task now opens its project and
  // stops the film.
  await tell(task)
  await expect.poll(() => spriteNames(page)).toEqual(['Stage', '小猫'])
  expect(await filmPlays()).toBe(false)

  // The notice of it closes by itself, and nobody answers the server.
  const loadsAnew = page.waitForNavigation()
  // No answer is awaited here, so the failure of the request is swallowed.
  void liveClass.ask(id, SocketEvent.COMMAND_MSG, { data: { type: 'reload' } }).catch(() => {})
  await loadsAnew
  await sees(page, '正式开始上课啦')
  expect(app.errors).toEqual([])
})
