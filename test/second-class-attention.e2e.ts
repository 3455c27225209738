import type { Course } from '#common/school/lesson'
import { AgoraSocketEvents as events } from '#common/school/second-class'
import { icon } from '#service/lessons/lesson-questions'
import { account as teacher } from '#service/teacher'
import { beginLesson, command } from '#test/harness/second-class'
import { click, hasRecorded, sees } from '#test/harness/sign-in'
import { heardTogether, hears, listenTo } from '#test/harness/sounding'
import { expect, picture, test } from '#test/harness/test'

/** Runs in a page: what it sends gets lost, and nobody tells it. */
function loseWhatIsSent(): void {
  const { send } = WebSocket.prototype
  WebSocket.prototype.send = () => {}
  Object.assign(globalThis, { sendAgain: () => void Object.assign(WebSocket.prototype, { send }) })
}

const courseFields: Partial<Course> = {
  videos: [
    {
      id: 31,
      type: 'MAIN',
      name: '小猫学走路',
      pauses: [
        { pause_time: '00:09', question_id: 71 },
        { pause_time: '00:12', question_id: 72 },
        { pause_time: '00:15', question_id: 73 },
      ],
    },
  ],
  questions: [
    {
      id: 71,
      type: 'DUOXUAN',
      content: { question: '哪些小动物有翅膀？' },
      answer: {
        options: [icon('bird'), icon('rabbit-face'), icon('honeybee')],
        choices: [{ which: 0 }, { which: 2 }],
      },
    },
    { id: 72, type: 'SIKAO', content: { question: '小猫还会去哪里？' } },
    { id: 73, type: 'SIKAO', content: { question: '路上会遇到谁？' } },
  ],
}

test('in the second classroom one voice speaks, and a second press harms nothing', {
  timeout: 300_000,
}, async ({ service, open }) => {
  const { control } = service
  const { account, lessons, messaging, secondClass } = control.areas
  const { id } = account.first
  const student = `u-${id}`
  lessons.set(id, [{ startsIn: -60_000, courseFields, tim_rtc_sdk: true }])
  const page = await open(`static/web/index.html?token=${control.sessions.start(id)}#/scratch`, {
    before: listenTo,
  })
  const press = (selector: string, count = 1) => page.locator(selector).click({ count })
  await beginLesson(page)

  // A recording does not go on out of sight.
  await press('[title="语音"]')
  await press('[title="点击说话"]')
  await hasRecorded(page, 5)
  await press('[title="收起"]')
  await expect
    .poll(() => messaging.records(teacher))
    .toMatchObject([{ messageType: 'FILE', fileName: 'audio' }])
  await press('[title="打开聊天"]')
  await press('[title="举手"]', 2)
  const asked = () => messaging.arrived(teacher).filter(({ elements: [element] }) => element?.type === 'text')
  await expect.poll(asked).toHaveLength(1)

  // The film waits for a note, until somebody plays it, and for the end of a rest.
  command(service, student, '课程视频', '31')
  await hears(page, 'film')
  await press('.note', 2)
  await hears(page, 'note')
  await hears(page, 'film')
  await press('.note')
  await hears(page, 'note')
  await picture(page, 'second-class-note')
  await press('.over[title="播放"]')
  await hears(page, 'film')
  expect(await page.$('.note.playing')).toBeNull()
  secondClass.rest(student, 1)
  await hears(page, 'recess-end')
  await hears(page, 'film')

  // A question comes before a picture of the chat, and options stay marked.
  await page.$eval('input[accept^="image/"]', input => {
    const data = new DataTransfer()
    data.items.add(
      new File(['<svg xmlns="http://www.w3.org/2000/svg"/>'], 'a.svg', { type: 'image/svg+xml' }),
    )
    Object.assign(input, { files: data.files })
    input.dispatchEvent(new Event('change'))
  })
  await press('button.picture')
  await sees(page, '放大')
  await sees(page, '哪些小动物有翅膀？')
  await press('.note')
  await hears(page, 'note')
  for (const letter of ['A', 'C']) await press(`::-p-xpath(//*[@role="option"][b="${letter}"])`, 2)
  await click(page, '确定')
  await sees(page, '奖励加倍')

  // The teacher goes on while the next question is still being announced.
  await hears(page, 'begin-answer')
  command(service, student, '继续上课')
  await hears(page, 'film')
  expect(await heardTogether(page)).toEqual([])

  // The line is dead when the last one opens: the teacher's side hears of it with the next connection.
  const asks = () => secondClass.received(events.STU_DOING_EXERCISE).map(({ question_id }) => question_id)
  await page.evaluate(loseWhatIsSent)
  await hears(page, 'begin-answer')
  await page.evaluate('sendAgain()')
  expect(asks()).toEqual([71, 72])
  control.drop('socket')
  await expect.poll(asks).toEqual([71, 72, 73])
  command(service, student, '继续上课')
  await expect.poll(() => secondClass.received(events.STU_FINISHED_COURSE).length).toBe(1)

  // A slow save says so, above the card of the lesson's end.
  command(service, student, '下课')
  const slow = control.disturb('/works/saved', { delay: Infinity })
  await press('[aria-label="下课啦"] [title="关闭"]')
  await click(page, '保存')
  await sees(page, '作品保存中')
  const onTop = () =>
    page.evaluate(() => document.elementFromPoint(640, 400)?.closest('[role=progressbar]')?.textContent)
  await expect.poll(onTop).toContain('作品保存中')
  await picture(page, 'second-class-saving')
  slow()
})
