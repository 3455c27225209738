/*
 * Checks that a child's work survives interruptions: a lesson that begins, a closed or reloaded
 * page, a refused save, a deletion, or a change made on another computer. Most tests sign in with
 * a fresh token, rename a project to recognise it, cause the trouble and then look for that name
 * among the service's works. Unsaved projects are kept in the browser and saved later by a page
 * that can open them. That store can hold leftovers of earlier tests, so works are mostly looked
 * up by name rather than by position.
 */
import type { IdePage } from '#ide/gui/page'
import { script } from '#ide/vm/test-kit/script'
import { pressClose, waitFor } from '#test/harness/app'
import { projectOpen, uncoveredIde } from '#test/harness/class-ide'
import { hurryRounds, kept, rename } from '#test/harness/kept-projects'
import { choose, press, readFailure, save } from '#test/harness/menu-bar'
import { click, joinLesson, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/**
 * A declaration for the compiler alone: the name exists in the IDE's frame, so it can be used just
 * inside functions passed to evaluate.
 */
declare const tavoIde: NonNullable<IdePage['tavoIde']>

const minute = 60_000
const robot = { id: 32, title: '认识小飞', type: 10, classification: 102 }

test('a block work stays one when a robot lesson begins', async ({ service, open }) => {
  const { control } = service
  const { account, lessons, works } = control.areas
  const student = account.first.id
  const token = control.sessions.start(student)
  // With 70 minutes to go the page opens as an ordinary block editor. The start is moved to one
  // minute ahead later, while the work is still unsaved.
  const [lesson] = lessons.set(student, [{ startsIn: 70 * minute, title: robot.title, courseFields: robot }])
  const page = await open(`static/web/index.html?token=${token}&project_id=#/scratch`, {
    errorsExpected: true,
    before: hurryRounds,
  })
  // Leaving a page with unsaved work can raise a browser dialog, and an unanswered one would hold
  // up the navigation.
  page.on('dialog', dialog => void dialog.accept())
  await rename(await uncoveredIde(page), '小猫去旅行')
  lesson!.start = control.now() + minute
  await click(page, '直接上课')
  // The robot IDE is a frame of the same page and appears some time after the click, so the search
  // is repeated until it is found.
  const program = await waitFor('the robot IDE', () =>
    page.frames().find(frame => frame.url().includes('/ide_rovik/')),
  )
  await projectOpen(program)
  await page.waitForFunction(() => !document.querySelector('[role=progressbar]'), { polling: 100 })
  await sees(page, '准备上课')
  await click(page, '确认')
  // The robot program must not take over the name of the block work that was open before.
  expect(await program.evaluate(() => tavoIde.getProjectName())).not.toBe('小猫去旅行')
  await rename(program, '小飞起飞')
  await save(program)
  await picture(page, 'robot-lesson-after-blocks')
  // At this point the block work is not among the works: the robot editor must neither save it as
  // its own nor mix it with the robot program.
  expect(works.works.map(({ name }) => name)).toEqual(['小飞起飞'])

  // In a block editor it finds its way.
  lessons.set(student, [])
  await page.goto(`http://127.0.0.1/static/web/index.html?token=${token}&project_id=0#/scratch`)
  const rescued = await waitFor('the block work', () => works.works.find(({ name }) => name === '小猫去旅行'))
  // Kind 0 and the ending .sb3 mark a block work; a robot program has kind 2 and ends in .robot.
  expect(rescued).toMatchObject({ project_subordinate: 0, scratch_url: expect.stringMatching(/\.sb3$/) })
})

test('an unsaved robot program of an earlier version waits for its own editor', async ({ service, open }) => {
  const { control } = service
  const { account, lessons, works } = control.areas
  const token = control.sessions.start(account.first.id)
  lessons.set(account.first.id, [])
  const address = `static/web/index.html?token=${token}`
  const page = await open(`${address}#/rovik`, { errorsExpected: true, before: hurryRounds })
  page.on('dialog', dialog => void dialog.accept())
  const program = await uncoveredIde(page)
  await program.evaluate(
    xml => {
      // The block is created by handing the VM the event a drag would cause, which is enough to
      // give the project a content.
      const { vm } = (globalThis as unknown as IdePage).store!.getState().scratchGui
      vm!.blockListener({ type: 'create', blockId: 'start', xml })
    },
    script([['rovik_start']], 'start'),
  )
  await rename(program, '小飞起飞')
  await kept(page, { name: '小飞起飞' }, 'earlier')

  // The extra parameter makes the address differ before the hash. With a new hash alone the
  // browser would stay in the same document and load nothing anew.
  await page.goto(`http://127.0.0.1/${address}&blocks#/scratch`)
  const blocks = await uncoveredIde(page)
  await rename(blocks, '小猫去旅行')
  await save(blocks)
  // The robot program is looked for after a block editor was opened and used in between: that
  // visit must not lose it.
  await page.goto(`http://127.0.0.1/${address}#/rovik`)
  const rescued = await waitFor('the robot program', () =>
    works.works.find(({ name }) => name === '小飞起飞'),
  )
  expect(rescued).toMatchObject({ project_subordinate: 2, scratch_url: expect.stringMatching(/\.robot$/) })
})

test('whoever leaves the class and comes back at once goes on with the work', async ({
  service,
  startApp,
}) => {
  const { account, lessons } = service.control.areas
  // A negative value puts the start into the past: the lesson has been running for a minute.
  lessons.set(account.first.id, [{ startsIn: -minute, title: '小猫捉迷藏' }])
  const app = await startApp({ screen: [1280, 800], errorsExpected: true })
  const page = await joinLesson(app, service)
  await rename(await uncoveredIde(page), '课上的船')
  // Closed without saving, so the name found on return can come from nothing but what was kept.
  await pressClose(page)
  await sees(page, '确认退出当前课堂吗？')
  await click(page, '确定')
  await app.windows('main')
  await click(await app.page('main'), '上课')
  const again = await uncoveredIde(await app.page('class'))
  // The project is put back after the IDE has loaded, so its name may take a moment to change.
  await expect.poll(() => again.evaluate(() => tavoIde.getProjectName())).toBe('课上的船')
})

test('what is made in class on a page of the web site is among the works afterwards', async ({
  service,
  startApp,
}) => {
  const { account, lessons, works } = service.control.areas
  lessons.set(account.first.id, [{ startsIn: -minute, title: '小猫捉迷藏' }])
  const app = await startApp({ screen: [1280, 800], errorsExpected: true })
  // The page comes from the service's own origin, not from the local address the other tests load.
  const address = `${service.origin}/scratch?token=${service.control.sessions.start(account.first.id)}`
  const main = await app.page('main')
  await main.evaluate(page => tavomiDesktop!.send('open_scratch', 'online', page, '', false), address)
  const page = await app.page('class')
  await sees(page, '正式开始上课啦')
  await click(page, '确认')
  await rename(await uncoveredIde(page), '课上的船')
  await pressClose(page)
  await sees(page, '确认退出当前课堂吗？')
  await click(page, '确定')
  await app.windows('main')
  // Nothing was saved by hand: leaving the class has to bring the work to the service.
  expect(works.works.map(({ name }) => name)).toEqual(['课上的船'])
})

test('a work that does not open again is not replaced', async ({ service, open }) => {
  const { control } = service
  const { account, lessons, works } = control.areas
  const token = control.sessions.start(account.first.id)
  lessons.set(account.first.id, [])
  const page = await open(`static/web/index.html?token=${token}#/scratch`, {
    errorsExpected: true,
    before: hurryRounds,
  })
  page.on('dialog', dialog => void dialog.accept())
  await rename(await uncoveredIde(page), '我的火箭')
  // The kept file is made unreadable on purpose, with a content that can be recognised later.
  await kept(page, { name: '我的火箭' }, 'damaged')
  await page.reload()
  await sees(page, '上次的作品载入失败')
  const rescued = await waitFor('the work', () => works.works.find(({ name }) => name === '我的火箭'))
  // The file reaches the service exactly as it was kept. An empty project saved under the same
  // name would fail here.
  expect(await (await fetch(rescued.scratch_url)).text()).toBe('damaged')
})

test('a save that the service refuses is none', async ({ service, open }) => {
  const { control } = service
  const { account, lessons, works } = control.areas
  const token = control.sessions.start(account.first.id)
  lessons.set(account.first.id, [])
  const page = await open(`static/web/index.html?token=${token}#/scratch`, { errorsExpected: true })
  const ide = await uncoveredIde(page)
  await rename(ide, '我的火箭')
  // The refusal comes with status 200 and is found in the body alone, so a check of the status
  // would take it for a success. The returned function ends the disturbance.
  const accept = control.disturb('/works/saved', { status: 200, body: { code: 1, error: '作品太多了' } })
  await press(ide, '保存')
  await sees(ide, '保存失败')
  await picture(page, 'refused-save')
  await readFailure(ide)
  // The second way of saving must report the refusal as well.
  await choose(ide, '文件', '另存到作品中心')
  await sees(ide, '保存失败')
  // A refused save must leave the project marked as unsaved, or closing the page could drop the
  // changes without a question.
  expect(await ide.evaluate(() => tavoIde.openProject.unsaved)).toBe(true)
  accept()
  await save(ide)
  expect(await ide.evaluate(() => tavoIde.openProject.unsaved)).toBe(false)
  await expect.poll(() => works.works.map(({ name }) => name)).toEqual(['我的火箭'])
})

test('a work that was deleted while it is open is saved as a new one', async ({ service, open }) => {
  const { control } = service
  const { account, lessons, works } = control.areas
  const token = control.sessions.start(account.first.id)
  lessons.set(account.first.id, [])
  const page = await open(`static/web/index.html?token=${token}#/scratch`, { errorsExpected: true })
  const ide = await uncoveredIde(page)
  // Saves under a new name and returns the id of the work. All names used here end in 飞机, which
  // tells them from leftovers, and exactly one such work may exist after each save.
  const saved = async (name: string) => {
    await rename(ide, name)
    await save(ide)
    // What the tests before have left in this browser may come, too.
    const own = works.works.filter(work => work.name.endsWith('飞机'))
    expect(own.map(work => work.name)).toEqual([name])
    return own[0]!.id
  }
  const ids = [await saved('飞机')]
  for (const name of ['大飞机', '更大的飞机']) {
    // Emptying the list deletes the work on the service while the IDE still holds its id.
    works.works = []
    ids.push(await saved(name))
  }
  // Each save after a deletion got an id of its own: one from the first save and two from the
  // loop.
  expect(new Set(ids).size).toBe(3)
  // Without a deletion in between, the same work is updated and keeps its id.
  expect(await saved('最大的飞机')).toBe(ids.at(-1))
})

test('what was saved or handed in on another computer stays as it is', async ({ service, open }) => {
  const { account, homework, lessons, works } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  lessons.set(account.first.id, [])
  homework.give({ id: 41, scratch_url: `${service.origin}/lessons/samples/walk.sb3` })
  // Each call opens a page of its own, so two of them can hold the same work like two computers.
  const openWork = async (params: string) => {
    const page = await open(`static/web/index.html?token=${token}&${params}#/scratch?${params}`)
    return uncoveredIde(page)
  }
  // Sorted, so that the order in which the service lists the works does not matter.
  const ofBoth = () => works.works.map(({ name, type, status }) => `${name} ${type} ${status}`).toSorted()

  const here = await openWork('project_id=')
  await rename(here, '飞船')
  await save(here)
  const there = await openWork(`project_id=${works.works[0]!.id}`)
  await rename(there, '小飞船')
  await save(there)
  await here.page().bringToFront()
  await rename(here, '大飞船')
  // The other page has saved this work since, so saving here must not overwrite it. The older page
  // gets a new work instead.
  await press(here, '保存')
  await sees(here, '保存成功，这次存成了一个新作品')
  await picture(here.page(), 'saved-elsewhere')
  const both = ['大飞船 NORMAL DRAFT', '小飞船 NORMAL DRAFT']
  expect(ofBoth()).toEqual(both)
  // From here on each has its own.
  for (const ide of [here, there]) {
    await ide.page().bringToFront()
    // A second save from each page must update its own work: the list stays at two, with no
    // further copies.
    await save(ide)
  }
  expect(ofBoth()).toEqual(both)

  works.works = []
  const draft = await openWork('homeworkId=41')
  await rename(draft, '送小猫')
  await save(draft)
  const { id, scratch_url } = works.works[0]!
  // Opens the draft just saved a second time, by its id and file, to hand it in from there.
  const same = await openWork(`homeworkId=41&project_id=${id}&project_url=${scratch_url}`)
  await press(same, '提交作业')
  await press(same, '提交')
  await sees(same, '作业提交成功')
  await draft.page().bringToFront()
  await rename(draft, '送小狗')
  await press(draft, '保存')
  await sees(draft, '保存成功，这次存成了一个新作品')
  // The homework handed in keeps its name and status, and the later change becomes an ordinary
  // draft.
  expect(ofBoth()).toEqual(['送小狗 NORMAL DRAFT', '送小猫 HOMEWORK SUBMITTED'])
  // The new work no longer belongs to the homework, so it cannot be handed in.
  expect(await draft.evaluate(() => document.body.innerText)).not.toContain('提交作业')
})

test('a page that is loaded anew before a save is answered goes on with the same work', async ({
  service,
  open,
}) => {
  const { control } = service
  const { account, homework, lessons, works } = control.areas
  const token = control.sessions.start(account.first.id)
  lessons.set(account.first.id, [])
  homework.give({ id: 41, scratch_url: `${service.origin}/lessons/samples/walk.sb3` })
  const page = await open(`static/web/index.html?token=${token}&homeworkId=41#/scratch?homeworkId=41`, {
    errorsExpected: true,
    before: hurryRounds,
  })
  page.on('dialog', dialog => void dialog.accept())
  // Returns without waiting for the outcome, because the first call is cut off by a reload. The
  // caller waits for the message where one is due.
  const handIn = async () => {
    const ide = await uncoveredIde(page)
    await press(ide, '提交作业')
    await press(ide, '提交')
    return ide
  }
  await rename(await uncoveredIde(page), '送小猫')
  // The file is begun, sent and complete; then the answer takes its time.
  const slow = control.disturb(/\.sb3$/, { bytesPerSecond: 1, after: 2 })
  await handIn()
  // The service already has the work, though its answer has not reached the page.
  const work = await waitFor('the homework', () => works.works[0])
  // The kept copy must carry the id of the work before the page goes; from it the reloaded page
  // knows which work to continue.
  await kept(page, { name: '送小猫', givenId: String(work.id) })
  await page.reload()
  // Ends the delay, so that the second attempt is answered normally.
  slow()
  await sees(await handIn(), '作业提交成功')
  // One work with the same id: handing in again finished the first attempt and made no second
  // homework.
  expect(works.works).toMatchObject([{ id: work.id, type: 'HOMEWORK', status: 'SUBMITTED' }])
})

test('a homework that is not saved when a lesson comes is still that homework', async ({ service, open }) => {
  const { control } = service
  const { account, homework, lessons, works } = control.areas
  const token = control.sessions.start(account.first.id)
  const [lesson] = lessons.set(account.first.id, [{ startsIn: 70 * minute, title: '小猫捉迷藏' }])
  homework.give({ id: 41, scratch_url: `${service.origin}/lessons/samples/walk.sb3` })
  const page = await open(`static/web/index.html?token=${token}&homeworkId=41#/scratch?homeworkId=41`, {
    errorsExpected: true,
    before: hurryRounds,
  })
  page.on('dialog', dialog => void dialog.accept())
  await rename(await uncoveredIde(page), '送小猫')
  // The lesson moves from 70 minutes to one minute ahead while the homework is open and unsaved.
  lesson!.start = control.now() + minute
  await click(page, '直接上课')
  await sees(page, '准备上课')
  const left = await waitFor('the homework', () => works.works.find(({ name }) => name === '送小猫'))
  // The rescued work stays tied to homework 41, but as a draft: going to class must not hand it
  // in.
  expect(left).toMatchObject({ type: 'HOMEWORK', status: 'DRAFT', homework_id: 41 })
})
