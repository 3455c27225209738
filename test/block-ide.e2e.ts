import type { Frame, Page } from 'puppeteer-core'
import { emptyProject } from '#ide/gui/assets/default-project'
import type { IdePage } from '#ide/gui/page'
import { drawn, press, run } from '#test/harness/blocks'
import { expect, test } from '#test/harness/test'

/** Globals of the host page, as functions inside the page see them. */
declare const loadResults: { code: number; message: string }[]
declare const ide: IdePage

test('the block IDE in its host', async ({ service, open }) => {
  const { assets } = service.control.areas
  const slowly = (path: string) => service.control.disturb(path, { delay: Number.POSITIVE_INFINITY })
  const damaged = assets.put('damaged.sb3', 'no project')
  const sky = assets.put('sky.svg', '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9" />')
  const [scene] = emptyProject.targets
  const costumes = [{ ...scene!.costumes[0]!, assetId: 'sky', md5ext: 'sky.svg' }]
  const project = { ...emptyProject, name: '飞船第一课', targets: [{ ...scene, costumes }] }
  const lesson = assets.put('lesson.sb3', JSON.stringify(project))

  // A damaged start project gives way to the default one, and takes the work's id along.
  const arrives = slowly(damaged)
  const page = await open(`test/pages/ide-host.html?project_id=5&file=${service.origin}${damaged}`, {
    screen: [1920, 1080],
    size: [1920, 1080],
    errorsExpected: true,
  })
  const frame = await (await page.waitForSelector('iframe'))!.contentFrame()
  const reads = (text: string) =>
    frame.waitForFunction(wanted => document.body.innerText.includes(wanted), {}, text)
  await reads('正在载入作品')
  // Neither the start, a dialog, a question of the program nor a block that somebody else deletes takes the keys from what is
  // being typed around the IDE.
  await page.evaluate(() =>
    document.body.prepend(Object.assign(document.createElement('input'), { id: 'chat' })),
  )
  await page.focus('#chat')
  arrives()
  await reads('项目加载失败，将重新加载默认项目。')
  await page.waitForFunction(() => loadResults.length === 2)
  await page.keyboard.type('hi')
  expect(await page.evaluate(() => loadResults)).toEqual([
    { code: 1, message: expect.stringContaining('JSON') },
    { code: 0, message: 'ide is ready' },
  ])
  await expect
    .poll(() => openProject(page))
    .toEqual({ name: '我的趣味作品', sprites: ['可乐'], id: '', storeId: '' })
  await click(frame, '确定')
  await page.focus('#chat')
  await run(frame, 'workspace.getTopBlocks()[0].dispose()')
  await drawn(frame)
  await run(frame, "vm.runtime.emit('QUESTION', '你在吗？')")
  await reads('你在吗？')
  await page.keyboard.type('!')
  await run(frame, "vm.runtime.emit('QUESTION', null)")
  expect(await page.$eval('#chat', line => (line as HTMLInputElement).value)).toBe('hi!')
  await page.$eval('#chat', line => line.remove())

  // A lesson arrives at the fourth attempt; meanwhile no other may start.
  service.control.disturb(lesson, { cut: true, times: 3 })
  const backdrop = slowly(sky)
  const lessonLoaded = page.evaluate(
    address => ide.tavoIde!.loadProject(address),
    `${service.origin}${lesson}`,
  )
  await reads('开始下载作品')
  const refusal = page.evaluate(() => ide.tavoIde!.loadProject('x').catch(reason => reason))
  expect(await refusal).toBe('pre project is loading, stop this project load:')
  await reads('正在载入作品')
  backdrop()
  await lessonLoaded
  await expect.poll(() => openProject(page)).toEqual({ name: '飞船第一课', sprites: [], id: '', storeId: '' })

  // With the login token comes the profile, and from then on the log names the student.
  const token = service.control.sessions.start(service.control.areas.account.first.id)
  await page.evaluate(token => ide.tavoIde!.setToken(token), token)
  await page.waitForFunction(() => ide.userInfo.name === '王小米')
  await page.evaluate(() => {
    ide.tracker!.info({ event_id: 'after_profile' })
    ide.tracker!.uploadLog()
  })
  await expect.poll(() => loggedNames(service.control.received('log-store'))).toContain('王小米(小米)')

  // The upright stage leaves no room below it: the sprites move to the page's lower edge.
  await press(frame, '切换舞台大小')
  await click(frame, '竖屏')
  await expect.poll(async () => (await boxOf(frame, 'stage')).width).toBeCloseTo(584.4, 0)
  const [stage, tiles] = await Promise.all(['stage', 'sprites'].map(place => boxOf(frame, place)))
  expect(tiles!.width).toBeGreaterThan(1900)
  expect(tiles!.y + tiles!.height).toBeGreaterThan(1070)
  expect(stage!.y + stage!.height).toBeLessThanOrEqual(tiles!.y)

  // While the program runs, one click on the editor stops it.
  await press(frame, '运行')
  await click(frame, '运行中，不可编辑积木，点击停止')
  await page.waitForFunction(() => !ide.store!.getState().scratchGui.stageControl.isToggleOn)
})

function openProject(page: Page) {
  return page.evaluate(() => {
    const { targets, project } = ide.store!.getState().scratchGui
    return {
      name: ide.tavoIde!.getProjectName(),
      sprites: Object.values(targets.sprites).map(({ name }) => name),
      id: ide.projectInfo.projectId,
      storeId: project.projectId,
    }
  })
}

async function click(frame: Frame, text: string) {
  await frame.locator(`::-p-text(${text})`).click()
}

function loggedNames(requests: { body: unknown }[]): unknown[] {
  return requests.flatMap(({ body }) =>
    (body as { __logs__: Record<string, string>[] }).__logs__.map(log => log.user_name),
  )
}

async function boxOf(frame: Frame, place: string) {
  const element = await frame.waitForSelector(`[data-place=${place}]`)
  return (await element!.boundingBox())!
}
