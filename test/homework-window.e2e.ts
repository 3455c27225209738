/*
 * Takes a homework from the moment it is opened to its hand-in, against a test service whose state
 * is set first and read back afterwards. What homework.give lays down reaches the window, and what
 * the child saves or submits comes back in works.works, where type, status and homework_id tell a
 * homework from an ordinary project. Failures and delays are put on a path with control.disturb
 * before the page asks for it, and last until the returned function is called or their times run
 * out. Two of the tests start the desktop application; the one between them opens the web page
 * alone.
 */
import type { Page } from 'puppeteer-core'
import { emptyProject } from '#ide/gui/assets/default-project'
import type { IdePage } from '#ide/gui/page'
import { pressClose, waitFor } from '#test/harness/app'
import { ideOf, uncoveredIde } from '#test/harness/class-ide'
import { kept, rename } from '#test/harness/kept-projects'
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
  // Has to stand before the click that opens the window, or the first request would succeed and
  // there would be nothing to retry. It is lifted only once the failure is on the screen.
  const away = control.disturb('/homeworks/41', { status: 503 })
  await click(main, '打开作业')
  const page = await app.page('class')
  const ide = await ideOf(page)
  await sees(page, '加载失败，点击重试')
  away()
  await click(page, '加载失败，点击重试')
  // Without a picture this is undefined, and without a width it is 0; both keep the wait going, so
  // the screenshot cannot come before the picture takes up room.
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
    // paused turns false as soon as playing is asked for; only a currentTime above 0 shows that
    // the film really runs.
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
  // The newest work comes first. Saving after the hand-in has to start an ordinary draft and leave
  // the submitted homework alone; a third work would fail too, as the lengths must agree.
  expect(works.works).toMatchObject([
    { type: 'NORMAL', status: 'DRAFT', relation_id: null },
    { type: 'HOMEWORK', status: 'SUBMITTED', homework_id: 41 },
  ])
  await pressClose(page)
})

/**
 * Reads the header once and does not wait for the button, so false means that it was missing at
 * that moment.
 */
const handInShows = async (page: Page) =>
  (await uncoveredIde(page)).$$eval('header button', buttons =>
    buttons.some(({ innerText }) => innerText.includes('提交作业')),
  )

test('nobody hands in the default project as a homework whose own does not come', async ({
  service,
  open,
}) => {
  const { control, origin } = service
  const { account, assets, homework, lessons, works } = control.areas
  lessons.set(account.first.id, [])
  const token = control.sessions.start(account.first.id)
  const start = origin + assets.put('start.sb3', JSON.stringify({ ...emptyProject, name: '送小猫回家' }))
  homework.give({ id: 41, scratch_url: start })
  homework.give({ id: 42, scratch_url: null as unknown as string })
  const page = await open('static/web/', { errorsExpected: true })
  // Puppeteer leaves a browser dialog open until it is answered, and a goto or reload would be
  // stuck behind it.
  page.on('dialog', dialog => void dialog.accept())
  const launch = (params: string) =>
    page.goto(`http://127.0.0.1/static/web/index.html?token=${token}&${params}#/scratch?${params}`)
  const name = async () =>
    (await uncoveredIde(page)).evaluate(() => (globalThis as unknown as IdePage).tavoIde!.getProjectName())

  const handIn = async () => {
    const ide = await uncoveredIde(page)
    await press(ide, '提交作业')
    await press(ide, '提交')
    await sees(ide, '作业提交成功')
  }
  // The first row names the file in the address, and the file fails; the second gives only the id,
  // and the homework itself fails.
  for (const [path, params] of [
    ['/start.sb3', `homeworkId=41&project_url=${start}`],
    ['/homeworks/41', 'homeworkId=41'],
  ] as const) {
    // A missing file is reported inside the editor, a missing homework by the page around it.
    const isTold = async () =>
      path === '/start.sb3' ? press(await ideOf(page), '确定') : click(page, '确定')
    let end = control.disturb(path, { status: 503 })
    await launch(params)
    await isTold()
    expect(await handInShows(page), path).toBe(false)
    await save(await uncoveredIde(page))
    expect(works.works[0]).toMatchObject({ type: 'NORMAL', relation_id: null })
    end()
    // The service answers again by now, but what was saved as an ordinary project must not become
    // the homework through a reload.
    await page.reload()
    expect(await handInShows(page), `${path}, loaded anew`).toBe(false)

    // It fails for a moment.
    control.disturb(path, { status: 503, times: 1 })
    // The extra word changes the address before the hash. With only the hash changed, or nothing
    // at all, goto would stay in the same document and load nothing.
    await launch(`${params}&again`)
    expect([await handInShows(page), await name()], path).toEqual([true, '送小猫回家'])

    // What the child has made of it is here, and still the homework.
    await rename(await uncoveredIde(page), '小猫到家了')
    await kept(page, { name: '小猫到家了' })
    end = control.disturb(path, { status: 503 })
    await page.reload()
    if (path === '/homeworks/41') await isTold()
    await expect.poll(name).toBe('小猫到家了')
    end()
    await handIn()
    expect(works.works[0]).toMatchObject({ name: '小猫到家了', type: 'HOMEWORK', homework_id: 41 })
  }

  // One without a file begins with the default project.
  await launch('homeworkId=42')
  await handIn()
  expect(works.works[0]).toMatchObject({ type: 'HOMEWORK', status: 'SUBMITTED', homework_id: 42 })
})

// What is pressed first, then the answer to the question on closing. test.for passes the row as
// one array and the fixtures as a second argument.
test.for([
  ['保存', '不保存'],
  ['提交作业', '保存'],
  ['提交作业', '不保存'],
] as const)(
  'after “%s” the window closes once the work is there: %s',
  async ([sent, answer], { service, startApp }) => {
    const { control } = service
    const { account, homework, lessons, works } = control.areas
    lessons.set(account.first.id, [])
    homework.give({ id: 41, scratch_url: `${service.origin}/lessons/samples/walk.sb3` })
    const app = await startApp({ screen: [1280, 800] })
    const token = control.sessions.start(account.first.id)
    const address = `http://127.0.0.1/static/web/index.html?token=${token}&homeworkId=41#/scratch?homeworkId=41`
    const main = await app.page('main')
    await main.evaluate(page => tavomiDesktop!.send('open_scratch', 'local', '', page, false), address)
    const page = await app.page('class')
    const ide = await uncoveredIde(page)
    // Holds the upload for a second and a half, so that the window is closed in the middle of it.
    control.disturb('/storage', { delay: 1500 })
    await press(ide, sent)
    if (sent === '提交作业') await press(ide, '提交')
    await waitFor('the upload', () => control.received('/storage').length)
    await pressClose(page)
    await click(page, answer)
    await app.windows('main')
    // The button decides the status, not the answer: 提交作业 followed by 保存 must still leave one
    // submitted work, with no draft beside it.
    const status = sent === '保存' ? 'DRAFT' : 'SUBMITTED'
    expect(works.works.map(({ type, status }) => [type, status])).toEqual([['HOMEWORK', status]])
  },
)
