/*
 * Drives the block editor in a browser and checks that what is drawn agrees with what the VM
 * keeps. Mouse and keyboard act as a student would, while strings of code run in the page to read
 * or change the workspace, the palette and the VM. Edits may reach the VM a little later, so many
 * reads are polled, and some checks that nothing happens wait a set time first. Within a test the
 * steps build on one another: blocks, variables and positions made by one step are used by later
 * ones, so their order matters.
 */
import type { Page } from 'puppeteer-core'
import { defaultProjectDocument } from '#ide/gui/assets/default-project'
import type { IdePage } from '#ide/gui/page'
import {
  drag,
  dragOut,
  drawn,
  place,
  placeOf,
  press,
  pressButton,
  run,
  withMotion,
} from '#test/harness/blocks'
import { projectOpen } from '#test/harness/class-ide'
import { noDialog } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/**
 * The first sprite starts without blocks, so that the test builds its scripts from nothing; the
 * second keeps the default ones, which gives switching between them something to show.
 */
const [stage, sprite] = defaultProjectDocument.targets
const project = {
  ...defaultProjectDocument,
  targets: [stage, { ...sprite!, name: '小狗', blocks: {} }, { ...sprite!, name: '小猫' }],
}

/** As they are kept in a work: places are whole numbers, and typed values have no ids of their own. */
const scripts = async (page: Page) =>
  (await run<string>(page, 'return vm.editingTarget.blocks.toXML()'))
    .replaceAll(/ ([xy])="([^"]+)"/g, (_, axis, value) => ` ${axis}="${Math.round(value)}"`)
    .replaceAll(/<shadow id="[^"]+"/g, '<shadow')
/**
 * The scale is multiplied by 100 before rounding, or zoom steps would vanish: 0.72 becomes 72
 * here, where plain rounding would make it 1.
 */
const view = (page: Page) =>
  run(page, 'return [workspace.scrollX, workspace.scrollY, 100 * workspace.scale].map(Math.round)')
/**
 * The name is pasted between single quotes in the page's code, so it must not contain one.
 */
const edit = (page: Page, name: string) =>
  run(page, `vm.setEditingTarget(vm.runtime.getSpriteTargetByName('${name}').id)`)
/**
 * Awaiting this is itself a check, since the wait fails when the text does not turn up in time.
 */
const message = (page: Page, text: string) => page.waitForSelector(`::-p-text(${text})`)

