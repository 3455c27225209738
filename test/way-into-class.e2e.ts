import { reload } from '#test/harness/app'
import { makeQuick, setClock } from '#test/harness/set-clock'
import { click, enterLesson, sees } from '#test/harness/sign-in'
import { expect, test } from '#test/harness/test'

const minute = 60_000

/** By the minutes that are left until the lesson. "上课" stands on the home page, and only brings the question back. */
const children: [left: number, answer: string][][] = [
  [[55, '立即进入教室']],
  [
    [55, '我知道了，稍后进入'],
    [1.5, '直接上课'],
  ],
  [
    [55, '×'],
    [1.5, '×'],
    [0, '保存工程进入教室'],
  ],
  [
    [55, '我知道了，稍后进入'],
    [50, '上课'],
    [50, '立即进入教室'],
  ],
]

test('whatever a child answers in the free editor, it is in class when the lesson begins', async ({
  service,
  startApp,
}) => {
  const { control } = service
  const { account, lessons } = control.areas
  const student = account.first.id
  lessons.set(student, [])
  // Only this start leaves the home page open beside the editor.
  const app = await startApp({ argument: `tavomi://wisdom?token=${control.sessions.start(student)}` })
  const [main, editor] = [await app.page('main'), await app.page('class')]
  await makeQuick(editor)
  for (const answers of children) {
    const [lesson] = lessons.set(student, [{ startsIn: 90 * minute, title: '太空大冒险' }])
    await reload(editor)
    // A page that still loads within the hour goes into the class by itself.
    await editor.waitForFunction(
      () => document.querySelector('#ideIframe') && !document.querySelector('[role=progressbar]'),
    )
    const passUntil = (left: number) => {
      const ahead = lesson!.start - left * minute - Date.now()
      control.setClockOffset(ahead)
      return setClock(editor, ahead)
    }
    for (const [left, answer] of answers) {
      await passUntil(left)
      if (answer === '上课') await reload(main).then(() => enterLesson(main))
      else if (answer === '×') await editor.locator('[role=alertdialog] [title="关闭"]').click()
      else await click(editor, answer)
    }
    // In class, which has begun or not.
    await sees(editor, '确认')
    await passUntil(0)
    await sees(editor, '正式开始上课啦')
  }
  expect(app.errors).toEqual([])
})
