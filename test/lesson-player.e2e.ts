/*
 * Watches a lesson's video in its dialog: first the controls, then a connection that falls silent,
 * then a playlist that cannot be fetched. The plays helper waits for real motion and returns the
 * place reached, with which later steps compare. Calling what control.disturb returns ends the
 * disturbance. The first two parts close the dialog, so the next one starts with a new video.
 */
import type { Page } from 'puppeteer-core'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const film = '/media/lesson.mp4'

function position(page: Page): Promise<number> {
  return page.$eval('video', video => video.currentTime)
}

/** Waits until the video runs, and gives its place. */
async function plays(page: Page): Promise<number> {
  const begun = await position(page)
  await page.waitForFunction(
    from => {
      const video = document.querySelector('video')!
      // Begun at 5.0, this holds only past 5.3, so a video that merely stands there unpaused is
      // not taken for a running one.
      return !video.paused && video.currentTime > from + 0.3
    },
    {},
    begun,
  )
  return position(page)
}

test('a student watches the lesson’s video, and a broken connection costs no second of it', async ({
  service,
  open,
}) => {
  const { control } = service
  const { account, lessons } = control.areas
  const student = account.first.id
  const token = control.sessions.start(student)
  lessons.set(student, [
    {
      startsIn: 600_000,
      title: '小猫学走路',
      courseFields: {
        videos: [
          { id: 31, type: 'MAIN', name: '小猫学走路' },
          { id: 32, type: 'PREVIEW', name: '认识小猫' },
        ],
      },
    },
  ])
  const page = await open(`static/web/index.html?token=${token}#/scratch`, { errorsExpected: true })

  await click(page, '课程视频')
  await page.waitForSelector('[role="dialog"] video')
  await plays(page)
  await picture(page, 'player')
  const bar = (await (await page.$('[role="dialog"] .bar'))!.boundingBox())!
  await page.mouse.click(bar.x + bar.width * 0.7, bar.y + 2)
  const jumped = await plays(page)
  expect(jumped).toBeGreaterThan(13.9)
  await page.click('[title="后退10s"]')
  // From 14.3 the button leads to about 4.3, and the check asks for less than 9.3. That leaves
  // almost five seconds of playing before the place is read.
  expect(await position(page)).toBeLessThan(jumped - 5)
  await page.keyboard.press('Space')
  await page.waitForFunction(() => document.querySelector('video')!.paused)
  await page.keyboard.press('Space')
  await plays(page)
  await page.click('[role="dialog"] [title="关闭"]')
  await page.waitForFunction(() => !document.querySelector('video'))

  // The first parts still arrive, then the service is silent.
  const silence = control.disturb(film, { after: 3, cut: true })
  await click(page, '课程视频')
  await page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 2)
  await page.waitForSelector('[aria-label="加载中"]')
  const stopped = await position(page)
  await picture(page, 'player-waits')
  silence()
  // plays itself needs 0.3 seconds of motion, so the place has to lie between 0.3 and 2 seconds
  // after the halt. A player that skipped the missing part would be further on.
  expect(await plays(page)).toBeLessThan(stopped + 2)
  expect(await page.$('[aria-label="加载中"]')).toBeNull()
  await page.click('[role="dialog"] [title="关闭"]')
  await page.waitForFunction(() => !document.querySelector('video'))

  const missing = control.disturb('.m3u8', { status: 404 })
  await click(page, '预习视频')
  await sees(page, '播放失败,点击重试')
  await picture(page, 'player-failed')
  // The playlist can be had again before the button is pressed, or the new attempt would fail as
  // well.
  missing()
  await click(page, '确定')
  await plays(page)
}, 240_000)
