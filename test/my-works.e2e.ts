/*
 * Takes a student through the saved works: deleting one, recording an introduction, publishing,
 * looking at a homework and changing a published work. `addWorks` fills the service's list, and
 * the test reads and alters that same list to check what the app has sent or to play a change made
 * elsewhere. Some answers are disturbed on purpose, to see that the app recovers. Work 10 is
 * published halfway and copied, and the last steps compare it with that copy, so the order of the
 * steps and the number of works matter.
 */
import type { Service } from '#service/core/service'
import { waitFor } from '#test/harness/app'
import { dragOut, withMotion } from '#test/harness/blocks'
import { uncoveredIde } from '#test/harness/class-ide'
import { save } from '#test/harness/menu-bar'
import { click, hasRecorded, noDialog, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** Saved works of the service's first student: 19 of blocks, one in Python and a homework. */
function addWorks({ origin, control }: Service) {
  const { account, homework, lessons, works } = control.areas
  lessons.set(account.first.id, [])
  // `fields` is spread last, so it overrides the defaults above it.
  const add = (id: number, name: string, fields: object = {}) =>
    works.works.push({
      id,
      student: account.first.id,
      name,
      description: '',
      operation_guide: '',
      type: 'NORMAL',
      status: 'DRAFT',
      relation_id: null,
      project_subordinate: 0,
      cover_url: `${origin}/lessons/pictures/course-${id}.svg`,
      scratch_url: `${origin}/lessons/samples/walk.sb3`,
      create_time: '2026-05-04T03:02:00Z',
      updated: 0,
      program: null,
      ...fields,
    })
  // These nineteen fill the tab for blocks. The two below differ in `project_subordinate` or
  // `type` and must not be counted there.
  for (let id = 1; id <= 19; id += 1) add(id, `作品${id}`)
  add(20, '猜数字', { project_subordinate: 1 })
  const task = { id: 91, scratch_url: '', op_intro: '按空格键起飞', description: '飞到月亮上去' }
  add(21, '我的作业', { type: 'HOMEWORK', homework_id: homework.give(task).id })
  return works
}

test('a student deletes, publishes and changes works', async ({ service, startApp }) => {
  const { control } = service
  const works = addWorks(service)
  const app = await startApp({ errorsExpected: true, screen: [1280, 800] })
  const page = await app.page('main')
  await signIn(page, service)
  await sees(page, '欢迎来到塔沃米优王国')
  await click(page, '我的作品')
  const cards = () => page.$$eval('article h3', all => all.map(({ textContent }) => textContent))
  await sees(page, '作品9')
  await picture(page, 'my-works')
  expect(await cards()).toHaveLength(9)

  // Nine works to a page: 1 to 9, 10 to 18, and 19 alone on the third.
  await click(page, '3')
  await sees(page, '作品19')
  expect(await cards()).toEqual(['作品19'])
  // The work is gone, though the answer is a refusal.
  control.disturb(/projects\/19$/, { breakAfter: 0, times: 1 })
  // The only card on this page, so the selector needs no name.
  await page.locator('article [title="删除"]').click()
  await click(page, '确定')
  await sees(page, '服务器开小差了')
  // The third page is empty now, and the list falls back to the second with works 10 to 18.
  await sees(page, '作品10')
  expect(await cards()).toHaveLength(9)
  expect(works.works.some(({ id }) => id === 19)).toBe(false)

  // Wraps the microphone call to keep each stream it hands out, so that later scripts can reach
  // the tracks. It has to be in place before the first recording.
  await page.evaluate(() => {
    const { mediaDevices } = navigator
    // Bound, because the browser's method fails when called without its object.
    const ask = mediaDevices.getUserMedia.bind(mediaDevices)
    const opened: MediaStream[] = []
    mediaDevices.getUserMedia = async wanted => {
      const stream = await ask(wanted)
      opened.push(stream)
      return stream
    }
    Object.assign(globalThis, { opened })
  })
  await click(page, '发布')
  await click(page, '录音')
  await click(page, '开始录音')
  await hasRecorded(page, 1)
  // The headset is pulled out: what was said stays.
  await page.evaluate(() => {
    const { opened } = globalThis as unknown as { opened: MediaStream[] }
    const [track] = opened[0]!.getTracks()
    // A track stopped by a script sends no `ended` event, so the event is sent by hand, as the
    // browser would when a device disappears.
    track!.stop()
    track!.dispatchEvent(new Event('ended'))
  })
  await page.waitForSelector('[title="播放"]')
  await click(page, '重录')
  await click(page, '开始录音')
  await hasRecorded(page, 3)
  await picture(page, 'recording')
  await click(page, '完成录音')
  await sees(page, '0′03″')
  await page.locator('[title="播放"]').click()
  // The button turns to stop while the sound plays, and back by itself at its end.
  await page.waitForSelector('[title="停止"]')
  await page.waitForSelector('[title="播放"]')
  await picture(page, 'publish-work')
  // Only the first request fails, so the retry confirmed below gets through.
  control.disturb('/programs', { status: 500, times: 1 })
  await click(page, '发布', '[role=dialog] button')
  await sees(page, '发布失败，是否重试')
  await click(page, '确定')
  await sees(page, '发布成功')
  // The notice lies over the tabs, and takes no press there.
  const takesPresses = await page.$eval('.toast', notice => {
    // Asks which element a press in the middle of the notice would meet. One that lets presses
    // through is passed over, and whatever lies beneath it is found.
    const { x, y, width, height } = notice.getBoundingClientRect()
    return notice.contains(document.elementFromPoint(x + width / 2, y + height / 2))
  })
  expect(takesPresses).toBe(false)
  await sees(page, '取消发布')
  const asked = (path: string, method: string) =>
    control.received(path).filter(request => request.method === method).length
  // One upload permission, one change of the work and two attempts to publish: the retry repeats
  // only the request that failed.
  expect([asked('oss/auth', 'POST'), asked('/projects/10', 'PATCH'), asked('/programs', 'POST')]).toEqual([
    1, 1, 2,
  ])
  // A copy, since the entry in the list is live and is compared with this one at the end.
  const published = { ...works.works.find(({ id }) => id === 10)! }
  const note = new URL(published.program!.audio_url!).pathname.replace('/storage/', '')
  // Three seconds at 128,000 bits each make about 48,000 bytes, so the limit of 40,000 below
  // leaves room for a slightly shorter sound.
  const mp3 = await control.areas.storage.read(note)
  // Three seconds at 128 kbit/s, each frame with its mark in front.
  expect(mp3!.length).toBeGreaterThan(40_000)
  // The mask keeps the upper eleven bits, which are all set at the start of an MPEG audio frame:
  // 0xfffb, for example, gives 0xffe0.
  expect(mp3!.readUInt16BE(0) & 0xffe0).toBe(0xffe0)
  const live = await page.evaluate(() =>
    (globalThis as unknown as { opened: MediaStream[] }).opened
      .flatMap(stream => stream.getTracks())
      .map(({ readyState }) => readyState),
  )
  // One track from the recording that was cut off and one from the second: neither still holds the
  // microphone.
  expect(live).toEqual(['ended', 'ended'])

  await noDialog(page)
  await click(page, '课程创作')
  await sees(page, '作业不可删除')
  await click(page, '发布')
  await page.waitForSelector('textarea:disabled')
  // The work's own texts are empty, so these come from the task: first its description, then its
  // instructions.
  expect(await page.$$eval('textarea', all => all.map(({ value }) => value))).toEqual([
    '飞到月亮上去',
    '按空格键起飞',
  ])
  await page.locator('[role=dialog] [title="关闭"]').click()
  await click(page, '我的创作')
  await click(page, '2')
  await sees(page, '取消发布')

  // A slip costs nothing of what was written.
  await click(page, '发布')
  const named = (name: string) =>
    page.waitForFunction(wanted => document.querySelector('input')?.value === wanted, {}, name)
  // Work 10 is published and offers only to withdraw it, so the first button to publish belongs to
  // work 11.
  await named('作品11')
  const introduction = page.locator('[role=dialog] textarea')
  await introduction.fill('它会飞')
  await page.keyboard.press('Escape')
  await noDialog(page)
  await click(page, '发布')
  // A class window has given the work another name, and saved the first one for the robot.
  const lookAgain = () => page.evaluate(() => dispatchEvent(new Event('focus')))
  // Changed in the service only; the page learns of it when the focus event makes it look again.
  works.works.find(({ id }) => id === 11)!.name = '飞船'
  await lookAgain()
  await named('飞船')
  // The new name is taken over while the unsent text stays.
  expect(await introduction.map(({ value }) => value).wait()).toBe('它会飞')

  // Who closes the dialog and takes another work at once gets that one.
  await page.evaluate(() => {
    // Both presses happen in one script, so the second comes before the page can finish closing
    // the dialog. The third card on this page is work 12.
    document.querySelector<HTMLElement>('[role=dialog] [title="关闭"]')!.click()
    document.querySelector<HTMLElement>('article:nth-child(3) footer button')!.click()
  })
  await named('作品12')
  await page.locator('[role=dialog] [title="关闭"]').click()
  await noDialog(page)
  await click(page, 'Rovik')
  await sees(page, '目前你还没有创作自己的作品哦')
  // Brings the list to 21 works: 21 at the start, one deleted, one added.
  works.works.push({ ...works.works[0]!, id: 22, name: '小飞跳舞', project_subordinate: 2 })
  await lookAgain()
  await sees(page, '小飞跳舞')
  await click(page, 'Scratch')
  await click(page, '2')
  await sees(page, '取消发布')

  // The published work stays as everybody knows it.
  await page.waitForSelector('.checking', { hidden: true })
  await noDialog(page)
  await click(page, '修改')
  await click(page, '进入修改')
  const window = await app.page('class')
  const ide = await uncoveredIde(window)
  const { name } = published
  await ide.waitForFunction(
    wanted => document.querySelector<HTMLInputElement>('[placeholder=项目名称]')?.value === wanted,
    {},
    name,
  )
  await withMotion(window)
  await dragOut(ide, 'motion_movesteps', { x: 600, y: 500 })
  await save(ide)
  // Saving adds a work, the 22nd, and does not write over the published one.
  await waitFor('the new work', () => works.works.length === 22)
  expect(works.works.find(({ id }) => id === 10)).toEqual(published)
  // The new work stands first in the list, unpublished and under the same name.
  expect(works.works[0]).toMatchObject({ type: 'NORMAL', program: null, name })
})
