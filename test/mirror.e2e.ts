/*
 * Plays one project in two IDEs, the one in the class window and one in a page of its own, and
 * checks that what is changed in the first is repeated in the second. `connect` passes the events
 * captured in one page to the page that replays them, and `same` then compares the two saved
 * projects under the name of the step. The steps build on the blocks, sprites and names left by
 * the steps before them, so their order matters. At the end the direction is reversed, and the
 * first IDE must get its own project and view back unchanged.
 */
import { vi } from 'vitest'
import type { IdePage } from '#ide/gui/page'
import { patience, waitFor } from '#test/harness/app'
import {
  control,
  drag,
  dragOut,
  type Ide,
  place,
  placeOf,
  press,
  pressButton,
  run,
  withMotion,
} from '#test/harness/blocks'
import { ideOf, projectOpen } from '#test/harness/class-ide'
import { startCreating } from '#test/harness/home'
import { PaintDialog, showIde } from '#test/harness/paint'
import { noDialog, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import { choose, openFile, saved } from '#test/harness/two-ides'

/**
 * Exists in the page and not in the test process, so it may be named only inside functions handed
 * to `evaluate`.
 */
declare const tavoIde: NonNullable<IdePage['tavoIde']>

/** Where the blocks stand, and how much of the window the scripts have. */
const look = (ide: Ide) =>
  run(
    ide,
    `const place = element => Object.values(element.getBoundingClientRect().toJSON()).map(Math.round)
    const blocks = workspace.getAllBlocks(true).map(block => [block.id, place(block.getSvgRoot())])
    return [place(workspace.getParentSvg()), ...blocks]`,
  )

/**
 * A file cannot be the result of `evaluate`, so it comes back as a data URL, which is the plain
 * text that `openFile` takes for the other IDE.
 */
const fileOf = (ide: Ide): Promise<string> =>
  ide.evaluate(async () => {
    const file = await tavoIde.getProjectData({ auto: true })
    return new Promise<string>(done => {
      const reader = new FileReader()
      reader.onload = () => done(String(reader.result))
      reader.readAsDataURL(file)
    })
  })

/** What one IDE tells goes to the other, as text. A new project goes as its file. */
async function connect(from: Ide, to: Ide): Promise<void> {
  // Functions are exposed on a page, and an IDE may be a frame. Only a page has `mouse`; for a
  // frame the page around it is taken, and the function is then there in its frames as well.
  const page = 'mouse' in from ? from : from.page()
  // Exposed before the script below runs, because its listeners call both functions by name. A
  // page takes each name once, so `connect` can be used once for each sending page.
  await page.exposeFunction('deliver', (event: string) =>
    to.evaluate(text => tavoIde.synCaptureEvent(JSON.parse(text)), event),
  )
  await page.exposeFunction('deliverProject', (file: string) => openFile(to, file))
  await from.evaluate(() => {
    const wire = globalThis as unknown as Record<'deliver' | 'deliverProject', (text: string) => void>
    // Only a notice that carries a file is passed on; others end here without a word to the other
    // IDE.
    tavoIde.addListener('synNewProjectLisener', project => {
      const reader = new FileReader()
      reader.onload = () => wire.deliverProject(String(reader.result))
      if ('projectData' in project) reader.readAsDataURL(project.projectData)
    })
    // An event crosses as JSON, so a field that JSON drops, such as an undefined one, does not
    // arrive.
    tavoIde.startCapture(event => wire.deliver(JSON.stringify(event)), 200)
  })
}

test('a second IDE follows every change, and the first one afterwards', { timeout: 360_000 }, async ({
  service,
  app,
  open,
}) => {
  const { account, lessons } = service.control.areas
  lessons.set(account.first.id, [])
  const home = await app.page('main')
  await signIn(home, service)
  await startCreating(home, '图形编程')
  const window = await app.page('class')
  await withMotion(window)
  const own = await ideOf(window)
  await waitFor('the project', () => own.evaluate(() => document.body.innerText.includes('可乐')))

  // A second session for the same student: the other page gets its token in the address and needs
  // no sign-in dialog.
  const token = service.control.sessions.start(account.first.id)
  const other = await open(`static/ide/index.html?token=${token}`, {
    screen: [1920, 1080],
    size: [1920, 993],
  })
  await projectOpen(other)
  // The events tell of changes only, so both IDEs must start from the same file.
  await openFile(other, await fileOf(own))
  // A page brought to the front hides the other IDE, and a hidden page gets no animation frames.
  // What follows must therefore be replayed without them until that page is shown near the end.
  const cover = await open('static/ide/player.html')
  await cover.bringToFront()
  expect(await other.evaluate(() => document.hidden)).toBe(true)
  await connect(own, other)
  // `from` is the IDE that was edited. It must be visible, or the animation frame awaited below
  // never comes. Both projects are saved anew at each attempt, and `step` names the failing place.
  const same = async (step: string, from: Ide = own) => {
    // The blocks reach the project a frame later.
    await from.evaluate(() => new Promise(done => setTimeout(() => requestAnimationFrame(done), 100)))
    await vi.waitFor(async () => expect(await saved(other), step).toEqual(await saved(own)), patience)
  }
  await same('start')

  // Scripts.
  await dragOut(own, 'motion_movesteps', { x: 1500, y: 300 })
  const steps = await place(own, 'motion_movesteps')
  // Dropped 48 pixels below the first block, near enough to snap on. The parent is checked next,
  // since two loose blocks would be equal in both IDEs as well.
  await dragOut(own, 'motion_turnright', { x: steps.x, y: steps.y + 48 })
  expect(await run(own, `return workspace.getBlocksByType('motion_turnright')[0].getParent().type`)).toBe(
    'motion_movesteps',
  )
  await same('two blocks')
  const number = await placeOf(
    own,
    `workspace.getBlocksByType('motion_movesteps')[0].getInputTargetBlock('STEPS').getSvgRoot()`,
  )
  await window.mouse.click(number.x + 6, number.y + 6)
  await window.keyboard.type('120')
  await window.keyboard.press('Enter')
  await same('number')
  await pressButton(own, 'variables', '建立一个变量')
  await window.keyboard.type('分数')
  await window.keyboard.press('Enter')
  await noDialog(own)
  // The runtime keeps hidden monitors in its state too, hence the filter.
  const monitors = (ide: Ide) =>
    run(
      ide,
      `const shown = [...vm.runtime.getMonitorState().values()].filter(({ visible }) => visible)
      return shown.map(({ params }) => params.VARIABLE)`,
    )
  // Ticked before any block names it.
  await place(own, 'data_variable', 'flyout')
  await run(own, `palette.getFlyout().setCheckboxState(flyout.getBlocksByType('data_variable')[0].id, true)`)
  await expect.poll(() => monitors(own)).toEqual(['分数'])
  await dragOut(own, 'data_setvariableto', { x: 1500, y: 600 })
  await same('variable')
  await expect.poll(() => monitors(other)).toEqual(['分数'])
  // `number` was measured before the first edit of the field and is used again as the target here,
  // which holds as long as the steps block has not moved.
  await dragOut(own, 'data_variable', number)
  expect(await run(own, `return workspace.getBlocksByType('data_variable')[0].getParent()?.type`)).toBe(
    'motion_movesteps',
  )
  await same('reporter in')
  await drag(own, await place(own, 'data_variable'), { x: 1600, y: 800 })
  await same('reporter out')
  const set = await place(own, 'data_setvariableto')
  // The click selects the block, so that Delete acts on it.
  await window.mouse.click(set.x, set.y)
  await window.keyboard.press('Delete')
  await same('deleted')
  await window.keyboard.down('Control')
  await window.keyboard.press('z')
  await window.keyboard.up('Control')
  const setters = () => run(own, `return workspace.getBlocksByType('data_setvariableto').length`)
  // Waits for the undoing in the own IDE first. Before it happens, both projects still lack the
  // block and `same` would pass too early.
  await vi.waitFor(async () => expect(await setters()).toBe(1), patience)
  await same('undone')

  // After a visit to another tab the variable gets a new name everywhere, and its monitor goes with it.
  const names = () =>
    run(
      own,
      `const blocks = [workspace, flyout].flatMap(area => area.getBlocksByType('data_setvariableto'))
      const monitors = [...document.querySelectorAll('[data-monitor]')].map(({ dataset }) => dataset.monitor)
      return [...blocks.map(block => block.getField('VARIABLE').getText()), ...monitors]`,
    )
  const ofVariable = async (entry: string) => {
    const { x, y } = await place(own, 'data_variable', 'flyout')
    await window.mouse.click(x, y, { button: 'right' })
    await choose(own, entry)
  }
  await choose(own, '造型')
  await choose(own, '代码')
  await ofVariable('修改变量名')
  await own.waitForSelector('[role=dialog] input')
  await window.keyboard.type('得分')
  await window.keyboard.press('Enter')
  // One name each from the setter in the workspace, the setter in the flyout and the monitor on
  // the stage.
  await expect.poll(names).toEqual(['得分', '得分', '得分'])
  await expect.poll(() => monitors(other)).toEqual(['得分'])
  await same('renamed')
  await run(own, 'vm.stopAll()')
  await ofVariable('删除变量“得分”')
  await choose(own, '确认')
  // With the variable go both setters and the monitor, so of the three names none is left.
  await expect.poll(names).toEqual([])
  await expect.poll(() => monitors(other)).toEqual([])
  await control(own, 'z')
  await expect.poll(() => monitors(other)).toEqual(['得分'])
  await same('variable brought back')
  await control(own, 'y')
  await expect.poll(() => monitors(other)).toEqual([])

  // An edit, and at once another sprite.
  await run(
    own,
    `const [backdrop, cola] = vm.runtime.targets
    workspace.getBlocksByType('motion_turnright')[0].dispose(true)
    vm.setEditingTarget(backdrop.id)
    vm.setEditingTarget(cola.id)`,
  )
  // The script ran in one go: the block's removal, which reaches the project a frame later, was
  // still to be told when the sprite changed twice. It has to be taken from the sprite and not
  // from the backdrop.
  await same('hasty')

  // A copy, which moves in the list, and a sprite whose picture is long on its way when its first block comes.
  const sprites = (ide: Ide) => run(ide, 'return vm.runtime.targets.map(({ id, x, y }) => [id, x, y])')
  await own.locator(tile('可乐')).click({ button: 'right' })
  await choose(own, '复制')
  // The list goes from backdrop, 可乐, 可乐2 to backdrop, 可乐2, 可乐, which puts the copy at index 1.
  await drag(own, await centreOf(own, '可乐2'), await centreOf(own, '可乐'))
  expect(await run(own, 'return vm.runtime.targets[1].getName()')).toBe('可乐2')
  await same('sprite copied and moved')
  await own.evaluate(() => localStorage.setItem('library_guide', 'true'))
  await choose(own, '添加')
  await choose(own, '动物')
  await choose(own, '大熊猫')
  // Each request of the other page now takes two seconds longer, with no limit on the speed (-1).
  // It is set before the sprite is confirmed, so that the block dropped next is told while the
  // picture is still loading.
  await other.emulateNetworkConditions({ download: -1, upload: -1, latency: 2000 })
  await choose(own, '确定')
  await own.waitForSelector(tile('大熊猫'))
  await dragOut(own, 'motion_movesteps', { x: 1400, y: 300 })
  await same('sprite added')
  await other.emulateNetworkConditions(null)
  // Compares ids, positions and the order of the list in one go.
  expect(await sprites(other)).toEqual(await sprites(own))

  // A sprite that was deleted comes back, and is painted on.
  await own.locator(tile('可乐2')).click({ button: 'right' })
  await choose(own, '删除')
  // The menu entry has the same words as this button, so the search is kept to the dialog.
  await own.locator('::-p-xpath(//*[@role="dialog"]//button[normalize-space()="删除"])').click()
  await own.waitForSelector(tile('可乐2'), { hidden: true })
  await same('sprite deleted')
  await choose(own, '编辑')
  await choose(own, '恢复删除的角色')
  await own.waitForSelector(tile('可乐2'))
  await same('sprite brought back')
  await choose(own, '造型')
  await showIde(window)
  const paint = new PaintDialog(window, own)
  await paint.open('可乐1')
  await paint.press('矩形')
  await paint.draw([100, 100], [300, 200])
  await paint.save()
  await same('painted')
  await choose(own, '代码')
  await own.locator(tile('大熊猫')).click()

  // The screen and the program.
  const state = (ide: Ide) =>
    run(
      ide,
      `const { stageGrid, stageSize } = store.getState().scratchGui
      const isPressed = vm.runtime.ioDevices.keyboard.getKeyIsDown('a')
      return [stageGrid.gridType, stageSize.stageSize, vm.runtime.runningState, isPressed]`,
    )
  await press(own, '网格类型')
  await choose(own, '深色')
  await press(own, '切换舞台大小')
  await choose(own, '竖屏')
  await press(own, '运行')
  // Held until the poll has seen it, as a quick press could be over before the other IDE is asked.
  await window.keyboard.down('a')
  await expect.poll(() => state(other)).toEqual([2, 'portrait', true, true])
  await window.keyboard.up('a')
  // A save stops the program, too.
  await run(own, 'void vm.saveProjectSb3()')
  await expect.poll(() => state(other)).toEqual([2, 'portrait', false, false])
  await same('stopped')

  // Shown at last, the other page also looks the same.
  await picture(window, 'mirror-own')
  await other.bringToFront()
  // Compares the script area and the box of each block by its id, in whole pixels.
  await expect.poll(() => look(other)).toEqual(await look(own))
  await picture(other, 'mirror-shown')

  await choose(own, '文件')
  await choose(own, '新建')
  await choose(own, '确认')
  // The new project has a single target, so the count shows that the file has arrived and replaced
  // the old sprites.
  await expect.poll(() => run(other, 'return vm.runtime.targets.length')).toBe(1)
  await same('new project')

  // The other way round. What is still to come of the demonstration reaches nothing of the own project.
  const viewOf = (ide: Ide) =>
    run(
      ide,
      'return [workspace.scrollX, workspace.scrollY, 100 * workspace.scale, flyout.scrollY].map(Math.round)',
    )
  await dragOut(own, 'event_whenflagclicked', { x: 1500, y: 400 })
  await run(own, 'workspace.zoomCenter(2)')
  // The program hears of an edit a frame later.
  const isTold = `
    const [block] = workspace.getTopBlocks()
    const { x, y } = block.getRelativeToSurfaceXY()
    const told = vm.editingTarget.blocks.getBlock(block.id)
    const { scale, scrollX, scrollY } = vm.getWorkspaceMetrics()[vm.editingTarget.id]
    const pairs = [[told.x, x], [told.y, y], [scale, workspace.scale], [scrollX, workspace.scrollX], [scrollY, workspace.scrollY]]
    return pairs.every(([one, other]) => Math.abs(one - other) < 1)`
  // The file and the view are taken next, so the program must first know the block's place, the
  // scale and the scrolling, each to within one unit.
  await expect.poll(() => run(own, isTold)).toBe(true)
  // Stopped before the direction changes, or what this IDE loads and replays from now on would go
  // back to its sender.
  await own.evaluate(() => tavoIde.stopCapture())
  // Kept from before the demonstration: the file to load again, and the project and view that must
  // be found afterwards.
  const [file, project, view] = [await fileOf(own), await saved(own), await viewOf(own)]
  await openFile(own, await fileOf(other))
  await connect(other, own)
  await run(other, 'workspace.zoomCenter(-3)')
  await dragOut(other, 'control_wait', { x: 1300, y: 500 })
  await same('demonstration', other)
  await picture(window, 'mirror-followed')
  await own.evaluate(async address => {
    const xml = (id: number) => `<block type="looks_hide" id="late${id}" x="0" y="0"/>`
    // Fifty events come before the file is fetched.
    for (let id = 0; id < 50; id++) tavoIde.synCaptureEvent({ eventType: 'updateBlock', data: xml(id) })
    const file = URL.createObjectURL(await (await fetch(address)).blob())
    // Fifty more come right before the load, with no wait between, so that some may still be
    // pending when it starts. No block from `late0` to `late99` may end up in the project.
    for (let id = 50; id < 100; id++) tavoIde.synCaptureEvent({ eventType: 'updateBlock', data: xml(id) })
    await tavoIde.loadProject(file)
  }, file)
  await expect.poll(() => saved(own)).toEqual(project)
  // The scale is multiplied by 100 before rounding, so 0.8 counts as 80 and not as 1.
  await expect.poll(() => viewOf(own)).toEqual(view)
  await picture(window, 'mirror-after')
})

/**
 * The text must match in full, so 可乐 does not find 可乐2. The name stands in double quotes and must
 * contain none.
 */
const tile = (name: string) => `::-p-xpath(//section[@data-place="stage"]//button[span[text()="${name}"]])`

/**
 * The box is measured from the corner of the whole page even for an element in a frame, so the
 * point suits the page's mouse.
 */
async function centreOf(ide: Ide, name: string) {
  const { x, y, width, height } = (await (await ide.waitForSelector(tile(name)))!.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}