test('scripts are built, run and kept', async ({ service, open }) => {
  // The project is served by the test's own service, and the page gets its full address as the
  // project id.
  const file = service.control.areas.assets.put('dogs.sb3', JSON.stringify(project))
  const page = await open(`static/ide/index.html?projectId=${service.origin}${file}`, {
    screen: [1920, 1080],
    size: [1500, 900],
    before: withMotion,
  })
  await projectOpen(page)
  await edit(page, '小狗')

  // A hat and a block under it; the typed number counts before its field is closed.
  await dragOut(page, 'event_whenflagclicked', { x: 1000, y: 300 })
  // Dropped 48 pixels below the hat and 4 to its right, near enough to snap on. The last step of
  // this test relies on the two being one script.
  await dragOut(page, 'motion_movesteps', { x: 1004, y: 348 })
  const steps = await placeOf(page, `workspace.getBlocksByType('math_number')[0].getSvgRoot()`)
  await page.mouse.click(steps.x + 6, steps.y + 6)
  await page.keyboard.type('120')
  // No Enter and no click elsewhere comes before this, so the field is still open when the VM has
  // to know the number.
  await expect.poll(() => scripts(page)).toContain('>120<')
  await press(page, '运行')
  await expect.poll(() => run(page, 'return vm.editingTarget.x')).toBe(120)
  await press(page, '停止')

  // A click runs one script, which glows meanwhile; a clicked reporter shows its value.
  await dragOut(page, 'control_wait', { x: 1000, y: 600 })
  const wait = await place(page, 'control_wait')
  await page.mouse.click(wait.x, wait.y)
  // The wait block keeps its script running long enough for the glow to be seen.
  await page.waitForSelector('.blockStackGlow')
  const x = await place(page, 'motion_xposition', 'flyout')
  await page.mouse.click(x.x, x.y)
  // The sprite had reached 120, so a 0 here also shows that it is back where it started.
  await page.waitForFunction(() => document.querySelector('.blockValue')?.textContent === '0')
  await picture(page, 'workspace-value')
  // Where it would reach a little over the end of the page, it opens above the block.
  const down = await run<number>(
    page,
    `const [block] = flyout.getBlocksByType('motion_xposition')
    const { offsetHeight } = document.querySelector('.blocklyDropDownDiv')
    const down = innerHeight - 8 - offsetHeight - block.getSvgRoot().getBoundingClientRect().bottom
    palette.setFlyoutScrollPos(block.getRelativeToSurfaceXY().y - 100 - down)
    return down`,
  )
  await drawn(page)
  // The scrolling moved the block down by the same distance, so the click has to follow it. In a
  // page 900 high, with a value box of 50 and the block's bottom at 300, down is 900 - 8 - 50 -
  // 300 = 542. The bottom then lies at 842, which leaves 58 pixels below it.
  await page.mouse.click(x.x, x.y + down)
  await page.waitForSelector('.blockValue')
  // The box is measured once it has come to rest, since a running animation could still change how
  // far it reaches. The empty callback drops the Animation objects, which are of no use as a
  // result.
  await page.$eval('.blocklyDropDownDiv', value =>
    Promise.all(value.getAnimations().map(({ finished }) => finished)).then(() => {}),
  )
  // Zero means that the value box has not made the page taller than its window.
  expect(await page.evaluate(() => document.documentElement.scrollHeight - innerHeight)).toBe(0)

  // Each sprite has its view, also after the work has been saved and opened again.
  await page.mouse.move(1200, 500)
  // Scrolling and zooming take the view away from its defaults, so that finding it again later
  // cannot be a coincidence.
  await page.mouse.wheel({ deltaY: -40, deltaX: -60 })
  await run(page, 'workspace.zoomCenter(1)')
  const [dogView, dogScripts] = [await view(page), await scripts(page)]
  await edit(page, '小猫')
  // The other sprite is zoomed the opposite way. Were both views alike, the comparison after
  // coming back would prove nothing.
  await run(page, 'workspace.zoomCenter(-2)')
  expect(await view(page)).not.toEqual(dogView)
  await edit(page, '小狗')
  expect(await view(page)).toEqual(dogView)
  // Saves to a file in memory and loads it into the same VM. The evaluation waits for the promise,
  // so the comparison below sees the loaded work.
  await page.evaluate(`(async () => {
    const { vm } = store.getState().scratchGui
    const file = await vm.saveProjectSb3()
    await vm.loadProject(await file.arrayBuffer())
  })()`)
  expect([await view(page), await scripts(page)]).toEqual([dogView, dogScripts])

  // A variable of this sprite alone, once.
  for (const times of [1, 2]) {
    // The second turn enters the same name for the same sprite and has to end in a message instead
    // of a second variable. That is why the dialog is expected to be gone only after the first
    // turn.
    await pressButton(page, 'variables', '建立一个变量')
    await page.keyboard.type('分数')
    await page.locator('::-p-text(仅适用于当前角色)').click()
    if (times === 1) await picture(page, 'workspace-prompt')
    await page.keyboard.press('Enter')
    if (times === 1) await noDialog(page)
  }
  await message(page, '已经存在名为“分数”的变量。')
  await press(page, '确定')
  const names = 'return Object.values(vm.editingTarget.variables).map(({ name }) => name)'
  expect(await run(page, names)).toEqual(['分数'])
  // The checkbox beside a reporter carries the id of its palette block, which is how the right one
  // is found.
  const box = await placeOf(
    page,
    `document.querySelector('.blockMonitorBox[data-id="' + flyout.getBlocksByType('data_variable')[0].id + '"]')`,
  )
  await page.mouse.click(box.x + 8, box.y + 8)
  // Exactly one entry, and a visible one: ticking the box must not leave a second monitor behind.
  await expect
    .poll(() => run(page, 'return [...vm.runtime.getMonitorState().values()].map(({ visible }) => visible)'))
    .toEqual([true])

  // A block of one's own: its argument comes out of the signature, and it stays while it is used.
  await pressButton(page, 'myBlocks', '制作新的积木')
  await page.keyboard.type('跳')
  await page.locator('::-p-text(数字或文本)').click()
  // The new argument's field must have the focus before typing goes on, or the text would end up
  // in the block's name. Its default text gives way to what is typed, as the later check for
  // exactly 高度 shows.
  await page.waitForFunction(() => (document.activeElement as HTMLInputElement).value === 'number or text')
  await page.keyboard.type('高度')
  await picture(page, 'workspace-make')
  // The palette is sent to its top first, so that its arrival at the block's category must come
  // from finishing the dialog.
  await run(page, 'palette.setFlyoutScrollPos(0)')
  await page.locator('::-p-text(完成)').click()
  await noDialog(page)
  // An offset of 0 means that the category's start is level with the top of the palette.
  const reached = `return [palette.getSelectedCategoryId(), Math.round(palette.getCategoryScrollOffset())]`
  await expect.poll(() => run(page, reached)).toEqual(['myBlocks', 0])
  // The definition is placed by the program, not by a drop, so it has to find room beside the
  // scripts already there.
  const coversOthers = `const [hat] = workspace.getBlocksByType('procedures_definition')
    const others = workspace.getTopBlocks().filter(block => block !== hat)
    return others.some(block => block.getBoundingRectangle().intersects(hat.getBoundingRectangle()))`
  expect(await run(page, coversOthers)).toBe(false)
  await drag(page, await place(page, 'procedures_definition'), { x: 1000, y: 600 })
  await dragOut(page, 'motion_changeyby', { x: 1004, y: 645 })
  const argument = await placeOf(
    page,
    `workspace.getBlocksByType('argument_reporter_string_number')[0].getSvgRoot()`,
  )
  const input = await placeOf(
    page,
    `workspace.getBlocksByType('motion_changeyby')[0].getInputTargetBlock('DY').getSvgRoot()`,
  )
  // Dropped onto the number input of the block below. The reporter in the signature is the source,
  // and the check further down reads the argument's name out of that input.
  await drag(page, { x: argument.x + 6, y: argument.y + 8 }, { x: input.x + 8, y: input.y + 8 })
  await dragOut(page, 'procedures_call', { x: 1250, y: 300 })
  await picture(page, 'workspace-defined')
  const body = `const [hat] = workspace.getBlocksByType('procedures_definition')
    return hat.getNextBlock().getInputTargetBlock('DY').getFieldValue('VALUE')`
  expect(await run(page, body)).toBe('高度')
  const call = await placeOf(
    page,
    `workspace.getBlocksByType('procedures_call')[0].getInput('').fieldRow[0].getSvgRoot()`,
  )
  await page.mouse.click(call.x, call.y)

  // Asks for the place anew at each call, so that a hat which has moved is noticed.
  const hat = () => place(page, 'procedures_definition')
  // The count catches both ways of going wrong: 0 if the definition was deleted in spite of the
  // message, 2 if a copy was made.
  const refused = async () => {
    await message(page, '删除自定义积木前, 请先删除该积木的使用')
    await press(page, '确定')
    await noDialog(page)
    expect(await run(page, 'return workspace.getBlocksByType("procedures_definition").length')).toBe(1)
  }
  // Deleting is tried from the menu, with the key and by dragging to the palette. This place,
  // taken beforehand, is where the hat must still be after all three.
  const { x: hatX, y: hatY } = await hat()
  await page.mouse.click(hatX, hatY, { button: 'right' })
  await picture(page, 'workspace-menu')
  await page.locator('::-p-text(删除积木)').click()
  await refused()
  await page.mouse.click(hatX, hatY)
  // Nor is there a second one by copying.
  await page.keyboard.down('Control')
  for (const key of ['c', 'v'] as const) await page.keyboard.press(key)
  await page.keyboard.up('Control')
  await page.keyboard.press('Delete')
  await refused()
  // The drop point lies over the palette, where blocks are thrown away. A refusal has to put the
  // hat back, not leave it there.
  await drag(page, { x: hatX, y: hatY }, { x: 650, y: 600 })
  await refused()
  expect(await hat()).toEqual({ x: hatX, y: hatY })

  // Scripts can be taken to a sprite, and stay where they were.
  await run(
    page,
    'window.arrived = []; vm.on("BLOCK_DRAG_END", blocks => arrived.push(blocks.map(({ opcode }) => opcode)))',
  )
  const before = await scripts(page)
  const flag = await place(page, 'event_whenflagclicked')
  await drag(page, flag, { x: 400, y: 550 })
  // One inner list stands for one event. It names the whole script with its number shadow, so the
  // blocks under the hat travel along.
  await expect
    .poll(() => run(page, 'return arrived'))
    .toEqual([['event_whenflagclicked', 'motion_movesteps', 'math_number']])
  expect(await scripts(page)).toBe(before)
  expect(await place(page, 'event_whenflagclicked')).toEqual(flag)
})

