/*
 * Takes the student's client through whole stories in a browser: a lesson video with a broken
 * connection and an ended login, a launch from another site, a sign-up with a forgotten password,
 * and live streams. Apart from the streams, each test prepares the service through its controls,
 * acts on the page as a student would, and then compares what the page shows with what the service
 * recorded. The video steps lean on two helpers that read the dialog's player, and the place one
 * step returns is often the measure for the next. Steps within a test therefore can't be reordered
 * freely.
 */
import type { Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import { account as teacher } from '#service/teacher'
import { waitFor } from '#test/harness/app'
import { sharedBrowser } from '#test/harness/browser'
import { click, sees, signInToClass } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/**
 * Matches the numbered parts and the whole film, such as /media/lesson-12.ts and
 * /media/lesson.mp4, but not the .m3u8 playlist, which is disturbed separately further down.
 */
const film = /\/media\/lesson(-\d+\.ts|\.mp4)$/
/**
 * The dialog is part of the selector because the class page has a .player video of its own.
 * Functions that run in the page can't see this constant, so they spell the selector out.
 */
const player = '[role="dialog"] video'

function position(page: Page): Promise<number> {
  return page.$eval(player, video => (video as HTMLVideoElement).currentTime)
}

/** Waits until the video runs, and gives its place. */
async function plays(page: Page): Promise<number> {
  // A stalled video is not paused, so only moving time proves that it runs: begun at 12.0, it must
  // pass 12.3.
  const begun = await position(page)
  await page.waitForFunction(
    from => {
      const video = document.querySelector<HTMLVideoElement>('[role="dialog"] video')!
      return !video.paused && video.currentTime > from + 0.3
    },
    { polling: 200 },
    begun,
  )
  return position(page)
}

test('a student watches the lesson’s video, and a broken connection costs no second of it', async ({
  service,
  open,
}) => {
  const { control } = service
  const { account, lessons, liveClass, messaging, works } = control.areas
  const student = account.first.id
  // The session is started at the service and its token put into the address, so the page opens
  // signed in.
  const token = control.sessions.start(student)
  lessons.set(student, [{ startsIn: 600_000, title: '小猫学走路' }])
  const page = await open(`static/web/index.html?token=${token}#/scratch`, { errorsExpected: true })
  await click(page, '确认')
  await expect.poll(() => liveClass.joins.length).toBe(1)

  // Once the class has seen it, the video can be looked at again.
  await waitFor('the video', () => {
    // Nobody hears it before the class's messages are connected.
    messaging.command(teacher, `u-${student}`, { type: 'VIDEO', id: 31, name: '小猫学走路' })
    // A timeout becomes null instead of an error, so that waitFor can go round again and repeat
    // the command.
    return page.waitForSelector('.player video', { timeout: 10_000 }).catch(() => null)
  })
  await page.waitForFunction(
    () => {
      // The speed is set at each poll, so it also takes hold of a video that appears late. Without
      // a video the result is undefined and the waiting goes on.
      const video = document.querySelector<HTMLVideoElement>('.player video')
      if (video) video.playbackRate = 8
      return video?.ended
    },
    { polling: 200 },
  )
  const lookBack = () => page.locator('[title="回看课程视频"]').click()
  await lookBack()
  await page.waitForSelector('[role="dialog"] video')
  await plays(page)
  await picture(page, 'player')
  const bar = (await (await page.$('[role="dialog"] .bar'))!.boundingBox())!
  await page.mouse.click(bar.x + bar.width * 0.6, bar.y + 2)
  const jumped = await plays(page)
  // 60 % of a film of 20 s would be 12 s, so 11.9 leaves a little room for where the click lands.
  expect(jumped).toBeGreaterThan(11.9)
  await page.click('[role="dialog"] [title="后退10s"]')
  // The button goes back 10 s but only 5 are asked for, as the film runs on meanwhile. From 12.4
  // it lands near 2.4 and must be read below 7.4.
  expect(await position(page)).toBeLessThan(jumped - 5)
  await page.keyboard.press('Space')
  await page.waitForFunction(
    () => document.querySelector<HTMLVideoElement>('[role="dialog"] video')!.paused,
    {
      polling: 200,
    },
  )
  await page.keyboard.press('Space')
  await plays(page)
  // A finger seeks sideways, and changes the volume up and down.
  const { x, y, width, height } = (await (await page.$(player))!.boundingBox())!
  const from = await position(page)
  await page.touchscreen.touchStart(x + width * 0.4, y + height / 2)
  await page.touchscreen.touchMove(x + width * 0.6, y + height / 2)
  // The finger is still down here, so the seek has to take effect during the movement and not only
  // when it is lifted.
  await expect.poll(() => position(page)).toBeGreaterThan(from + 5)
  await picture(page, 'player-finger')
  await page.touchscreen.touchEnd()
  await plays(page)
  await page.touchscreen.touchStart(x + width / 2, y + height / 2)
  // The x stays the same and the finger rises by a fifth of the height, which makes this a volume
  // gesture and not a seek.
  await page.touchscreen.touchMove(x + width / 2, y + height * 0.3)
  await sees(page, '音量')
  await page.touchscreen.touchEnd()
  expect(await page.$eval(player, video => (video as HTMLVideoElement).volume)).toBeGreaterThan(0.6)
  const fills = () => page.$eval('[role="dialog"] .player', player => player.clientWidth === innerWidth)
  await page.click('[role="dialog"] [title="全屏"]')
  await expect.poll(fills).toBe(true)
  await picture(page, 'player-full-screen')
  await page.click('[role="dialog"] [title="退出全屏"]')
  await expect.poll(fills).toBe(false)
  await page.click('[role="dialog"] [title="关闭"]')
  // The old video must be gone before the player is opened again, or the next step could read its
  // time.
  await page.waitForFunction(() => !document.querySelector<HTMLVideoElement>('[role="dialog"] video'), {
    polling: 200,
  })

  // The first parts still arrive, then the service is silent.
  // What has been played once would come out of the cache.
  await page.setCacheEnabled(false)
  const silence = control.disturb(film, { after: 3, cut: true })
  await lookBack()
  // Playing past 2 s first makes sure that the film had begun before it ran dry. A player that
  // isn't there yet counts as 0.
  await page.waitForFunction(
    () => (document.querySelector<HTMLVideoElement>('[role="dialog"] video')?.currentTime ?? 0) > 2,
    { polling: 200 },
  )
  await page.waitForSelector('[aria-label="加载中"]')
  const stopped = await position(page)
  await picture(page, 'player-waits')
  silence()
  // The film must go on by itself from where it stopped. One that began again at 0 would return
  // little more than 0.3 and fail.
  expect(await plays(page)).toBeGreaterThan(stopped)
  expect(await page.$('[aria-label="加载中"]')).toBeNull()
  await page.click('[role="dialog"] [title="关闭"]')
  await page.waitForFunction(() => !document.querySelector<HTMLVideoElement>('[role="dialog"] video'), {
    polling: 200,
  })

  // Without the playlist the film can't even start, which leads to the message with a retry
  // instead of the loading sign.
  const missing = control.disturb('.m3u8', { status: 404 })
  await lookBack()
  await sees(page, '播放失败,点击重试')
  await picture(page, 'player-failed')
  missing()
  await click(page, '确定')
  await plays(page)
  await page.click('[role="dialog"] [title="关闭"]')

  // The login ends in the middle of the work, which only its owner may go on with.
  const frame = (await (await page.waitForSelector('#ideIframe'))!.contentFrame())!
  // The frame and this box are used again after the new sign-in, so they also prove that the IDE
  // was not loaded anew in between.
  const name = frame.locator('[placeholder=项目名称]')
  await name.fill('会飞的小猫')
  const save = () => frame.locator('::-p-xpath(//*[self::button][normalize-space()="保存"])').click()
  // The session ends before the press, so it is the saving that finds out about it.
  control.sessions.end(student)
  await save()
  await sees(page, '请重新登录')
  await picture(page, 'class-sign-in-again')
  const other = { mobile: '13900139000', password: 'other_12345' }
  account.students.add(other)
  await signInToClass(page, service, other)
  await sees(page, '请使用原来的账号登录')
  await signInToClass(page, service)
  await page.waitForFunction(() => !document.querySelector('.entry'), { polling: 200 })
  expect(await name.map(box => (box as HTMLInputElement).value).wait()).toBe('会飞的小猫')
  await save()
  // One work under the first student: neither the refused save nor the other account may have left
  // one.
  await expect
    .poll(() => works.works.map(work => [work.name, work.student]))
    .toEqual([['会飞的小猫', student]])
  // Until the answer is there, the browser would ask whether the work may be lost.
  await frame.waitForFunction(() => !(globalThis as unknown as IdePage).tavoIde!.openProject.unsaved, {
    polling: 200,
  })
  await page.evaluate(() => location.reload())
  await sees(page, '正式开始上课啦')
})

test('another site opens the client as its student', async ({ service, app }) => {
  const { account } = service.control.areas
  const launch = {
    userid: String(account.first.id),
    object_id: 'o1',
    timestamp: 1_790_000_000,
    object_type: 2,
  }
  // The signature is made from launch, so the query has to carry the same four values, though
  // under partly different names.
  const query = `userid=${launch.userid}&objectid=o1&timestamp=${launch.timestamp}&objType=2`
  // An ordinary browser, which knows nothing of the application.
  const page = await (await sharedBrowser()).newPage()
  const session = await page.createCDPSession()
  // The browser sends Page events only once that domain is enabled. The navigation request is
  // caught here because this browser has no program for tavomi: addresses.
  await session.send('Page.enable')
  // The listener is in place before the first goto, so a quick redirect can't be missed.
  const called = new Promise<string>(done => {
    session.on('Page.frameRequestedNavigation', ({ url }) => {
      if (url.startsWith('tavomi:')) done(url)
    })
  })
  await page.goto(`${service.origin}/scratch?${query}&sign=wrong#/wisdom`)
  await sees(page, '启动链接不正确')
  await picture(page, 'launcher')
  await page.goto(`${service.origin}/scratch?${query}&sign=${account.signLaunch(launch)}#/wisdom`)
  const address = await called
  await page.close()
  expect(address).toMatch(/^tavomi:\/\/wisdom\?token=./)

  // The application begins signed out, so the greeting further down can only come from the address
  // it is given.
  await sees(await app.page('main'), '登录')
  await app.startAgain(address)
  // The window may be loading while it is read, which makes evaluate throw; that counts as not
  // yet.
  await waitFor('the portal as this student', async () =>
    (await app.page('main'))
      .evaluate(() => document.body.innerText.includes('嗨，小米同学'))
      .catch(() => false),
  )
})

test('a new student signs up, forgets the password and gets into class', async ({ service, open }) => {
  const { codes } = service.control.areas.account
  const page = await open('static/web/index.html#/registered', { errorsExpected: true })
  const fill = (placeholder: string, text: string) =>
    page.locator(`input[placeholder^="${placeholder}"]`).fill(text)
  const askCode = async () => {
    // The count is taken before the press. The second request is for the same number, and without
    // waiting for one more code the old one would be typed in.
    const sent = codes.sent.length
    await click(page, '发送手机验证码')
    await expect.poll(() => codes.sent.length).toBe(sent + 1)
    await fill('请输入验证码', codes.sent.at(-1)!.code)
  }
  await fill('用户昵称', '小星星')
  await fill('请输入手机号', '13900139001')
  await askCode()
  await fill('请输入密码', 'star_12345')
  await fill('请再次输入密码', 'star_12345')
  // The first press comes without consent and must be refused with the fields left filled, since
  // the second press succeeds without typing anything again.
  await click(page, '注册')
  await sees(page, '请勾选同意协议')
  await picture(page, 'signing-up')
  await click(page, '我同意塔沃米优', '.words')
  await click(page, '注册')
  await sees(page, '注册成功')

  await click(page, '忘记密码？')
  await fill('请输入手机号', '13900139001')
  await askCode()
  await page.keyboard.press('Enter')
  await fill('设置密码', 'moon_12345')
  await fill('再次输入密码', 'moon_12345')
  await page.keyboard.press('Enter')
  await sees(page, '重置密码成功')
  // Signing in with the nickname and the new password proves the reset and shows that the name
  // works in place of the number.
  await signInToClass(page, service, { mobile: '小星星', password: 'moon_12345' })
  await page.waitForSelector('#ideIframe')
  expect(await page.title()).toBe('塔沃米优')
})

declare const mediaPage: { audible: boolean }

test('live streams are seen, and heard exactly as long as they should be', async ({ open }) => {
  const page = await open('test/pages/media.html')
  await page.waitForSelector('video[title="小米"]')
  // Two pictures of a moving one differ.
  await page.waitForFunction(
    () => {
      // The function runs anew at each poll, so the last picture is kept on the page's global
      // object.
      const state = globalThis as { last?: string }
      const canvas = document.createElement('canvas')
      canvas.getContext('2d')!.drawImage(document.querySelector('video')!, 0, 0, canvas.width, canvas.height)
      const seen = canvas.toDataURL()
      // Before the first frame videoWidth is 0. Such blanks are not stored, or the step from blank
      // to the first picture would pass as movement.
      const blank = !document.querySelector('video')!.videoWidth
      const moves = !blank && state.last !== undefined && state.last !== seen
      if (!blank) state.last = seen
      return moves
    },
    { polling: 200 },
  )
  const heard = () =>
    page.$eval('audio', audio => !audio.paused && !audio.muted && audio.volume === 1 && audio.currentTime > 0)
  await expect.poll(heard).toBe(true)
  await page.evaluate(() => void (mediaPage.audible = false))
  await expect.poll(heard).toBe(false)
  await page.evaluate(() => void (mediaPage.audible = true))
  await expect.poll(heard).toBe(true)
})
