import type { Course } from '#common/school/lesson'
import { withRobotTask } from '#service/lessons/lesson-questions'
import { account as teacher } from '#service/teacher'
import { dragOut, run } from '#test/harness/blocks'
import { insideProgram, openRobot } from '#test/harness/robot-ide'
import { click, joinLesson } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

test('a robot lesson has the robot’s workspace, and its program reaches the teacher', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const { account, lessons, messaging, works } = control.areas
  const student = account.first.id
  const robot: Course = { id: 32, title: '认识小飞', type: 10, classification: 102 }
  const courseFields = withRobotTask(robot)
  // The command further down opens the task by this question's id, so the lesson must carry the
  // same question.
  const question = { ...courseFields.questions![0]!, location: 'MAIN' }
  // A robot lesson never moves to the other live classroom.
  lessons.set(student, [
    {
      startsIn: -60_000,
      title: robot.title,
      tim_rtc_sdk: true,
      courseFields: { ...courseFields, questions: [question] },
    },
  ])
  // The size is fixed because the clicks and places below are given in pixels.
  const app = await startApp({ screen: [1280, 800] })
  const page = await joinLesson(app, service)
  const { ide } = await openRobot(app)
  messaging.command(teacher, `u-${student}`, { type: 'MAIN_QUESTION', id: question.id, sequenceNumber: 1 })
  await page.waitForFunction(
    () => document.querySelector<HTMLImageElement>('[aria-label="课堂任务"] img')?.width,
  )
  await page.locator('[aria-label="课堂任务"] [title="关闭"]').click()
  await page.mouse.click(300, 500)
  // The robot is connected meanwhile: nothing may lie over the bar's menus.
  expect(await page.evaluate(() => document.elementFromPoint(230, 82)?.id)).toBe('ideIframe')
  // The start block must exist first, as the next step drops a block into its script.
  await expect.poll(() => run(ide, `return workspace.getBlocksByType('rovik_start').length`)).toBe(1)
  await dragOut(ide, 'rovik_buzzer_tone_set', await insideProgram(ide, 'SUBSTACK'))
  await picture(page, 'robot-class')
  // Where the blocks fill the page, the chat lies over them, and their buttons stand beside it.
  await ide.locator('.blockActions [title="全屏"]').click()
  await page.locator('[title="和老师聊天"]').click()
  // The zoom buttons must end left of 950 on a page 1280 wide, which keeps them clear of the chat.
  await ide.waitForFunction(() => document.querySelector('.blocklyZoom')!.getBoundingClientRect().right < 950)
  await picture(page, 'robot-class-blocks-alone')
  await ide.locator('.blockActions [title="退出全屏"]').click()
  await click(page, '提交作业')
  await click(page, '提交')
  // The teacher's records can hold other messages too, so only homework is counted.
  const handedIn = () => messaging.records(teacher).filter(({ type }) => type === 'HOMEWORK')
  await expect.poll(handedIn).toHaveLength(1)
  const [work] = works.works
  expect(work).toMatchObject({ type: 'COURSE_SUBMIT', project_subordinate: 2 })
  const cover_url = `${service.origin}/works/robot.svg`
  // The message must point to the very work that was stored, by its address.
  expect(handedIn()).toMatchObject([{ project_url: work!.scratch_url, sampleName: '小车出发', cover_url }])
  // A natural width is 0 until the picture has really loaded, so this waits for the cover and not
  // just for its element.
  await page.waitForFunction(
    address => document.querySelector<HTMLImageElement>(`img[src="${address}"]`)?.naturalWidth,
    {},
    cover_url,
  )
  await picture(page, 'robot-class-handed-in')
  expect(app.errors).toEqual([])
})
