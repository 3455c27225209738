/*
 * Downloads the material of two lessons through the running client and follows it past a closed
 * window, a new start and a cancelled lesson. The evidence comes from three places: the dialog's
 * text, the service's log of requests, and the record in courseware.json with the files beside it.
 * Throttled files hold a download at a known point, so the steps share one state and depend on
 * their order.
 */
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { type CoursewareConfig, coursewareFile } from '#common/courseware'
import { pressClose, waitFor } from '#test/harness/app'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const day = 24 * 60 * 60_000

test('lessons are fetched the evening before', async ({ service, startApp }) => {
  const { control, origin } = service
  const { account, assets, lessons } = control.areas
  const add = (name: string) => origin + assets.put(name, 'x'.repeat(20_000))
  const shown = (lesson: string) => Array.from({ length: 4 }, (_, index) => add(`${lesson}-${index}.png`))
  // Six files make up a lesson: one project, four pictures and the main video. The counters 3/6
  // and 2/6 further down are out of these.
  const fields = (lesson: string) => ({
    samples: [{ id: 1, project_url: add(`${lesson}.sb3`) }],
    questions: shown(lesson).map((pic_url, id) => ({ id, tip: { pic_url } })),
    videos: [{ id: 1, type: 'MAIN' as const }],
  })
  const [first, second] = lessons.set(account.first.id, [
    { startsIn: day, title: '太空大冒险', courseFields: fields('space') },
    { startsIn: 2 * day, title: '海底音乐会', courseFields: fields('sea') },
  ])
  const asked = () => control.received(/^\/(assets|media)\//).map(({ path }) => path)

  const app = await startApp({ screen: [1280, 800] })
  const openDialog = async (page: Page) => {
    await page.waitForSelector('.checking', { hidden: true })
    await click(page, '我的课程')
    await click(page, '下载课件')
    await sees(page, '课程文件')
  }
  let page = await app.page('main')
  await signIn(page, service)
  await sees(page, '欢迎来到塔沃米优王国')
  // Held back before the dialog opens, so that both rows are ticked first and the list is renewed
  // under the ticks.
  const renew = control.disturb('/purchased', { delay: Infinity })
  await openDialog(page)
  const tick = (row: number) => page.locator(`.list .row:nth-child(${row}) label`).click()
  await tick(1)
  await tick(2)
  // What is ticked stays so when the list of lessons comes anew.
  const renewed = page.waitForResponse(reply => reply.url().includes('/purchased'))
  // The wait for the reply is set up before the release; the other way round the reply could pass
  // unnoticed.
  renew()
  await renewed
  // At 100 bytes a second the 20,000 bytes of this picture would take 200 seconds, which leaves
  // the lesson standing at three files of six.
  const slow = control.disturb('space-2.png', { bytesPerSecond: 100 })
  await click(page, '下载课件', '[role=dialog] button')
  await sees(page, '下载中 50%')
  await sees(page, '3/6')
  await sees(page, '等待下载')
  await picture(page, 'courseware')

  // The window closes in the middle of a file.
  await pressClose(page)
  await app.ended()
  // Released only when the client has ended, so that the picture is still unfinished at the next
  // start.
  slow()
  const before = asked()
  await app.start()
  page = await app.page('main')
  await sees(page, '您有课件未下载完，是否前往下载')
  await click(page, '确定')
  await click(page, '继续下载')
  const record = () =>
    JSON.parse(readFileSync(join(app.folder, 'courseware.json'), 'utf8')).data as CoursewareConfig
  await waitFor('both lessons', () => record().complete.length === 2)
  expect(record()).toMatchObject({ queue: [], errors: [] })
  // Keeps the paths that both runs have asked for. Finished files must not be among them, and
  // neither are those that the first run had not reached.
  const again = asked()
    .slice(before.length)
    .filter(path => before.includes(path))
  expect(again).toEqual(['/assets/space-2.png'])
  // Class looks for them by their addresses.
  for (const lesson of [first!, second!]) {
    const { success, errors } = record().complete.find(({ id }) => id === lesson.course)!
    const { questions, samples } = lessons.course(lesson.course)!
    const addresses = [...questions!.map(({ tip }) => tip!.pic_url!), samples![0]!.project_url!]
    const names = [...addresses.map(coursewareFile), 'lesson.mp4']
    expect([success.toSorted(), errors]).toEqual([names.toSorted(), []])
    for (const name of names)
      expect(existsSync(join(app.folder, 'courseware', String(lesson.course), name!))).toBe(true)
  }

  // A lesson that is cancelled and added again at once begins anew; the other one stays as it is.
  await page.waitForFunction(() => document.querySelectorAll('.list .row').length === 2)
  await tick(1)
  await click(page, '删除', '.tools button')
  await sees(page, '是否删除选中的课件内容吗？')
  // The button in the tools bears the same word, so the dialog is found by its question first.
  await page.locator('::-p-xpath(//section[contains(., "是否删除")]//button[contains(., "删除")])').click()
  await sees(page, '未下载')
  const slowAgain = control.disturb('space-1.png', { bytesPerSecond: 100 })
  await tick(1)
  await click(page, '下载课件', '[role=dialog] button')
  await sees(page, '2/6')
  await click(page, '取消', '.list button')
  slowAgain()
  await tick(1)
  await click(page, '下载课件', '[role=dialog] button')
  await waitFor('the lesson', () => record().complete.length === 2)
  // Splitting at a word that occurs twice gives three parts: one mark for each of the two lessons.
  await page.waitForFunction(() => document.body.innerText.split('已下载').length === 3)
  await picture(page, 'courseware-complete')
  // The second lesson kept its entry, and the first one, finished anew, comes behind it.
  expect(record().complete.map(({ id, success }) => [id, success.length])).toEqual([
    [second!.course, 6],
    [first!.course, 6],
  ])
  expect(existsSync(join(app.folder, 'courseware', String(first!.course), 'space-1.png'))).toBe(true)
})