// Some steps below provoke failures on purpose, such as broken XML and a status of 500, so the
// page is opened with errors expected.
test('locks, mishaps and cloud variables', async ({ service, open }) => {
  const page = await open('static/ide/index.html', {
    screen: [1920, 1080],
    before: withMotion,
    errorsExpected: true,
  })
  await projectOpen(page)

  // Only a click beside the blocks, while one is selected, stops what runs.
  const isRunning = () => run(page, 'return vm.runtime.threads.length > 0')
  const loop = await place(page, 'control_forever')
  await page.mouse.click(loop.x, loop.y)
  await expect.poll(isRunning).toBe(true)
  // A click into a text field, a drag and a deletion come first, and none of them may stop the
  // script.
  await page.locator('input[type=text]').click()
  await drag(page, loop, { x: loop.x + 20, y: loop.y })
  await run(page, "workspace.getBlocksByType('control_wait')[0].checkAndDelete()")
  // That nothing stops cannot be polled for, because the first look would already pass. The pause
  // gives a wrong stop time to happen.
  await page.evaluate(() => new Promise(done => setTimeout(done, 100)))
  expect(await isRunning()).toBe(true)
  await page.mouse.click(1200, 300)
  await expect.poll(isRunning).toBe(false)

  // Scripts that cannot be shown leave a message, and the next ones come as usual.
  await run(page, "vm.emit('workspaceUpdate', { xml: '<xml><block' })")
  await message(page, '这个角色的积木无法显示')
  await press(page, '确定')
  // A shadow with no parent is unusual content for a workspace. The edit to 8 that follows must
  // still reach the VM, which shows that drawing and listening both go on after it.
  await run(
    page,
    `const alone = { id: 'alone', opcode: 'math_number', inputs: {}, fields: {}, next: null, parent: null }
    vm.editingTarget.blocks.createBlock({ ...alone, topLevel: true, shadow: true })
    vm.refreshWorkspace()`,
  )
  await run(
    page,
    "workspace.getBlocksByType('control_wait')[0].getInputTargetBlock('DURATION').setFieldValue('8', 'NUM')",
  )
  await expect.poll(() => scripts(page)).toContain('>8<')

  // Comments keep their ids, texts and places.
  const comments = () => run<object[]>(page, 'return Object.values(vm.editingTarget.comments)')
  const wait = "const [wait] = workspace.getBlocksByType('control_wait')"
  await run(page, `${wait}; wait.setCommentText('休息'); wait.getIcon('comment').setBubbleVisible(true)`)
  await expect.poll(comments).toMatchObject([{ text: '休息', minimized: false }])
  // The ids are kept for the steps below, where new text, undo and redrawing must leave the
  // comment the same one.
  const [{ id, blockId, x }] = (await comments()) as [{ id: string; blockId: string; x: number }]
  // The library puts an open one in its place a moment later. A script that is told by then has it already.
  const toldX = await run<string>(
    page,
    `vm.refreshWorkspace(); ${wait}
    return Blockly.Xml.BlockStackToDom(workspace, wait.getRootBlock().id).querySelector('comment').getAttribute('x')`,
  )
  expect(Math.abs(Number(toldX) - x)).toBeLessThan(1)
  // That is no edit, after which they would have to be drawn again, and again.
  const times = await run<number>(
    page,
    `let times = 0
    const end = vm.on('workspaceUpdate', () => times++)
    for (const moment of [0, 5, 10, 15, 20, 25]) setTimeout(() => vm.refreshWorkspace(), moment)
    return new Promise(done => setTimeout(() => done(times), 1000)).finally(end)`,
  )
  expect(times).toBe(6)
  await run(page, `${wait}; wait.setCommentText('休息一下')`)
  await expect.poll(comments).toMatchObject([{ id, blockId, text: '休息一下' }])
  // Deleting the block takes its comment out of the VM, and undoing must bring back both under
  // their old ids.
  await run(page, `${wait}; wait.checkAndDelete()`)
  await expect.poll(comments).toEqual([])
  await run(page, 'workspace.undo(false)')
  await expect.poll(comments).toMatchObject([{ id, blockId, text: '休息一下', minimized: false }])
  // Undo takes back the last edit, however soon it comes, and whichever of them has the keyboard.
  for (const focused of ['workspace', 'flyout']) {
    // The edit and the key press share one script, so there is no pause in which the edit could be
    // recorded first. Ctrl+Z must lead back to 休息一下; an older text or no comment would mean that
    // too much was undone.
    await run(
      page,
      `${wait}; wait.setCommentText('醒醒')
      Blockly.getFocusManager().focusTree(${focused})
      const keys = { key: 'z', keyCode: 90, ctrlKey: true, bubbles: true }
      workspace.getInjectionDiv().dispatchEvent(new KeyboardEvent('keydown', keys))`,
    )
    await run(page, 'return new Promise(done => setTimeout(done, 200))')
    expect(await comments(), focused).toMatchObject([{ id, blockId, text: '休息一下' }])
  }

  // The palette shows where the sprite is.
  await run(page, 'vm.postSpriteInfo({ x: 12.5, y: -7.5 })')
  const shown = "return ['movex', 'sety'].map(id => flyout.getBlockById(id).getFieldValue('NUM'))"
  // Halves are rounded upwards, as Math.round does: 12.5 becomes 13, and -7.5 becomes -7, not -8.
  await expect.poll(() => run(page, shown)).toEqual(['13', '-7'])

  // Blocks of an extension are grey until it is there.
  await run(
    page,
    `vm.editingTarget.blocks.createBlock({ id: 'laser', opcode: 'laser_fire', inputs: {}, fields: {}, next: null, parent: null, topLevel: true, shadow: false, x: 400, y: 300 }, vm.runtime)
    vm.refreshWorkspace()`,
  )
  // Nothing has described this block yet, so its opcode serves as the label.
  await message(page, 'laser_fire')
  const json = { type: 'laser_fire', message0: '发射激光', previousStatement: null, nextStatement: null }
  // The second entry has no json, and the list must be accepted with it. The block already in the
  // workspace then takes its proper label.
  await run(page, `vm.emit('EXTENSION_ADDED', [{ json: ${JSON.stringify(json)} }, {}])`)
  await message(page, '发射激光')

  // Any number of requests in one turn draw the palette once.
  const drawings = await page.evaluate(`(async () => {
    const workspace = Blockly.getMainWorkspace()
    const { vm } = store.getState().scratchGui
    let drawings = 0
    const { updateToolbox } = workspace
    workspace.updateToolbox = xml => { drawings++; updateToolbox.call(workspace, xml) }
    for (const target of [...vm.runtime.targets, ...vm.runtime.targets]) vm.setEditingTarget(target.id)
    const turn = () => new Promise(done => setTimeout(done, 50))
    while (!drawings) await turn()
    await turn()
    return drawings
  })()`)
  expect(drawings).toBe(1)

  // A locked sprite's scripts stay as they are, and can be hidden.
  await run(page, 'vm.lockSprite(vm.editingTarget.id, true)')
  const before = await scripts(page)
  const hat = await place(page, 'event_whenflagclicked')
  // The drag and the Delete key are tried on the same hat. Comparing the VM's XML covers both, as
  // a move would change x and y.
  await drag(page, hat, { x: hat.x + 100, y: hat.y + 50 })
  await page.mouse.click(hat.x, hat.y)
  await page.keyboard.press('Delete')
  expect(await scripts(page)).toBe(before)
  await run(page, 'vm.setHideLockBlocks(true)')
  const isShown = "return workspace.getTopBlocks()[0].getSvgRoot().style.display !== 'none'"
  expect(await run(page, isShown)).toBe(false)
  await run(page, 'vm.setHideLockBlocks(false)')
  expect(await run(page, isShown)).toBe(true)

  // A cloud variable needs a student and a work that the service knows.
  const askCloud = () =>
    run(page, "Blockly.prompt('新云变量名：', '', () => {}, '新建云变量', 'cloud_variable')")
  await askCloud()
  await message(page, '未登陆！ 创建云变量请先登陆')
  await press(page, '确定')
  // The session belongs to an account the service knows. The page takes a moment to load the
  // student after getting the token, hence the wait for the user id.
  const token = service.control.sessions.start(service.control.areas.account.first.id)
  await page.evaluate(token => (globalThis as unknown as IdePage).tavoIde!.setToken(token), token)
  await page.waitForFunction(() => (globalThis as unknown as IdePage).userInfo.user_id)
  // One request for a project id fails, and the next goes through. So the first attempt ends in a
  // message and the second reaches the dialog.
  service.control.disturb(/gen_id/, { status: 500, times: 1 })
  await askCloud()
  await message(page, '项目Id生成异常，请重试或者保存项目先')
  await press(page, '确定')
  await askCloud()
  await message(page, '当前用户私有')
  // The page had to obtain an id before it could offer the dialog, and it keeps it even though the
  // dialog is then cancelled.
  expect(await run(page, 'return Number(projectInfo.projectId) > 0')).toBe(true)
  await press(page, '取消')
  // Who stands where is told of values that each student has.
  const offered = () => run(page, `return flyout.getBlocksByType('data_hide_ranking_list').length`)
  await run(page, "workspace.getVariableMap().createVariable('大家', 'cloud_variable')")
  const change = `return flyout.getBlocksByType('data_changevariableby_cloud').length`
  // This block's arrival proves that the palette has been drawn with the new variable. Without
  // waiting for it, the 0 below could come from the old palette.
  await expect.poll(() => run(page, change)).toBe(1)
  expect(await offered()).toBe(0)
  const ranked = `const variables = workspace.getVariableMap()
    variables.createVariable('自己', 'cloud_variable').isLocal = true
    const block = workspace.newBlock('data_show_ranking_list')
    const names = block.getField('CLOUD_VARIABLE').getOptions(false).map(([name]) => name)
    block.dispose()
    return names`
  // 大家 is missing because it is not local to a student; the two entries after 自己 are the menu's
  // own actions. The block was made just to read its menu and is disposed of at once.
  expect(await run(page, ranked)).toEqual(['自己', '修改变量名', '删除变量“自己”'])
  // The players' values would never come back.
  await run(
    page,
    `flyout.getBlocksByType('data_changevariableby_cloud')[0].getField('CLOUD_VARIABLE').deleteVariable()`,
  )
  await message(page, '所有玩家的数据都会永远消失')
  await press(page, '取消')
  // Both variables are still there, since the question was answered with cancel.
  expect(
    await run(page, `return workspace.getVariableMap().getVariablesOfType('cloud_variable').length`),
  ).toBe(2)
  await expect.poll(offered).toBe(1)

  // Another language makes the area anew, round the same VM.
  const listeners = () => run(page, "return vm.listenerCount('workspaceUpdate')")
  // Counted before the change and compared after it. An old area that went on listening would
  // raise the number and handle updates a second time.
  const heard = await listeners()
  await run(page, "store.dispatch({ type: 'scratch-gui/locales/SELECT_LOCALE', payload: { locale: 'en' } })")
  // The English label shows that the new area is drawn, so the edit that follows is made there and
  // not in the old one.
  await message(page, 'forever')
  await run(page, `${wait}; wait.getInputTargetBlock('DURATION').setFieldValue('9', 'NUM')`)
  await expect.poll(() => scripts(page)).toContain('>9<')
  expect(await listeners()).toBe(heard)
})

