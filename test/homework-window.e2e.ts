import { pressClose } from '#test/harness/app'
import { ideOf } from '#test/harness/class-ide'
import { press, save } from '#test/harness/menu-bar'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const day = 24 * 60 * 60_000

test('who does a homework has its explanation and its task at hand, until it is handed in', async ({
  service,
  startApp,
}) => {
  const { control, origin } = service
  const { account, homework, lessons, works } = control.areas
  const over = { status: 1, attended: 1, finished: 1 }
  const [lesson] = lessons.set(account.first.id, [{ ...over, startsIn: -7 * day, title: '小猫学走路' }])
  homework.give({
    id: 41,
    course: lesson!.course,
    name: '送小猫回家',
    scratch_url: `${origin}/lessons/samples/walk.sb3`,
    cover_url: '/lessons/pictures/homework-1.svg',
    video_url: `${origin}/media/lesson.mp4`,
    prompt: `/lessons/pictures/${encodeURIComponent('任务 让小猫走到 房子的门口.svg')}`,
  })
  const app = await startApp({ errorsExpected: true, screen: [1280, 800] })
  const main = await app.page('main')
  await signIn(main, service)
  await click(main, '作业')
  await click(main, '做作业')
  await click(main, '先看完视频，再点这里做作业哦！', 'p')
  const away = control.disturb('/homeworks/41', { status: 503 })
  await click(main, '打开作业')
  const page = await app.page('class')
  const ide = await ideOf(page)
  await sees(page, '加载失败，点击重试')
  away()
  await click(page, '加载失败，点击重试')
  await page.waitForFunction(
    () => document.querySelector<HTMLImageElement>('[title="回看作业讲解"] img')?.width,
  )
  await picture(page, 'homework-window')
  await page.locator('[title="查看作业任务"]').click()
  await page.waitForFunction(
    () => document.querySelector<HTMLImageElement>('[aria-label="作业任务"] img')?.width,
  )
  await picture(page, 'homework-window-task')
  await page.locator('[aria-label="作业任务"] [title="关闭"]').click()
  await page.locator('[title="回看作业讲解"]').click()
  await page.waitForFunction(() => {
    const video = document.querySelector<HTMLVideoElement>('[role=dialog] video')
    return video && !video.paused && video.currentTime > 0
  })
  await sees(page, '送小猫回家')
  await picture(page, 'homework-window-video')
  await page.locator('[role=dialog] [title="关闭"]').click()

  await press(ide, '提交作业')
  await press(ide, '提交')
  await sees(ide, '作业提交成功')
  await press(ide, '收下星星')
  await press(ide, '我知道了')
  for (const title of ['查看作业任务', '回看作业讲解']) expect(await page.$(`[title="${title}"]`)).toBeNull()
  await save(ide)
  expect(works.works).toMatchObject([
    { type: 'NORMAL', status: 'DRAFT', relation_id: null },
    { type: 'HOMEWORK', status: 'SUBMITTED', homework_id: 41 },
  ])
  await pressClose(page)
})
