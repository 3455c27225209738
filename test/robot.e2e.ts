/*
 * Follows one child through the life of a robot program: building, saving, loading, downloading,
 * handing in as homework, and finally the way into a robot lesson. It is a single test whose steps
 * build on each other, with the service's list of works as the record of what was saved. The
 * window and the frame of the IDE are replaced whenever the IDE opens anew, so later steps must
 * use the current pair. Comparisons of the project go through its scripts and its view, without
 * ids and positions, which may differ after loading.
 */
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Frame } from 'puppeteer-core'
import { downloadInto, pressClose, reload } from '#test/harness/app'
import { dragOut, run } from '#test/harness/blocks'
import { startCreating } from '#test/harness/home'
import { choose, disabledEntries, openFile, press, save } from '#test/harness/menu-bar'
import { insideProgram, openRobot } from '#test/harness/robot-ide'
import { click, enterLesson, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const minute = 60_000
const name = '巡线小车'

/** The scripts as the project holds them, and the part of them that is shown. */
const shown = (ide: Frame) =>
  run<{ scripts: string; view: number[] }>(
    ide,
    `const { scrollX, scrollY, scale } = workspace
    return {
      scripts: vm.editingTarget.blocks.toXML().replaceAll(/ (id|x|y)="[^"]*"/g, ''),
      view: [scrollX, scrollY, scale].map(value => Math.round(value * 100) / 100),
    }`,
  )

test('a child builds a program for the robot, keeps it and hands it in', async ({ service, app }) => {
  const { account, homework, lessons, works } = service.control.areas
  const student = account.first.id
  lessons.set(student, [])
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-robot-'))
  const home = await app.page('main')
  await signIn(home, service)
  await startCreating(home, '机器人')
  let { window, ide } = await openRobot(app)

  await dragOut(ide, 'rovik_start', { x: 600, y: 260 })
  await dragOut(ide, 'control_wait', await insideProgram(ide, 'SUBSTACK2'))
  // Dropped at the same place as the block before, it goes in ahead of it. That is why the tone is
  // expected before the wait further down.
  await dragOut(ide, 'rovik_buzzer_tone_set', await insideProgram(ide, 'SUBSTACK2'))
  await ide.locator('[placeholder=项目名称]').fill(name)
  await save(ide)
  await picture(window, 'robot-saved')
  const work = { name, project_subordinate: 2, type: 'NORMAL' }
  expect(works.works).toMatchObject([work])

  // Zoom and scroll leave their starting values, so that loading the work later shows whether the
  // view comes back too.
  await window.mouse.move(900, 600)
  await window.mouse.wheel({ deltaY: -200 })
  await run(ide, 'workspace.scroll(workspace.scrollX - 40, workspace.scrollY + 30)')
  await save(ide)
  // The list must match in length as well: saving again updates the one work and adds none.
  expect(works.works).toMatchObject([work])
  const before = await shown(ide)
  expect(before.scripts).toMatch(/rovik_start.*SUBSTACK2.*rovik_buzzer_tone_set.*control_wait/s)

  await choose(ide, '文件', '新建')
  await press(ide, '确认')
  await expect.poll(async () => (await shown(ide)).scripts).toBe('')
  await choose(ide, '文件', '从作品中心载入')
  await sees(ide, name)
  // The natural width stays 0 until the picture has loaded, so this waits for a preview that
  // really shows.
  await ide.waitForFunction(() => document.querySelector<HTMLImageElement>('[role=dialog] img')?.naturalWidth)
  expect(await ide.$$eval('[role=dialog] button[title]', items => items.length)).toBe(1)
  await picture(window, 'robot-works')
  await press(ide, name)
  await press(ide, '确认')
  await expect.poll(() => shown(ide)).toEqual(before)
  await dragOut(ide, 'rovik_motor1_speed_set', await insideProgram(ide, 'SUBSTACK'))
  await save(ide)
  expect(works.works).toMatchObject([work])

  await downloadInto(window, folder)
  await choose(ide, '文件', '保存到电脑')
  const file = join(folder, `${name}.robot`)
  await expect.poll(() => existsSync(file)).toBe(true)
  await sees(window, '下载完成')
  await picture(window, 'robot-downloaded')
  // The lower edge of the menu bar, which the download notice must stay below.
  const bar = await ide.$eval('header', header => header.getBoundingClientRect().bottom)
  const notice = await (await window.$('[role=status]'))!.boundingBox()
  expect(notice!.y, 'the menus stay free').toBeGreaterThan(bar)
  const kept = await shown(ide)
  const damaged = join(folder, 'damaged.robot')
  // A file that cannot be read must leave the open program untouched, hence the comparison with
  // the state taken just before.
  writeFileSync(damaged, 'no project')
  await openFile(ide, damaged)
  await sees(ide, '载入失败')
  expect(await shown(ide)).toEqual(kept)
  await choose(ide, '文件', '新建')
  await press(ide, '确认')
  await expect.poll(async () => (await shown(ide)).scripts).toBe('')
  await openFile(ide, file)
  await expect.poll(() => shown(ide)).toEqual(kept)
  rmSync(folder, { recursive: true })

  await pressClose(window)
  await sees(window, '要在关闭之前存储对当前作品的更改吗？')
  await click(window, '保存')
  await app.windows('main')
  // The program came from a file on the computer, so saving it on closing adds a second work
  // beside the first.
  expect(works.works).toMatchObject([work, work])

  homework.give({ id: 42, name: '会唱歌的小车', scratch_url: works.works[0]!.scratch_url })
  const token = service.control.sessions.start(student)
  const open = async (query: string) => {
    const address = `http://127.0.0.1/static/web/index.html?token=${token}&${query}`
    const main = await app.page('main')
    // The main window asks the desktop side to open the address, so the IDE gets its own window.
    await main.evaluate(page => tavomiDesktop!.send('open_scratch', 'local', '', page, false), address)
  }
  await open('homeworkId=42#/rovik?homeworkId=42')
  ;({ window, ide } = await openRobot(app))
  expect((await shown(ide)).scripts).toContain('rovik_start')
  // These entries would put another program in place of the homework.
  expect(await disabledEntries(ide)).toEqual(['新建', '从作品中心载入', '从电脑中上传'])
  await press(ide, '提交作业')
  await press(ide, '提交')
  await sees(ide, '作业提交成功')
  await sees(ide, '得额外米优星奖励哦!')
  await picture(window, 'robot-homework')
  expect(works.works[0]).toMatchObject({ type: 'HOMEWORK', status: 'SUBMITTED', relation_id: '42' })
  await reload(window)
  ;({ window, ide } = await openRobot(app))
  expect(await run(ide, `return palette.getCategoryPositionById('rovik') > 0`)).toBe(true)
  // After loading anew, the homework handed in must not be offered for handing in again.
  await ide.waitForSelector('::-p-text(提交作业)', { hidden: true })
  await pressClose(window)
  await click(window, '不保存')
  await app.windows('main')

  // On the day of a robot lesson the way into class leads here, also from the page for blocks.
  const robotLesson = { title: '机器人巡线', startsIn: 30 * minute, courseFields: { classification: 102 } }
  const [lesson] = lessons.set(student, [robotLesson])
  // The page was loaded before the lesson was set, so it has to fetch its lessons again.
  const again = await app.page('main')
  await again.reload()
  await enterLesson(again)
  // The reminder of the lesson may lie over the IDE already.
  window = await app.page('class')
  await window.waitForFunction(() => location.hash.startsWith('#/rovik'))
  await app.windows('class')
  await sees(window, '机器人巡线')
  await sees(window, '离上课还有')
  await picture(window, 'robot-lesson')
  await pressClose(window)
  await sees(window, '确认退出当前课堂吗？')
  await click(window, '确定')
  await app.windows('main')
  // Now 1.5 minutes ahead, 90,000 milliseconds, instead of 30 minutes: the page shows the
  // preparation for class, no longer the long countdown. The address names no editor, so the page
  // has to find the robot IDE by itself.
  lesson!.start = service.control.now() + 1.5 * minute
  await open('#/')
  const early = await app.page('class')
  await early.waitForFunction(() => location.hash.startsWith('#/rovik'))
  await sees(early, '准备上课')
})
