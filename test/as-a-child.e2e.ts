/*
 * Starts the app by its script and goes through several errands in one run: a sound check, a
 * recording saved with a block project, a robot project, and a homework handed in. Each project
 * opens from the home page, and pages are looked up by a part of their address. The service's list
 * of works tells whether something was really saved.
 */
import { waitFor } from '#test/harness/app'
import { BarePage } from '#test/harness/bare-page'
import { expect, test } from '#test/harness/test'

/** The microphone and the camera of a machine that has none. */
const switches = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream']

test('works are saved and the microphone is heard while nobody looks', async ({ service, startApp }) => {
  const { account, homework, lessons, works } = service.control.areas
  const [lesson] = lessons.set(account.first.id, [
    { startsIn: -7 * 24 * 60 * 60_000, status: 1, attended: 1, finished: 1, title: '小猫学走路' },
  ])
  homework.give({
    id: 41,
    course: lesson!.course,
    name: '送小猫回家',
    scratch_url: `${service.origin}/lessons/samples/walk.sb3`,
  })
  const { mobile, password } = account.first
  const app = await startApp({ program: 'scripts/start.js', screen: [1280, 800], switches })

  let home = await BarePage.of(app, '/renderer/')
  await home.type('请输入账号', mobile)
  await home.type('请输入8-16位数字或字母组合', password!)
  await home.press('登录')

  await home.press('准备好了')
  await home.press('开始检测')
  await home.sees('听到你的声音了')
  await home.press('关闭')

  await home.press('图形编程')
  let page = await BarePage.of(app, '/static/web/')
  await page.sees('这里有好玩的视频课')
  // Clicks whatever lies at this point, so the step depends on the layout and on the screen size
  // given above.
  await page.run(() => (document.elementFromPoint(300, 600) as HTMLElement).click())
  await page.press('声音', '[role=tab]')
  await page.point('从素材库选声音')
  await page.press('录制')
  await page.press('开始录音')
  // The counter has to have moved before the recording is stopped.
  await page.sees('1/10')
  await page.press('停止录音')
  // The dialog has to be named, as the editor has a button with the same word, pressed two steps
  // later.
  await page.press('保存', '[role=dialog] button')
  await page.sees('录音1')
  await page.press('保存')
  await expect.poll(() => works.works).toMatchObject([{ type: 'NORMAL' }])
  await closeWindow(page)

  home = await BarePage.of(app, '/renderer/')
  await home.press('机器人')
  page = await BarePage.of(app, '/static/web/')
  await page.press('保存')
  // The newest work stands first, which is also why the homework is looked for at index 0 below.
  await expect.poll(() => works.works).toMatchObject([{ project_subordinate: 2 }, { type: 'NORMAL' }])
  await closeWindow(page)

  home = await BarePage.of(app, '/renderer/')
  await home.press('作业')
  await home.press('做作业')
  page = await BarePage.of(app, '/static/web/')
  await page.press('提交作业')
  await page.press('提交')
  await expect.poll(() => works.works[0]).toMatchObject({ type: 'HOMEWORK', status: 'SUBMITTED' })
})

/**
 * Waits until the page is gone, because the next project is looked up by the same part of an
 * address and could otherwise be found in the old window.
 */
async function closeWindow(page: BarePage): Promise<void> {
  await page.run(() => tavomiDesktop!.closeWindow())
  await page.press('不保存')
  await waitFor('the window to close', () => page.gone)
}