test('an author locks a script, and the buttons copy and delete blocks', async ({ open }) => {
  const page = await open('static/ide/index.html?debug=true', { screen: [1920, 1080], before: withMotion })
  await projectOpen(page)
  const hat = await place(page, 'event_whenflagclicked')
  // The menu is opened afresh for each choice, because its entry changes between locking and
  // unlocking.
  const choose = async (text: string) => {
    await page.mouse.click(hat.x, hat.y, { button: 'right' })
    await page.locator(`::-p-text(${text})`).click()
  }
  await choose('锁定脚本')
  await expect.poll(() => scripts(page)).toContain('isLock="true"')
  await choose('解锁脚本')
  await expect.poll(() => scripts(page)).not.toContain('isLock')

  // Counts in the VM and not on the screen, so a copy that was drawn but not kept would not pass.
  const count = () =>
    run(
      page,
      "return Object.values(vm.editingTarget.blocks._blocks).filter(({ opcode }) => opcode === 'control_wait').length",
    )
  const wait = await placeOf(page, `workspace.getBlocksByType('control_wait')[0].getSvgRoot()`)
  await press(page, '复制积木')
  await page.mouse.click(wait.x + 2, wait.y + 20)
  await expect.poll(count).toBe(4)
  await press(page, '删除积木')
  await page.mouse.click(wait.x + 2, wait.y + 20)
  await expect.poll(count).toBe(3)
  // A click beside the blocks leaves the copy and delete modes. With no thread running either, the
  // clicks made in those modes did not start scripts as ordinary clicks do.
  await page.mouse.click(1250, 300)
  expect(await page.$$('.blockActions [aria-pressed=true]')).toEqual([])
  expect(await run(page, 'return vm.runtime.threads.length')).toBe(0)
})

