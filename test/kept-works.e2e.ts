/*
 * Checks that unsaved work outlives whatever may befall it: a closed window, an ended login, a
 * power cut, a restart, another project or a damaged file. A test puts two works into the service
 * with addWorks, opens a window or a page on one of them, and makes a small change, often just a
 * new project name. Then the disturbance comes, and the result is read from the service's records
 * or from the window opened again. The name is the mark that tells one state of a project from
 * another. Where the power is cut, the test first waits until the change has been kept.
 */
import { existsSync, mkdtempSync, readFileSync, readlinkSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import type { Frame, Page } from 'puppeteer-core'
import { emptyProject } from '#ide/gui/assets/default-project'
import type { IdePage } from '#ide/gui/page'
import type { StoredTarget } from '#ide/vm/file/document'
import type { Service } from '#service/core/service'
import { pressInMenu } from '#test/harness/action-menu'
import { pressClose, reload, type TestApp, waitFor } from '#test/harness/app'
import { drag, dragOut, place, run } from '#test/harness/blocks'
import { ideOf, uncoveredIde } from '#test/harness/class-ide'
import { hurryRounds, kept, nothingLeft, rename } from '#test/harness/kept-projects'
import { choose, openFile, press, save } from '#test/harness/menu-bar'
import { openClassBeside, openWorkspace, pythonWindow, write } from '#test/harness/python'
import { click, sees, signInToClass } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const minute = 60_000

/** Two saved works of the service's first student. */
function addWorks({ origin, control }: Service) {
  const { account, assets, lessons, works } = control.areas
  const student = account.first.id
  lessons.set(student, [])
  // The files are named work1.sb3 and work2.sb3 after the ids. Later tests disturb requests by
  // these names, so the pattern must stay.
  for (const [id, name] of [
    [1, '飞船'],
    [2, '小车'],
  ] as const)
    works.works.push({
      id,
      student,
      name,
      description: '飞到月亮上去',
      operation_guide: '按空格键',
      type: 'NORMAL',
      status: 'DRAFT',
      relation_id: null,
      project_subordinate: 0,
      cover_url: '',
      scratch_url: origin + assets.put(`work${id}.sb3`, JSON.stringify({ ...emptyProject, name })),
      updated: 0,
      program: null,
    })
  // Answers a copy, so a record taken before a save can be compared with the one after it; the
  // live object would change along with it. For an unknown id the copy is an empty object.
  const find = (id: number) => ({ ...works.works.find(work => work.id === id)! })
  return { token: control.sessions.start(student), works, student, find }
}

/**
 * Waits for the uncovered IDE first and then asks inside its frame, since tavoIde is a global
 * there and not in the page around it.
 */
const nameOf = async (page: Page) =>
  (await uncoveredIde(page)).evaluate(() => (globalThis as unknown as IdePage).tavoIde!.getProjectName())

/**
 * The params stand in the address twice: in the query before the hash, and again behind the route
 * within the hash.
 */
const classAddress = (token: string, params: string, route = 'scratch') =>
  `http://127.0.0.1/static/web/index.html?token=${token}&${params}#/${route}?${params}`

/** Opens a window as the home page does. */
async function launch(app: TestApp, kind: 'scratch' | 'python', token: string, params: string) {
  // A kind goes by several names. 'scratch' has the channel open_scratch, the route scratch and
  // the window class; 'python' has open_python, pythonClass and python.
  const address = classAddress(token, params, kind === 'python' ? 'pythonClass' : kind)
  const main = await app.page('main')
  const channel = `open_${kind}` as const
  await main.evaluate((name, to) => tavomiDesktop!.send(name, 'local', '', to, false), channel, address)
  const name = kind === 'python' ? kind : 'class'
  await app.windows(name)
  return app.page(name)
}

/**
 * The file's address goes in unescaped, so it must not contain a character such as & or # that
 * would end the parameter early.
 */
const paramsOf = ({ id, scratch_url }: { id: number; scratch_url: string }) =>
  `project_id=${id}&project_url=${scratch_url}`

/**
 * Uses the file address the work has at the moment of the call. A save gives a work a new one, so
 * callers look the work up again with find before they reopen it.
 */
const openWork = (app: TestApp, token: string, work: { id: number; scratch_url: string }) =>
  launch(app, 'scratch', token, paramsOf(work))

// One window is closed three times: the question is dismissed, then a save fails, then a save
// succeeds. A second window meets a link for another login, which is first declined and then
// accepted.
test('a window with unsaved work closes only when the work is safe', async ({ service, startApp }) => {
  const { control } = service
  const { token, works, student, find } = addWorks(service)
  const app = await startApp({ errorsExpected: true, screen: [1280, 800] })
  let page = await openWork(app, token, find(1))
  // A picture that never comes: the page can be used, but it never ends to load.
  await page.evaluateOnNewDocument(address => {
    // This script runs before the document has a body, so the picture can be added only once the
    // content has been parsed.
    addEventListener('DOMContentLoaded', () =>
      document.body.append(Object.assign(new Image(), { src: address })),
    )
    // The replacement notes the durability of the transaction in the body's data-kept attribute,
    // where a selector can wait for it, and then calls the original put with the same store and
    // arguments.
    const { put } = IDBObjectStore.prototype
    IDBObjectStore.prototype.put = function (...item) {
      document.body.dataset.kept = this.transaction.durability
      return put.apply(this, item)
    }
  }, `${service.origin}/storage/never`)
  // The disturbance has to be in place before the reload asks for the picture. The answer is a
  // function that ends it, called further down.
  const never = control.disturb('/storage/never', { delay: Infinity })
  // The load event waits for the picture, so a reload that waited for it would hang; the parsed
  // document has to be enough.
  await reload(page, 'domcontentloaded')
  await rename(await uncoveredIde(page), '大飞船')
  // Kept in any other way it would be an empty file after a power cut.
  await page.waitForSelector('[data-kept=strict]')
  await pressClose(page)
  await sees(page, '要在关闭之前存储对当前作品的更改吗？')
  // Waits until the dialog is really gone. Otherwise the next look for a question could find the
  // old one still on its way out.
  const leaveQuestion = async () => {
    await page.locator('[role=alertdialog] [title="关闭"]').click()
    await waitFor('the question to go', async () => !(await page.$('[role=alertdialog]')))
  }
  await leaveQuestion()
  never()

  // The login has ended, and the storage is away too. Nothing asks for the login before the save does.
  control.disturb('heartBeat', { delay: Infinity })
  control.sessions.end(student)
  const silence = control.disturb('/storage/', { cut: true })
  await pressClose(page)
  await click(page, '保存')
  await sees(page, '请重新登录')
  await picture(page, 'closing-without-login')
  // The new login lets the save go on, but the storage is still cut off, so this attempt has to
  // end with a request to save again.
  await signInToClass(page, service)
  await sees(page, '请点击确认重新保存作品')
  await picture(page, 'closing-failed')
  await leaveQuestion()
  // The failed save must not have closed the window, for the change exists nowhere else in the
  // service yet.
  await app.windows('class')
  silence()
  await pressClose(page)
  await click(page, '保存')
  await app.windows('main')
  // Two names, and 飞船 is not among them: the save changed the work itself. A copy would have made
  // a third entry.
  expect(works.works.map(({ name }) => name).toSorted()).toEqual(['大飞船', '小车'])
  // Description and guide were not touched in the IDE and must come through the save unchanged.
  expect(find(1)).toMatchObject({ name: '大飞船', description: '飞到月亮上去', operation_guide: '按空格键' })

  // Somebody signs in by a link.
  page = await openWork(app, control.sessions.start(student), find(2))
  await rename(await uncoveredIde(page), '大卡车')
  const other = `tavomi://wisdom?token=${control.sessions.start(student)}`
  await app.startAgain(other)
  await sees(page, '切换账号')
  await picture(page, 'another-student')
  await click(page, '取消')
  await waitFor('the question to go', async () => !(await page.$('[role=alertdialog]')))
  await app.windows('class')
  // The same link once more, because declining it left both the login and the window as they were.
  await app.startAgain(other)
  await click(page, '保存并切换')
  await waitFor('the class window to close', () => page.isClosed())
  // The sign-in by the link may go on only after the save; the home page's address shows that it
  // did.
  expect((await app.page('main')).url()).toContain('iswisdom=true')
  expect(find(2).name).toBe('大卡车')
})

/** Ends browser and application, and neither has a moment left. */
async function failPower(app: TestApp) {
  // The link names the computer and the process.
  const browser = readlinkSync(join(app.folder, 'browser/SingletonLock')).split('-').at(-1)
  // The process is the piece behind the last hyphen, since a computer's name may have hyphens too:
  // my-pc-4711 gives 4711. SIGKILL cannot be caught, so no handler gets to write anything on the
  // way out.
  process.kill(Number(browser), 'SIGKILL')
  await app.quit('SIGKILL')
}

/** Records a sound for two seconds, and goes on. */
async function record(ide: Frame) {
  // Whole texts are compared after trimming, so that another tab which merely contains 声音 does not
  // match.
  await ide.locator('::-p-xpath(//*[@role="tab"][normalize-space()="声音"])').click()
  await pressInMenu(ide, '::-p-xpath((//button[@aria-label="从素材库选声音"])[last()])', '录制')
  await ide.locator('[aria-label=开始录音]').click()
  // Returns while the recording still runs. A caller that wants it stopped presses 停止录音 itself;
  // others use the running state for their test.
  await sees(ide, '2/10')
}

/** Cuts off the beginning of the stopped recording, and answers how many seconds are left. */
async function trim(ide: Frame) {
  const { mouse } = ide.page()
  // The handle is gripped at the middle of its width, 60 pixels below its top, and the pointer
  // goes to 100 pixels right of its left edge. For a handle 20 pixels wide that is a way of 90.
  // The steps in between give the page several move events, as a hand would.
  const handle = await ide.waitForSelector('[class*=start] > [class*=handle]')
  const { x, y, width } = (await handle!.boundingBox())!
  await mouse.move(x + width / 2, y + 60)
  await mouse.down()
  await mouse.move(x + 100, y + 60, { steps: 4 })
  await mouse.up()
  const text = await ide.$eval('[role=dialog]', dialog => (dialog as HTMLElement).innerText)
  // The dialog names the beginning and the end of the cut in this order. From 00:00.4 and 00:02.1
  // the pattern takes 00.4 and 02.1, and the answer is 1.7. The minutes must be 00, or nothing
  // matches.
  const [from, to] = [...text.matchAll(/剪辑: 00:(\S+)/g)].map(([, seconds]) => Number(seconds))
  return to! - from!
}

/** How many seconds each of a project's recordings takes. */
function recordingsIn(file: Uint8Array): number[] {
  const { targets } = JSON.parse(strFromU8(unzipSync(file)['project.json']!)) as { targets: StoredTarget[] }
  // Sounds of the default project are left out by their names. The length comes from the samples:
  // 88,200 at a rate of 44,100 are 2 seconds. A target without a list of sounds counts as having
  // none.
  const recordings = targets
    .flatMap(({ sounds = [] }) => sounds)
    .filter(({ name }) => name.startsWith('录音'))
  return recordings.map(({ sampleCount, rate }) => sampleCount! / rate!)
}

/**
 * Program text for run, which carries it out in the IDE, where vm is known. It sees the sounds of
 * the selected sprite and not those of the others.
 */
const soundNames = 'return vm.editingTarget.sprite.sounds.map(({ name }) => name)'

test('a recording that waits in its dialog is saved with the work, as it was trimmed', async ({
  service,
  startApp,
}) => {
  const { token, find } = addWorks(service)
  const app = await startApp({ errorsExpected: true, screen: [1280, 800] })
  const page = await openWork(app, token, find(1))
  const ide = await uncoveredIde(page)
  await record(ide)
  await ide.locator('[aria-label=停止录音]').click()
  // The length shown in the dialog is noted now, because closing the window takes the dialog away;
  // the saved file is measured against it.
  const seconds = await trim(ide)
  await picture(page, 'recording-waits')
  // Longer than the application looks for edits: nothing comes of it while the child still trims. Something pressed before
  // may only come now.
  await run(ide, 'vm.postSpriteInfo({ x: 9 })')
  await new Promise(done => setTimeout(done, 4000))
  // The edit and the pause must not have closed the dialog, or the save below would meet an
  // ordinary sound instead of a waiting one.
  expect(await ide.$('[role=dialog]')).not.toBeNull()

  await pressClose(page)
  await click(page, '保存')
  await app.windows('main')
  // The work is looked up after the save, as its file address has changed by then. The file is
  // fetched from the service, so this measures what was stored and not what the window shows.
  const file = new Uint8Array(await (await fetch(find(1).scratch_url)).arrayBuffer())
  const recordings = recordingsIn(file)
  expect(recordings).toHaveLength(1)
  // One decimal place allows a difference below 0.05 seconds.
  expect(recordings[0]).toBeCloseTo(seconds, 1)
})

test('a recording that waits in its dialog outlives a computer without power', async ({
  service,
  startApp,
}) => {
  const { token, find } = addWorks(service)
  const app = await startApp({ errorsExpected: true, screen: [1280, 800] })
  const page = await openWork(app, token, find(1))
  const ide = await uncoveredIde(page)
  await rename(ide, '大飞船')
  // Reads the kept copy anew at each call, so that expect.poll can wait for it to change. It is
  // found by the project's name, which is why the rename comes first.
  const keptRecordings = async () => recordingsIn(Uint8Array.from(await kept(page, { name: '大飞船' })))

  // While it still runs, when it has been stopped and trimmed, and when the student wants nothing of it.
  await record(ide)
  await expect.poll(keptRecordings).toHaveLength(1)
  await ide.locator('[aria-label=停止录音]').click()
  // trim is awaited while the expected value is being built, so it cuts once, and the poll then
  // compares each new reading with that one number.
  await expect.poll(keptRecordings).toEqual([expect.closeTo(await trim(ide), 1)])
  // Until the dialog is confirmed the recording belongs to the kept copy alone; the open project
  // must not have it yet.
  expect(await run(ide, soundNames), 'the open project').not.toContain('录音1')
  // Closing the dialog discards the recording, and the kept copy has to follow, or a sound the
  // student rejected would come back later.
  await ide.locator('[role=dialog] [aria-label=关闭]').click()
  await expect.poll(keptRecordings).toEqual([])

  await record(ide)
  await ide.locator('[aria-label=停止录音]').click()
  // The power may go only after the copy has the recording; cut earlier, the test would ask for
  // something that was not kept yet.
  await expect.poll(keptRecordings).toHaveLength(1)
  await failPower(app)
  await app.start()
  const again = await uncoveredIde(await openWork(app, token, find(1)))
  // There is no dialog to return to, so the recording comes back as a sound of the sprite.
  await expect.poll(() => run(again, soundNames)).toEqual(['录音1'])
})

test('what was made since the last save is there again after a power cut', async ({ service, startApp }) => {
  const { token, works, find } = addWorks(service)
  const { scratch_url } = service.control.areas.homework.give({ id: 42, scratch_url: find(2).scratch_url })
  // Looks the work up by name, because the id of the one made from the homework is not known
  // beforehand.
  const saved = (name: string) => works.works.find(work => work.name === name)!
  const app = await startApp({ errorsExpected: true, screen: [1280, 800] })
  // The rounds differ in how the project is first opened: as a work of the student's own, or as
  // homework 42, which becomes the work 作业 with its first save. On the second opening the
  // homework's number goes in front of that work's own parameters.
  for (const [name, params, homework] of [
    ['飞船', paramsOf(find(1)), ''],
    ['作业', `homeworkId=42&project_url=${scratch_url}`, 'homeworkId=42&'],
  ] as const) {
    const page = await launch(app, 'scratch', token, params)
    const ide = await uncoveredIde(page)
    await rename(ide, name)
    await save(ide)
    // The rename after the save is the change at stake. Waiting for a copy marked as unsaved makes
    // sure that the power cut finds it on the disk.
    await rename(ide, `更好的${name}`)
    await kept(page, { name: `更好的${name}`, unsaved: true })
    await failPower(app)
    await app.start()
    const again = await launch(app, 'scratch', token, homework + paramsOf(saved(name)))
    await expect.poll(() => nameOf(again)).toBe(`更好的${name}`)
    // The same work, and no second one beside it.
    await save(await uncoveredIde(again))
    // endsWith catches the old name and the new one: 飞船 and 更好的飞船 both end in 飞船. A second work
    // beside the first would therefore make the list longer than one.
    expect(works.works.filter(work => work.name.endsWith(name)).map(work => work.name)).toEqual([
      `更好的${name}`,
    ])
    // The next round launches from the home page again, so this window has to be gone first.
    await pressClose(again)
    await click(again, '不保存')
    await app.windows('main')
  }
})

test('an application that ends with the computer keeps what is open', async ({ service, startApp }) => {
  const { token, find } = addWorks(service)
  const app = await startApp({ screen: [1280, 800] })
  // Called before and after the restart with the same address, so that both windows come up with
  // the same work and any difference stems from what was kept.
  const openWindows = async () => {
    const python = await openWorkspace(app)
    await openClassBeside(app, python, classAddress(token, paramsOf(find(1))))
    return [python, await uncoveredIde(await app.page('class'))] as const
  }
  // Undefined as long as the workspace has no block, so a poll can begin while the project is
  // still loading.
  const placeOfBlock = (ide: Frame) =>
    run<number>(ide, 'return workspace.getTopBlocks()[0]?.getRelativeToSurfaceXY().x')

  const [python, ide] = await openWindows()
  await dragOut(ide, 'event_whenflagclicked', { x: 950, y: 300 })
  const block = await place(ide, 'event_whenflagclicked')
  const before = await placeOfBlock(ide)
  // Of moved blocks the page is not told.
  await drag(ide, block, { x: block.x - 100, y: block.y + 50 })
  await expect.poll(() => placeOfBlock(ide)).not.toBe(before)
  // Nor does the library tell the program of it before the next frame.
  const difference = await run<number>(
    ide,
    `const [block] = workspace.getTopBlocks()
    block.moveBy(0, 40)
    tavoIde.openProject
    return vm.editingTarget.blocks.getBlock(block.id).y - block.getRelativeToSurfaceXY().y`,
  )
  // The script's bare mention of tavoIde.openProject has to stay although its value is dropped:
  // right after this read the program and the workspace must agree on the block's height, to
  // within half a unit.
  expect(difference).toBeCloseTo(0, 0)
  // Measured after both moves, so this is the place that has to be found again after the restart.
  const moved = await placeOfBlock(ide)
  await write(python, 'print("晚安")')
  // The recording is not stopped, so the restart meets it while it runs, beside a moved block and
  // a typed program.
  await record(ide)
  await app.restart()

  const [text, again] = await openWindows()
  await sees(text, 'print("晚安")')
  await expect.poll(() => placeOfBlock(again)).toBeCloseTo(moved, 0)
  expect(await run(again, soundNames)).toContain('录音1')

  // Not even Enter was pressed.
  await again.locator('[placeholder=项目名称]').fill('明天的飞船')
  // This second restart comes directly after the typing, with no wait for a kept copy: the ending
  // itself has to take the name along.
  await app.restart()
  expect(await nameOf(await openWork(app, token, find(1)))).toBe('明天的飞船')
})

/** The files of the Python work that has been saved without a press. */
async function rescuedFiles({ control }: Service) {
  // The works from addWorks have project_subordinate 0, so the value 1 picks out the one that was
  // stored without a press. waitFor repeats the search until there is one and hands it on.
  const rescued = () => control.areas.works.works.find(work => work.project_subordinate === 1)
  const { scratch_url } = await waitFor('the program', rescued)
  return unzipSync(new Uint8Array(await (await fetch(scratch_url)).arrayBuffer()))
}

test('what a program has written is not lost when the application ends and another project opens', async ({
  service,
  startApp,
}) => {
  const { token } = addWorks(service)
  const { assets } = service.control.areas
  const app = await startApp({ errorsExpected: true })
  // Waits for the program's first line, so that the window is known to show this project before
  // anything is pressed in it.
  const open = async (name: string, program: string) => {
    await launch(app, 'python', token, `project_url=${service.origin + assets.put(name, program)}`)
    const page = await pythonWindow(app)
    await sees(page, program.split('\n')[0]!)
    return page
  }
  // The long sleep keeps the program running when the application restarts, and the diary is by
  // then a file that no editor has shown.
  const page = await open('diary.py', 'import time\nopen("日记.txt", "w").write("晴")\ntime.sleep(999)')
  await click(page, '运行')
  await waitFor('the diary', () => existsSync(join(app.folder, 'pyMaterial/Project/日记.txt')))
  await app.restart()
  // Opening the second project is what makes the first give way: its folder, with the file the
  // program wrote, has to turn up as a saved work.
  await open('maze.py', 'import maze')
  expect(strFromU8((await rescuedFiles(service))['Project/日记.txt']!)).toBe('晴')
})

test('a program that was typed before the power failed makes way as any other', async ({
  service,
  startApp,
}) => {
  const { token } = addWorks(service)
  const app = await startApp({ errorsExpected: true })
  await launch(app, 'python', token, '')
  await write(await pythonWindow(app), 'print("星星")')
  const file = join(app.folder, 'pyMaterial/Project/newFile.py')
  // The power is cut only after the typed text has reached the file; before that there would be
  // nothing on the disk to rescue.
  await waitFor('the written text', () => readFileSync(file, 'utf8').includes('星星'))
  await failPower(app)
  await app.start()
  const maze = service.origin + service.control.areas.assets.put('maze.py', 'import maze')
  // This launch names another program, while the first named none. The text left in the folder
  // must be stored as a work before maze.py takes its place.
  await launch(app, 'python', token, `project_url=${maze}`)
  await sees(await pythonWindow(app), 'import maze')
  expect(strFromU8((await rescuedFiles(service))['Project/newFile.py']!)).toBe('print("星星")')
})

test('a program that was closed without saving is there again, and is kept when a new one begins', async ({
  service,
  startApp,
}) => {
  const { token } = addWorks(service)
  const app = await startApp({ errorsExpected: true, screen: [1280, 800] })
  await launch(app, 'python', token, '')
  const page = await pythonWindow(app)
  await write(page, 'print("星星")')
  await pressClose(page)
  await click(page, '不保存')
  await app.windows('main')
  // Opened again without a project, the window must show the last program, although 不保存 was the
  // answer when it closed.
  await launch(app, 'python', token, '')
  const again = await pythonWindow(app)
  await sees(again, 'print("星星")')
  // The new program replaces the old one on the screen, so this is the last moment to store it,
  // and it must appear among the works.
  for (const text of ['文件', '新建', '确定']) await click(again, text)
  expect(strFromU8((await rescuedFiles(service))['Project/newFile.py']!)).toBe('print("星星")')
})

test('hours before a lesson every work opens as it was pressed, outside class', async ({
  service,
  startApp,
}) => {
  const { control, origin } = service
  const { token, student, find } = addWorks(service)
  const { assets, homework, lessons } = control.areas
  // Sets the service's clock to noon, so that a lesson six hours later falls on the same day
  // whenever the test runs. At 9:30 the offset is plus two and a half hours, at 15:00 minus three.
  control.setClockOffset(new Date().setHours(12, 0, 0, 0) - Date.now())
  lessons.set(student, [{ startsIn: 6 * 60 * minute, title: '小猫捉迷藏' }])
  const app = await startApp({ screen: [1280, 800] })
  // The question is expected at every closing here, even of the homework and the program that
  // nobody has changed.
  const close = async (page: Page, answer: string) => {
    await pressClose(page)
    await sees(page, '要在关闭之前存储对当前作品的更改吗？')
    await click(page, answer)
    await app.windows('main')
  }

  let page = await openWork(app, token, find(1))
  await rename(await uncoveredIde(page), '大飞船')
  await close(page, '保存')
  page = await openWork(app, token, find(2))
  expect(await nameOf(page)).toBe('小车')
  await rename(await uncoveredIde(page), '大卡车')
  await close(page, '不保存')
  // The first work was closed with 保存 and has its new name; the second was closed with 不保存, and
  // its new name must not have reached the service.
  expect([find(1).name, find(2).name]).toEqual(['大飞船', '小车'])

  const task = homework.give({ id: 42, scratch_url: find(2).scratch_url })
  page = await launch(app, 'scratch', token, `homeworkId=42&project_url=${task.scratch_url}`)
  expect(await nameOf(page)).toBe('小车')
  await picture(page, 'homework-hours-before-a-lesson')
  await close(page, '不保存')

  const program = origin + assets.put('maze.py', 'import maze')
  await launch(app, 'python', token, `project_url=${program}`)
  page = await pythonWindow(app)
  await sees(page, 'import maze')
  await close(page, '不保存')
  // A lesson later the same day must not draw any of these windows into the classroom, not even
  // the homework.
  expect(control.received('/login_tim'), 'nobody was in class').toEqual([])
})

test('whoever works when a lesson comes is asked, and goes on with the work in class', async ({
  service,
  open,
}) => {
  const { control } = service
  const { token, works, student, find } = addWorks(service)
  const [lesson] = control.areas.lessons.set(student, [{ startsIn: 61 * minute, title: '小猫捉迷藏' }])
  const file = `${service.origin}/lessons/samples/walk.sb3`
  works.works[0]!.scratch_url = file
  const launch = `project_id=1&project_url=${file}`
  const page = await open(`static/web/index.html?token=${token}&${launch}#/scratch?${launch}`, {
    errorsExpected: true,
    before: hurryRounds,
  })
  await rename(await uncoveredIde(page), '大飞船')
  expect(control.received('/login_tim')).toEqual([])
  // Moving the lesson's start saves waiting for the clock. At 61 minutes nothing has been joined,
  // at 50 a notice comes that can be put off, and at one minute comes the question whether to
  // enter.
  lesson!.start = control.now() + 50 * minute
  await click(page, '我知道了，稍后进入')
  lesson!.start = control.now() + minute
  await sees(page, '您即将上《小猫捉迷藏》，是否进入教室')
  await picture(page, 'work-before-a-lesson')
  // The listener stands before the click that leaves the page. It accepts what comes, because an
  // open browser dialog would hold the page up, and the list shows afterwards whether there was
  // one.
  const questions: string[] = []
  page.on('dialog', dialog => {
    questions.push(dialog.type())
    void dialog.accept()
  })
  await click(page, '直接上课')
  await sees(page, '准备上课')
  expect(questions, 'asked once more by the browser').toEqual([])
  // Entering the classroom must bring the unsaved name along, since nothing has been saved up to
  // here.
  await expect.poll(() => nameOf(page)).toBe('大飞船')
  await click(page, '确认')
  await save(await uncoveredIde(page))
  expect(find(1).name).toBe('大飞船')

  // What is left unsaved for another work becomes one of its own, with its picture.
  await rename(await uncoveredIde(page), '小飞船')
  // Waits for the kept copy before leaving, because going to another address does not wait for it.
  await kept(page, { name: '小飞船' })
  await page.goto(`http://127.0.0.1/static/web/index.html?token=${token}&project_id=2`)
  expect(await nameOf(page)).toBe('小车')
  const rescued = await waitFor('the rescued work', () => works.works.find(({ name }) => name === '小飞船'))
  const cover = await control.areas.storage.read(new URL(rescued.cover_url).pathname.replace('/storage/', ''))
  // A blank stage takes 5 kB.
  expect(cover?.length).toBeGreaterThan(10_000)
  await nothingLeft(page)
})

test('what a file cannot give leaves the open work as it was', async ({ service, open }) => {
  const { token, works, find } = addWorks(service)
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-damaged-'))
  const file = (name: string, change: (sprite: StoredTarget) => void, files: Record<string, string> = {}) => {
    // The deep copy lets change alter the last target freely; emptyProject is shared with the
    // other tests and must stay as it is.
    const project = structuredClone({ ...emptyProject, name })
    change(project.targets.at(-1)!)
    // Extra files lie in the archive beside project.json under their own names, as the costume's
    // picture 0.svg does.
    const members = Object.entries({ 'project.json': JSON.stringify(project), ...files })
    const path = join(folder, `${name}.TVMO`)
    writeFileSync(path, zipSync(Object.fromEntries(members.map(([name, text]) => [name, strToU8(text)]))))
    return path
  }
  const svg = (attributes: string, content: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}>${content}</svg>`
  const withPicture = (name: string, picture: string) =>
    file(name, sprite => (sprite.costumes = [{ assetId: '0', name, dataFormat: 'svg' }]), {
      '0.svg': picture,
    })
  // Each group uses the one before it ten times. p1 draws the circle p0 ten times, p2 a hundred
  // times, and p8 comes to 100,000,000 circles from a few hundred characters.
  const parts = Array.from(
    { length: 8 },
    (_, part) => `<g id="p${part + 1}">${`<use href="#p${part}"/>`.repeat(10)}</g>`,
  )
  try {
    const address = `static/web/index.html?token=${token}&project_id=1&project_url=${find(1).scratch_url}`
    const page = await open(address, { errorsExpected: true })
    await rename(await uncoveredIde(page), '大飞船')
    const ide = await uncoveredIde(page)
    // The loop block names itself as its own content, so whoever follows the blocks downwards
    // comes to no end.
    const endless = file('没完没了', sprite => {
      sprite.blocks = { a: { opcode: 'control_forever', topLevel: true, inputs: { SUBSTACK: [2, 'a'] } } }
    })
    await openFile(ide, endless)
    await sees(ide, '载入失败')
    await picture(page, 'damaged-file')
    // The save after the failed opening shows which project is still open: work 1 under its new
    // name, with no trace of 没完没了.
    await save(ide)
    expect(works.works.map(({ name }) => name).toSorted()).toEqual(['大飞船', '小车'])

    // Pictures that would take minutes to draw.
    const name = () => ide.evaluate(() => (globalThis as unknown as IdePage).tavoIde!.getProjectName())
    for (const heavy of [
      withPicture(
        '重复',
        svg('width="90" height="90"', `<circle id="p0" r="9"/>${parts.join('')}<use href="#p8"/>`),
      ),
      withPicture('巨大', svg('width="1e9" height="1e9"', '<circle r="9"/>')),
    ]) {
      await openFile(ide, heavy)
      // file gives the project the name of its archive, so the name tells that this one has been
      // opened in spite of its picture.
      await expect.poll(name).toBe(basename(heavy, '.TVMO'))
    }
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
})

test('another project that the student opens throws nothing away', async ({ service, open }) => {
  const { token, works, find } = addWorks(service)
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-opened-'))
  const path = join(folder, '电脑里的.sb3')
  writeFileSync(
    path,
    zipSync({ 'project.json': strToU8(JSON.stringify({ ...emptyProject, name: '电脑里的' })) }),
  )
  try {
    const page = await open(`static/web/index.html?token=${token}&project_id=1`)
    const ide = await uncoveredIde(page)
    await ide.evaluate(() => localStorage.setItem('library_guide', 'true'))
    // The board for its picture is open, too.
    await ide.locator('::-p-xpath(//*[@role="tab"][normalize-space()="背景"])').click()
    // Pairs of a name and a way to open another project. The name serves to label the round, and
    // for 电脑里的 it also decides below that no confirmation is pressed.
    const ways: [string, () => Promise<unknown>][] = [
      ['新建的', async () => choose(ide, '文件', '新建')],
      [
        '小车',
        async () => {
          await choose(ide, '文件', '从作品中心载入')
          await ide.locator('[role=dialog] [title="小车"]').click()
        },
      ],
      ['电脑里的', () => openFile(ide, path)],
      [
        '射门大师',
        async () => {
          for (const text of ['添加', '趣味主题', '足球大师', '导入全部素材']) await press(ide, text)
          await sees(ide, '这会打开主题作品，确认打开吗？')
        },
      ],
    ]
    for (const [next, choosesIt] of ways) {
      // The name is different in each round, for instance 在小车之前, so the rescued project can be
      // told from those of the earlier rounds.
      const mine = `在${next}之前`
      await rename(ide, mine)
      await choosesIt()
      if (next !== '电脑里的') await press(ide, '确认')
      // First the other project has to be open, then the one that was left must be found among the
      // works, without any press on 保存.
      await expect.poll(() => nameOf(page)).not.toBe(mine)
      await waitFor(mine, () => works.works.find(({ name }) => name === mine))
    }
    // What is saved comes once.
    await save(ide)
    // Counted after the save. Leaving a project without new changes must add nothing, so the same
    // number is expected at the end.
    const count = works.works.length
    await choose(ide, '文件', '新建')
    await press(ide, '确认')
    await expect.poll(() => nameOf(page)).not.toBe('射门大师')
    await nothingLeft(page)
    expect(works.works.length).toBe(count)
    // The first round renamed work 1 itself. Its record still says 飞船, so what was rescued became
    // a work of its own.
    expect(find(1).name).toBe('飞船')
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
})

test('a work is saved only with its own file', async ({ service, open }) => {
  const { control } = service
  const { token, works, find } = addWorks(service)
  // Copies of both records from before any save; later comparisons rest on them.
  const [ship, car] = [find(1), find(2)]
  // Without the second argument the address names no file, and the page depends on the work's
  // record to find it.
  const launch = (work: number, file = '') => `static/web/index.html?token=${token}&project_id=${work}${file}`

  const page = await open(launch(1, `&project_url=${encodeURIComponent(ship.scratch_url)}`), {
    errorsExpected: true,
  })
  expect(await nameOf(page)).toBe('飞船')
  // The same tab, for another work.
  const go = (address: string) => page.goto(`http://127.0.0.1/${address}`)
  // Holds back the file of work 2, so that the IDE can be examined while its project is still on
  // the way.
  const late = control.disturb(/work2\.sb3$/, { delay: Infinity })
  await go(launch(2))
  const opening = await waitFor('the IDE', () => page.frames().find(one => one.url().includes('work2.sb3')))
  // So far there is nothing to lose, and nobody is held up.
  expect(await opening.evaluate(() => window.onbeforeunload?.(new Event('beforeunload')))).toBeUndefined()
  late()
  expect(await nameOf(page)).toBe('小车')
  await save(await uncoveredIde(page))
  expect(find(1)).toEqual(ship)
  // The new address shows that the save went to work 2, while the record of work 1 is the same in
  // every field.
  expect(find(2).scratch_url).not.toBe(car.scratch_url)

  // Neither the record nor the file of a work can be had.
  for (const [silence, address, told] of [
    [/projects\/1$/, launch(1), '作品没有载入成功'],
    [/work1\.sb3$/, launch(1, `&project_url=${ship.scratch_url}`), '将重新加载默认项目'],
  ] as const) {
    const end = control.disturb(silence, { status: 503, body: '' })
    await go(address)
    await waitFor('the notice', async () => {
      // One notice is shown by the page and the other by the IDE within it, so the text of all
      // frames is searched.
      const texts = await Promise.all(
        page.frames().map(frame => frame.evaluate(() => document.body.innerText)),
      )
      return texts.some(text => text.includes(told))
    })
    await picture(page, `missing-${told}`)
    // The service answers again before the save, so that the save is judged by where it goes and
    // not by whether it gets through.
    end()
    const count = works.works.length
    const ide = await uncoveredIde(page)
    await (told.startsWith('作品') ? click(page, '确定') : press(ide, '确定'))
    await save(ide)
    // The project on the screen is not that of work 1, so saving it under that id would overwrite
    // a work that merely could not be loaded. It has to become a new one.
    expect(works.works.length, 'a new work').toBe(count + 1)
    expect(find(1)).toEqual(ship)
  }

  // The record of a work may name no file.
  works.works.find(({ id }) => id === 1)!.scratch_url = null as unknown as string
  await go(launch(1))
  await sees(page, '作品没有载入成功')
  await click(page, '确定')
  await save(await uncoveredIde(page))
  // Still null: the save must not have given work 1 a file that belongs to another project.
  expect(find(1).scratch_url).toBeNull()
})

// Runs once for each path; the path comes as the first argument and the fixtures as the second.
test.for(['static/web/index.html', 'scratch'])(
  'after a homework was handed in, a reload of %s keeps the student signed in',
  async (path, { service, open }) => {
    const { token, works, find } = addWorks(service)
    const task = { id: 42, name: '星际旅行', scratch_url: find(1).scratch_url }
    service.control.areas.homework.give(task)
    const launch = `homeworkId=42&project_url=${task.scratch_url}`
    const page = await open('static/web/')
    // The web site's page has another path than the application's.
    const host = path === 'scratch' ? service.origin : 'http://127.0.0.1'
    await page.goto(`${host}/${path}?token=${token}&${launch}#/scratch?${launch}`)
    const ide = await uncoveredIde(page)
    await press(ide, '提交作业')
    await press(ide, '提交')
    await sees(ide, '作业提交成功')
    expect(works.works[0]).toMatchObject({ type: 'HOMEWORK', status: 'SUBMITTED' })
    // The address still carries the token and the homework after the handing in. The save that
    // follows needs a login, so it shows whether the reload kept it.
    await page.reload()
    await save(await uncoveredIde(page))
  },
)

/** Opens the class client as the school's web site serves it, by HTTPS. */
async function openSite(page: Page, { origin }: Service, path: string): Promise<void> {
  const site = 'https://school.example:8443'
  // The page's own interception takes some requests of the worker that stores files for another one's, and loses them.
  const session = await page.createCDPSession()
  // Nothing answers at the site's name itself. Each paused request is sent from here to the local
  // service, and its reply is handed to the browser as if the site had given it.
  session.on('Fetch.requestPaused', async ({ requestId, request }) => {
    const headers = new Headers(request.headers)
    // The header would name the HTTPS site, while the request goes to the service under the
    // service's own address.
    headers.delete('origin')
    const { method, url, postData: body } = request
    const reply = await fetch(url.replace(site, origin), { method, headers, body })
    const type = reply.headers.get('content-type') ?? ''
    const content = Buffer.from(await reply.arrayBuffer())
    // Addresses of the service within HTML become the site's, so that the requests they lead to
    // come through here too. Other content passes as bytes, since a detour through text would
    // damage pictures and archives.
    const shown = type.includes('html') ? Buffer.from(content.toString().replaceAll(origin, site)) : content
    const answer = {
      requestId,
      responseCode: reply.status,
      responseHeaders: [
        { name: 'content-type', value: type },
        // The storage names each stored part by it.
        { name: 'etag', value: reply.headers.get('etag') ?? '' },
      ],
      body: shown.toString('base64'),
    }
    // The page may have gone meanwhile.
    await session.send('Fetch.fulfillRequest', answer).catch(() => {})
  })
  // The handler is already set at this point, and the page goes to the site only afterwards; a
  // request before that would look for a real server.
  await session.send('Fetch.enable', { patterns: [{ urlPattern: `${site}/*` }] })
  await page.goto(site + path)
}

test('on the web site too, an ended login leaves the open work alone', async ({ service, open }) => {
  const { token, student } = addWorks(service)
  const page = await open('static/web/', { errorsExpected: true })
  await openSite(page, service, `/scratch?token=${token}`)
  await rename(await uncoveredIde(page), '我的新作品')
  service.control.sessions.end(student)
  await press(await uncoveredIde(page), '保存')
  await sees(page, '请重新登录')
  // The login is asked for on top of the open work. A change to a sign-in page would have thrown
  // the work away.
  expect(page.url()).toContain('https://school.example:8443/scratch')

  // The listener must be there before the reload sets off the dialog. Dismissing it means staying,
  // which keeps the unsaved project.
  const asked = new Promise<string>(done =>
    page.once('dialog', async dialog => {
      await dialog.dismiss()
      done(dialog.type())
    }),
  )
  // Not awaited, because the dismissed dialog stops the reload; its failure is swallowed so that
  // it does not end the test.
  void page.reload().catch(() => {})
  expect(await asked).toBe('beforeunload')
  await signInToClass(page, service)
  // Nobody presses 保存 a second time: the save that the ended login held up has to finish by
  // itself.
  await sees(await ideOf(page), '保存成功')
  expect(service.control.areas.works.works[0]!.name).toBe('我的新作品')

  // A list that was refused comes with the next login.
  service.control.sessions.end(student)
  await choose(await uncoveredIde(page), '文件', '从作品中心载入')
  await sees(page, '请重新登录')
  await signInToClass(page, service)
  // The menu is not used again either. The list that was asked for before the login must open
  // afterwards, with the work just saved in it.
  await (await uncoveredIde(page)).waitForSelector('[role=dialog] [title="我的新作品"]')
})
