/*
 * Follows a child's works through the IDE and the service: saving, the works center, publishing,
 * files on the computer, resetting and handing in a homework. Most of this runs in a host page
 * that holds the IDE in a frame, so clicks go to the frame and questions about the project to the
 * page. The service is told to refuse, cut or leave unanswered certain requests, and afterwards
 * the requests and works are counted to show that a retry has doubled nothing. The helpers at the
 * end fill the service with works and read the blocks of a stored project.
 */
import { randomBytes } from 'node:crypto'
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { strToU8, unzipSync, zipSync } from 'fflate'
import { emptyProject } from '#ide/gui/assets/default-project'
import type { IdePage } from '#ide/gui/page'
import type { Service } from '#service/core/service'
import { downloadInto } from '#test/harness/app'
import { run } from '#test/harness/blocks'
import { ideOf, projectOpen } from '#test/harness/class-ide'
import { choose, disabledEntries, openFile, press, readFailure, save } from '#test/harness/menu-bar'
import { sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** The frame of the host page, as functions inside the page see it. */
declare const ide: IdePage
/**
 * The IDE's own pages have this as a global, as the test of the reset uses it. In the host page it
 * is reached through the frame, as ide.tavoIde.
 */
declare const tavoIde: NonNullable<IdePage['tavoIde']>

test('works are saved, opened, published and shared', async ({ service, open }) => {
  const { control } = service
  const { account, works, storage } = control.areas
  const student = account.first.id
  const token = control.sessions.start(student)
  addWorks(service, student)
  const named = (name: string) => works.works.filter(work => work.name === name)
  const stored = (address: string) => storage.read(address.split('/storage/')[1]!)
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-files-'))

  const page = await open(`test/pages/ide-host.html?token=${token}`, { errorsExpected: true })
  const frame = await ideOf(page)

  // A new work, and then the same one again.
  await frame.locator('[placeholder=项目名称]').fill('我的飞船🚀')
  // The service has the work, but its answer is lost; the next try makes no second one.
  control.disturb(/\.sb3$/, { after: 2, breakAfter: 1, times: 1 })
  await press(frame, '保存')
  await sees(frame, '保存成功')
  // The work was sent twice, yet there are 30: the 29 that were added at the start and this one.
  // The second request has to be recognised as the same work.
  expect(control.received('/works/saved')).toHaveLength(2)
  expect(works.works).toHaveLength(30)
  const [ship] = named('我的飞船🚀')
  // More than a thousand bytes, so the cover is an actual picture and not an empty file.
  expect((await stored(ship!.cover_url))!.length).toBeGreaterThan(1000)
  const before = await blocksOf(stored(ship!.scratch_url))
  await page.evaluate(() => {
    const newCoordinate = { x: 777, y: 0 }
    // Reports a moved block to the virtual machine as the workspace would, without a drag that
    // depends on places on the screen. The stored x then has to go from 60 to 777.
    ide.store!.getState().scratchGui.vm!.blockListener({ type: 'move', blockId: 'colaFlag1', newCoordinate })
  })
  await save(frame)
  expect(works.works).toHaveLength(30)
  // Looks the work up again, as a save can give it a new file address. The count above shows that
  // it is still the same single work.
  const after = await blocksOf(stored(named('我的飞船🚀')[0]!.scratch_url))
  expect([before.colaFlag1!.x, after.colaFlag1!.x]).toEqual([60, 777])

  // The works center brings its pages one by one.
  const silence = control.disturb(/\/projects$/, { status: 503 })
  await choose(frame, '文件', '从作品中心载入')
  await sees(frame, '作品没有载入成功')
  await picture(page, 'works-center-failed')
  silence()
  await press(frame, '重试')
  const items = () => frame.$$eval('[role=dialog] button[title]', buttons => buttons.length)
  // The list grows by twelve: 12, 24, and then 30 with the last six. Scrolling to its end asks for
  // the next page, and the note at the bottom shows that there is no more.
  for (const [count, text] of [
    [12, '作品1'],
    [24, '作品20'],
    [30, '哎呀，到底了！'],
  ] as const) {
    await sees(frame, text)
    expect(await items()).toBe(count)
    if (count === 12) {
      await picture(page, 'works-center')
      const heights = await frame.$$eval('[role=dialog] button[title]', all =>
        all.map(one => one.clientHeight),
      )
      expect(new Set(heights).size, 'no picture stretches its row').toBe(1)
    }
    await frame.$eval('[role=dialog] > div', list => list.scrollTo(0, list.scrollHeight))
  }
  await press(frame, bigWork)
  await press(frame, '取消')
  // Declining to open a work leads back to the list with all its pages, not to the first twelve.
  expect(await items()).toBe(30)
  await press(frame, bigWork)
  await press(frame, '确认')
  await page.waitForFunction(name => ide.tavoIde!.getProjectName() === name, {}, bigWork)

  // The connection breaks in the third part of the upload: the first two need not go again.
  const uploads = control.received(/\.sb3$/).length
  const records = control.received('/works/saved').length
  // Lets three requests for the file pass, the opening one and parts 1 and 2, and cuts the fourth,
  // which is part 3.
  control.disturb(/\.sb3$/, { cut: true, times: 1, after: 3 })
  await save(frame)
  const parts = control.received(/\.sb3$/).slice(uploads)
  // The requests without a number open and close the upload. Part 3 stands twice because it was
  // cut the first time, while 1 and 2 stand once.
  expect(parts.map(({ query }) => query.partNumber)).toEqual([undefined, '1', '2', '3', '3', undefined])
  expect(control.received('/works/saved')).toHaveLength(records + 1)
  expect(works.works).toHaveLength(30)
  const [big] = named(bigWork)
  expect(big!.id).toBe(bigWorkId)
  expect((await stored(big!.scratch_url))!.length).toBeGreaterThan(1_200_000)

  // Whatever step is refused once, the save goes on.
  for (const path of ['common_auth_sts', /\.png$/, '/works/saved'])
    control.disturb(path, { status: 503, body: '', times: 1 })
  await save(frame)
  expect(works.works).toHaveLength(30)
  const [again] = named(bigWork)
  // Each save writes a file of its own, so the address changes while the number of works stays at
  // 30.
  expect(again!.scratch_url).not.toBe(big!.scratch_url)
  // No number of times is given, so the storage keeps failing until restored is called.
  const restored = control.disturb('/storage/', { status: 503, body: '' })
  await press(frame, '保存')
  await sees(frame, '保存失败')

  await press(frame, '发布')
  await frame.locator('::-p-aria(作品介绍：)').fill('飞到月亮上去')
  await readFailure(frame)
  // Closed in passing, the dialog keeps what was typed.
  await page.keyboard.press('Escape')
  await frame.waitForSelector('[role=dialog]', { hidden: true })
  // The first press opens the dialog again and the second sends it. Nothing is typed in between,
  // so the description found at the end is the one from before the dialog was closed.
  await press(frame, '发布')
  await press(frame, '发布')
  await sees(frame, '保存失败')
  await picture(page, 'publishing-failed')
  restored()
  expect(named(bigWork)).toEqual([again])
  await press(frame, '发布')
  await sees(frame, '扫码分享')
  // naturalWidth is zero until a picture has been loaded, so this waits for the image itself and
  // not just for its element.
  await frame.waitForFunction(
    () => document.querySelector<HTMLImageElement>('[role=dialog] img')?.naturalWidth,
  )
  expect(named(bigWork)[0]).toMatchObject({
    description: '飞到月亮上去',
    program: { summary: '飞到月亮上去' },
  })
  await frame.locator('[role=dialog] [aria-label=关闭]').click()

  // By way of a file the project becomes a new work.
  await downloadInto(page, folder)
  await choose(frame, '文件', '保存到电脑')
  const file = join(folder, `${bigWork}.TVMO`)
  await expect.poll(() => existsSync(file)).toBe(true)
  const damaged = join(folder, 'damaged.TVMO')
  writeFileSync(damaged, 'no project')
  // A file that cannot be read must leave the open project as it was, hence the check of the name
  // after each of the two files.
  for (const [path, result] of [
    [damaged, '载入失败'],
    [file, ''],
  ] as const) {
    await openFile(frame, path)
    await sees(frame, result)
    expect(await page.evaluate(() => ide.tavoIde!.getProjectName())).toBe(bigWork)
  }
  await save(frame)
  // The project from the file is saved beside the work it came from and does not overwrite it, so
  // the name now occurs twice.
  expect(named(bigWork)).toHaveLength(2)
  rmSync(folder, { recursive: true })
})

test('a work keeps the name and the texts that it was given on another page', async ({ service, open }) => {
  const { account, works } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  addWorks(service, account.first.id)
  const workOf = (id: number) => works.works.find(work => work.id === id)!
  // Changes the service's records only. The stored files still carry the names 作品5 and 作品6, so the
  // new names can come from nowhere but the records.
  Object.assign(workOf(5), { name: '登月', description: '飞到月亮上去' })
  workOf(6).name = '回家'
  const page = await open(
    `test/pages/ide-host.html?token=${token}&project_id=5&file=${workOf(5).scratch_url}`,
  )
  const frame = await ideOf(page)
  // Reads the name together with the mark for unsaved changes. Taking over a name from the service
  // is no edit by the child and must not set that mark.
  const openProject = () =>
    page.evaluate(() => [ide.tavoIde!.getProjectName(), ide.tavoIde!.openProject.unsaved])
  await expect.poll(openProject).toEqual(['登月', false])
  const field = () => frame.$eval('[placeholder=项目名称]', name => (name as HTMLInputElement).value)
  expect(await field()).toBe('登月')

  await press(frame, '发布')
  const text = await frame.waitForSelector('::-p-aria(作品介绍：)')
  expect(await text!.evaluate(area => (area as HTMLTextAreaElement).value)).toBe('飞到月亮上去')
  await frame.locator('::-p-aria(作品名称：)').fill('火星')
  await press(frame, '发布')
  await sees(frame, '扫码分享')
  await frame.locator('[role=dialog] [aria-label=关闭]').click()
  await save(frame)
  // The save that follows the publishing must not bring back 登月, the name under which the work was
  // opened.
  expect(workOf(5).name).toBe('火星')

  await choose(frame, '文件', '从作品中心载入')
  await press(frame, '回家')
  await press(frame, '确认')
  await expect.poll(openProject).toEqual(['回家', false])
})

test.for([
  ['ide', '编辑'],
  ['ide_rovik', '文件'],
] as const)('a reset in %s makes no unsaved work a saved one', async ([ide, menu], { service, open }) => {
  const token = service.control.sessions.start(service.control.areas.account.first.id)
  const page = await open(`static/${ide}/index.html?token=${token}`)
  await projectOpen(page)
  const frame = page.mainFrame()
  // Resets the project and tells whether it counts as unsaved. Both the question and the note of
  // progress have to be gone first, or the value could still be that of the project before the
  // reset.
  const unsavedAfterReset = async () => {
    await choose(frame, menu, '重置项目')
    await press(frame, '确认')
    await frame.waitForFunction(() => !document.body.innerText.includes('还原到项目初始状态'))
    await frame.waitForFunction(() => !document.body.innerText.includes('项目重置中'))
    return page.evaluate(() => tavoIde.openProject.unsaved)
  }
  // Puts a block on the workspace, the smallest change that makes the project differ from what was
  // opened.
  const edit = () => run(page, "workspace.newBlock('control_wait').initSvg()")
  await edit()
  expect(await page.evaluate(() => tavoIde.openProject.unsaved)).toBe(true)
  expect(await unsavedAfterReset(), 'as it was opened').toBe(false)
  await edit()
  await save(frame)
  // The reset returns to the state at opening, but the service now holds the edited one. The two
  // differ, so the project counts as unsaved.
  expect(await unsavedAfterReset(), 'the service has the edit').toBe(true)

  // As after a reload, or a demonstration.
  await page.evaluate(async () => {
    // Opens the current project again from its own data, marked as unsaved. A reset returns to
    // this state, which the service has never had, so the mark has to stay.
    const file = URL.createObjectURL(await tavoIde.getProjectData({ auto: true }))
    await tavoIde.reopenProject(file, { workId: '', unsaved: true })
  })
  expect(await unsavedAfterReset(), 'never saved').toBe(true)
})

test('a homework is handed in once', async ({ service, open }) => {
  const { account, works } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  const page = await open(`test/pages/ide-host.html?token=${token}&homeworkId=42`, { errorsExpected: true })
  const frame = await ideOf(page)
  // These entries would put another project in the place of the homework, so they cannot be chosen
  // while it is open.
  expect(await disabledEntries(frame)).toEqual(['新建', '从作品中心载入', '从电脑中上传'])

  // The first request for the stars is refused, and the answer of the second is lost.
  service.control.disturb('bestowal', { status: 503, times: 1 })
  service.control.disturb('bestowal', { breakAfter: 0, times: 1 })
  await press(frame, '提交作业')
  await press(frame, '提交')
  await sees(frame, '作业提交成功')
  await sees(frame, '得额外米优星奖励哦!')
  // The gift was asked for again after a refusal and after a lost answer. The total of 2 shows
  // that the lost answer did not lead to stars being given twice.
  expect(service.control.areas.stars[account.first.id]!.all).toBe(2)
  await press(frame, '收下星星')
  await press(frame, '我知道了')
  expect(page.url(), 'a reload does not ask for the homework again').toBe(
    `http://127.0.0.1/test/pages/ide-host.html?token=${token}`,
  )
  const homework = { type: 'HOMEWORK', status: 'SUBMITTED', relation_id: '42' }
  expect(works.works).toMatchObject([homework])
  await save(frame)
  // Once handed in, the homework is closed. A further save makes an ordinary work without a
  // relation to it, and the one that was submitted stays as it is.
  expect(works.works).toMatchObject([{ type: 'NORMAL', relation_id: null }, homework])
})

/** The blocks of the first sprite in a stored project. */
async function blocksOf(file: Promise<Buffer | undefined>) {
  const document = JSON.parse(Buffer.from(unzipSync((await file)!)['project.json']!).toString())
  // In a Scratch project the stage is the first target, so the first sprite has index 1.
  return document.targets[1].blocks as Record<string, { x?: number }>
}

/**
 * Has to fit bigWorkId, as addWorks makes each name from the id: 7 becomes 作品7.
 */
const bigWork = '作品7'
const bigWorkId = 7

/** 29 works of which one is larger than a megabyte. */
function addWorks({ origin, control }: Service, student: number): void {
  const { works, assets } = control.areas
  for (let id = 1; id <= 29; id++) {
    const name = `作品${id}`
    // The big work is a real archive, while the others are stored as bare JSON under the same
    // ending. Both forms have to open in the IDE.
    const file = id === bigWorkId ? bigProject(name) : JSON.stringify({ ...emptyProject, name })
    works.works.push({
      id,
      student,
      name,
      description: '',
      operation_guide: '',
      type: id === 3 ? 'HOMEWORK' : 'NORMAL',
      status: 'DRAFT',
      relation_id: null,
      project_subordinate: 0,
      cover_url: id === 28 ? origin + assets.put('tall.svg', tallPicture) : '',
      scratch_url: origin + assets.put(`work${id}.sb3`, file),
      updated: 0,
      program: null,
    })
  }
}

/**
 * Ten times as high as it is wide, so a list that let pictures set the height of their rows would
 * show it at once.
 */
const tallPicture =
  '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="900"><rect width="90" height="900" fill="teal"/></svg>'

/**
 * Builds an archive with one sound of 1,300,000 random bytes. Random data cannot be compressed, so
 * the file stays above a megabyte however it is packed, and its upload takes several parts. The
 * bytes are no playable sound, only weight.
 */
function bigProject(name: string): Uint8Array {
  const assetId = '0123456789abcdef0123456789abcdef'
  const sound = { assetId, name: '大声音', dataFormat: 'wav', md5ext: `${assetId}.wav` }
  const [stage] = emptyProject.targets
  const document = { ...emptyProject, name, targets: [{ ...stage, sounds: [sound] }] }
  return zipSync({
    'project.json': strToU8(JSON.stringify(document)),
    [`${assetId}.wav`]: randomBytes(1_300_000),
  })
}