test('scripts out of sight are drawn a moment later, and nobody finds them missing', async ({
  service,
  open,
}) => {
  // Gives pairs of id and block for Object.fromEntries. At 300 apart the last of the 60 would
  // stand at 17,700, far below what a window shows.
  const script = (_: unknown, index: number) => [
    `hat${index}`,
    {
      ...{ opcode: 'event_whenflagclicked', inputs: {}, fields: {}, next: null, parent: null },
      ...{ topLevel: true, shadow: false, x: 0, y: 300 * index },
    },
  ]
  const blocks = Object.fromEntries(Array.from({ length: 60 }, script))
  // The last block is moved to y = 17,460, just 60 below hat58, where it could be taken for a
  // neighbour to join or push away.
  const near = { x: 10, y: 300 * 58 + 60 }
  Object.assign(blocks.hat59!, { opcode: 'looks_hide', ...near })
  const targets = [stage, { ...sprite!, name: '小狗', blocks }, { ...sprite!, name: '小猫', blocks: {} }]
  const file = service.control.areas.assets.put('far.sb3', JSON.stringify({ ...project, targets }))
  const page = await open(`static/ide/index.html?projectId=${service.origin}${file}`, {
    // Installed before the page's own code runs. While isBusy exists, idle work is dropped, so
    // scripts out of sight stay undrawn until something asks for them.
    before: page =>
      page.evaluateOnNewDocument(() => {
        const { requestIdleCallback } = globalThis
        globalThis.requestIdleCallback = (work, options) =>
          'isBusy' in globalThis ? 0 : requestIdleCallback(work, options)
      }),
  })
  await projectOpen(page)
  // Counts top-level scripts that are really in the page. It reads the DOM directly, because
  // asking the workspace for its blocks would draw them.
  const drawn = "workspace.getCanvas().querySelectorAll(':scope > .blocklyDraggable').length"
  const edits = (name: string) => `vm.setEditingTarget(vm.runtime.getSpriteTargetByName('${name}').id)`

  await run(page, 'globalThis.isBusy = true')
  // Each row has an expression that looks for blocks, what it must find, and how many scripts it
  // draws on the way. 60 stands for the whole document, and 0 is right for a type that the
  // document does not contain.
  const finds: [readers: string, found: unknown, drawn: number][] = [
    ["workspace.getBlockById('hat59').type", 'looks_hide', 1],
    ["vm.emit('SCRIPT_GLOW_ON', { id: 'hat58' }), document.querySelectorAll('.blockStackGlow').length", 1, 1],
    ["workspace.getBlocksByType('control_wait').length", 0, 0],
    ['workspace.getAllBlocks().length', 60, 60],
    ["Blockly.Xml.workspaceToDom(workspace).querySelectorAll('block').length", 60, 60],
    ["document.querySelector('.blocklySvg').dispatchEvent(new Event('wheel'))", true, 60],
  ]
  for (const [reader, found, added] of finds) {
    // Leaving for the empty sprite and coming back starts the drawing over. The array is evaluated
    // from left to right, so the two counts are taken just before and just after the reader.
    const [first, answer, then] = await run<[number, unknown, number]>(
      page,
      `${edits('小猫')}; ${edits('小狗')}; return [${drawn}, (${reader}), ${drawn}]`,
    )
    expect(first).toBeLessThan(10)
    // If 3 scripts were drawn at first, asking for hat59 must leave 4, while a reader of the whole
    // document must leave 60 whatever the start was.
    expect([answer, then]).toEqual([found, added === 60 ? 60 : first + added])
    await run(page, "vm.emit('SCRIPT_GLOW_OFF', { id: 'hat58' })")
  }

  // However close to another one, they stand where the program has them.
  await run(page, `${edits('小猫')}; ${edits('小狗')}; workspace.getBlockById('hat58')`)
  // Blockly moves blocks apart with a delay when their connections are close, so the place is read
  // after such a move would have happened.
  await run(page, 'return new Promise(done => setTimeout(done, 50))')
  expect(await run(page, "return workspace.getBlockById('hat59').getRelativeToSurfaceXY()")).toEqual(near)

  // They also come by themselves, and the view stays as it was.
  await run(
    page,
    `${edits('小猫')}; ${edits('小狗')}; workspace.getAllBlocks(); workspace.scroll(100, -9000)`,
  )
  const before = await view(page)
  // The flag has to be deleted and not set to false, since the replaced function asks whether it
  // exists. It goes before the sprite is shown again, so that this drawing can use idle time.
  await run(page, `${edits('小猫')}; delete globalThis.isBusy; ${edits('小狗')}`)
  await expect.poll(() => run(page, `return ${drawn}`)).toBe(60)
  expect(await view(page)).toEqual(before)

  // A damaged one takes the others along: edits of half a document would reach other blocks.
  const damaged =
    '<xml><variables></variables><block type="control_wait" x="0" y="9000"/><block x="0" y="0"/></xml>'
  // The first block is sound but far out of sight, and the second has no type. The count of 0
  // shows that the sound one is not kept either, nor drawn later.
  await run(page, `vm.emit('workspaceUpdate', { xml: '${damaged}' })`)
  await message(page, '这个角色的积木无法显示，请重新打开作品试试。')
  expect(await run(page, 'return workspace.getAllBlocks().length')).toBe(0)
})
