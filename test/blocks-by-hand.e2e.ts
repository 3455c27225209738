/*
 * Works the block editor as a hand does, with real presses, drags and keys, and compares two views
 * of the result: the workspace that is seen, and the program that the virtual machine holds. Code
 * given to `run` as a string is evaluated in the page, where it finds `vm`, `workspace` and
 * `flyout`. Effects reach the other side with a delay, so most are polled, and `drawn` stands
 * before places are measured or where something must not have changed. Each test opens the editor
 * anew, and its steps go on from each other.
 */
import type { Page } from 'puppeteer-core'
import { defaultProjectDocument } from '#ide/gui/assets/default-project'
import {
  control,
  drag,
  dragOut,
  drawn,
  type Point,
  place,
  placeOf,
  press,
  pressButton,
  run,
  withMotion,
} from '#test/harness/blocks'
import { projectOpen } from '#test/harness/class-ide'
import { comeBackReleased, noDialog, sees } from '#test/harness/sign-in'
import { expect, type OpenOptions, picture, test } from '#test/harness/test'

/**
 * The first target of the default project is its stage and the second its sprite. The test of
 * locked scripts builds its own targets from them.
 */
const [stage, sprite] = defaultProjectDocument.targets

/**
 * Serves the menus of fields as well as those of the right mouse button, as both consist of the
 * same items.
 */
const choose = (page: Page, text: string) => page.locator(`.blocklyMenuItem ::-p-text(${text})`).click()

/** Makes "出发" by the menu that this code finds. */
async function makeMessage(page: Page, menu: string): Promise<void> {
  // `menu` is an expression that gives an element in the page. The small offset puts the click
  // inside it rather than on its corner.
  const { x, y } = await placeOf(page, menu)
  await page.mouse.click(x + 10, y + 8)
  await choose(page, '新消息')
  await page.waitForSelector('[role=dialog] input')
  await page.keyboard.type('出发')
  await page.keyboard.press('Enter')
  await noDialog(page)
}

/** The blocks of a kind in the edited sprite's program, with what stands in their fields. */
const blocksOf = (page: Page, opcode: string) =>
  run<unknown[]>(
    page,
    `return Object.values(vm.editingTarget.blocks._blocks).filter(({ opcode }) => opcode === '${opcode}')
      .map(({ fields }) => Object.values(fields).map(({ value }) => value).join())`,
  )

/** On a wide screen, with the default project. */
async function openIde(open: (path: string, options: OpenOptions) => Promise<Page>): Promise<Page> {
  const page = await open('static/ide/index.html', {
    screen: [1366, 768],
    size: [1366, 700],
    before: withMotion,
  })
  await projectOpen(page)
  return page
}

test('what is pressed, made and typed among the blocks counts at once', async ({ open }) => {
  const page = await openIde(open)

  // Ctrl+A beside the fields marks nothing.
  await page.keyboard.down('Control')
  await page.keyboard.press('a')
  await page.keyboard.up('Control')
  expect(await page.evaluate(() => String(getSelection()))).toBe('')

  // What is taken out of the palette leaves no traces there, and taking it back does not move the view.
  await run(page, 'for (const script of workspace.getTopBlocks()) script.dispose()')
  await dragOut(page, 'event_whenflagclicked', { x: 820, y: 170 })
  await dragOut(page, 'control_if_else', { x: 822, y: 220 })
  await expect.poll(() => blocksOf(page, 'control_if_else')).toHaveLength(1)
  // A block still marked as selected in the palette would be such a trace.
  expect(await page.$$('.blocklyToolboxFlyout .blocklySelected')).toEqual([])
  await page.keyboard.down('Control')
  await page.keyboard.press('z')
  await page.keyboard.up('Control')
  await expect.poll(() => blocksOf(page, 'control_if_else')).toEqual([])
  await drawn(page)
  // The view began at 0, 0, so neither the drag nor taking it back may have scrolled it.
  expect(await run(page, 'return [workspace.scrollX, workspace.scrollY].map(Math.round)')).toEqual([0, 0])

  // Whatever is pressed beside the scripts ends a tool, and does its own work.
  await press(page, '复制积木')
  // With the copy tool on, a drag out of the palette still gives a single block.
  await dragOut(page, 'sound_playuntildone', { x: 1150, y: 200 })
  await expect.poll(() => blocksOf(page, 'sound_playuntildone')).toHaveLength(1)
  await press(page, '删除积木')
  // With the delete tool on, pressing a category has to open that category, and afterwards no tool
  // button may be left pressed.
  await page.click('.blocklyToolboxCategoryContainer#myBlocks')
  await expect.poll(() => run(page, 'return palette.getSelectedCategoryId()')).toBe('myBlocks')
  expect(await page.$$('.blockActions [aria-pressed=true]')).toEqual([])
  // All of them are in sight.
  const isCut = () => {
    const { clientHeight, scrollHeight } = document.querySelector('.blocklyToolbox')!
    return scrollHeight > clientHeight
  }
  expect(await page.evaluate(isCut)).toBe(false)

  // A message made in the palette is the one that leaves it.
  const menu = `flyout.getBlocksByType('event_broadcast')[0].getInputTargetBlock('BROADCAST_INPUT').getSvgRoot()`
  await place(page, 'event_broadcast', 'flyout')
  await makeMessage(page, menu)
  // `menu` is code and not an element, so each look finds the block that stands in the palette
  // now, even after the palette has been drawn anew.
  await expect.poll(() => run(page, `return ${menu}.textContent`)).toContain('出发')
  await drawn(page)
  await dragOut(page, 'event_broadcast', { x: 1150, y: 300 })
  // The block has to take its choice along: the menu in the program names the new message, not the
  // one that the palette showed at first.
  await expect.poll(() => blocksOf(page, 'event_broadcast_menu')).toEqual(['出发'])

  // The first sound of a sprite is there to be played.
  const sound = `return flyout.getBlocksByType('sound_sounds_menu')[0].getField('SOUND_MENU').getText()`
  // Without any sound the menu has nothing to show. This makes sure that the name seen later comes
  // from the sound added below.
  await run(page, 'while (vm.editingTarget.getSounds().length) vm.deleteSound(0)')
  await expect.poll(() => run(page, sound)).toBe('')
  // Adding to the target directly tells the editor nothing, so the update is sent by hand.
  await run(page, "vm.editingTarget.addSound({ name: '汪汪' }); vm.emitTargetsUpdate()")
  await expect.poll(() => run(page, sound)).toBe('汪汪')

  // However long a text is, its field ends with the blocks area, and the page stays where it is.
  await dragOut(page, 'looks_say', { x: 900, y: 400 })
  const text = await placeOf(
    page,
    `workspace.getBlocksByType('looks_say')[0].getInputTargetBlock('MESSAGE').getSvgRoot()`,
  )
  await page.mouse.click(text.x + 8, text.y + 8)
  // Three characters forty times make 120, more than fits between the block and the edge of the
  // area.
  await page.keyboard.type('你好！'.repeat(40))
  const ends = () => {
    const right = (element: string) => document.querySelector(element)!.getBoundingClientRect().right
    const { scrollLeft, scrollWidth, clientWidth } = document.documentElement
    // The field may pass the edge by one pixel, for rounding. The two zeros say that the page has
    // neither scrolled nor become wider than its window.
    return [right('.blocklyWidgetDiv') <= right('.injectionDiv') + 1, scrollLeft, scrollWidth - clientWidth]
  }
  await expect.poll(() => page.evaluate(ends)).toEqual([true, 0, 0])
  // What is typed last is in sight.
  const isInSight = () => {
    const { scrollLeft, clientWidth, scrollWidth } = document.querySelector('.blocklyHtmlInput')!
    // The text must really be wider than its field, or being in sight would mean nothing. The view
    // then has to reach within 20 pixels of its end.
    return scrollWidth > clientWidth && scrollLeft + clientWidth > scrollWidth - 20
  }
  expect(await page.evaluate(isInSight)).toBe(true)
  await picture(page, 'blocks-long-text')
  await page.keyboard.press('Enter')

  // An index that is a word reads as in its menu while that is open, and a number takes its place.
  await run(
    page,
    `const index = workspace.newBlock('data_listindexall_cloud')
    index.initSvg()
    index.setFieldValue('last', 'INDEX')
    index.moveBy(500, 60)`,
  )
  const index = await placeOf(page, `workspace.getBlocksByType('data_listindexall_cloud')[0].getSvgRoot()`)
  await page.mouse.click(index.x + 12, index.y + 8)
  const typed = () => page.$eval('.blocklyHtmlInput', input => (input as HTMLInputElement).value)
  await expect.poll(typed).toBe('末尾')
  // End puts the caret behind the word and drops any selection. Typing would then give "末尾12" if
  // the word were kept, but a number has to replace it.
  await page.keyboard.press('End')
  await page.keyboard.type('12')
  expect(await typed()).toBe('12')
  await page.keyboard.press('Enter')

  // A colour comes from the stage, also when the blocks fill the page.
  await press(page, '全屏')
  await dragOut(page, 'sensing_touchingcolor', { x: 900, y: 500 })
  const colour = await placeOf(page, `workspace.getBlocksByType('colour_picker')[0].getSvgRoot()`)
  await page.mouse.click(colour.x + 8, colour.y + 8)
  await page.locator('.blockColourPick').click()
  const stage = await page.waitForSelector('[data-place=stage] canvas')
  const box = (await stage!.boundingBox())!
  await page.mouse.move(box.x + 30, box.y + 5)
  // Read just before the click, both to see that the colour changes and to see that undo brings
  // this very one back.
  const before = await blocksOf(page, 'colour_picker')
  // The pointer is already over the stage when it is pressed, and this press takes the colour
  // under it into the block.
  await page.mouse.click(box.x + 40, box.y + 5)
  await expect.poll(() => blocksOf(page, 'colour_picker')).not.toEqual(before)
  await control(page, 'z')
  await expect.poll(() => blocksOf(page, 'colour_picker')).toEqual(before)
})

test('scripts are deleted, copied, tidied and scrolled as the hand means it', async ({ open }) => {
  const page = await openIde(open)
  const hats = () => blocksOf(page, 'event_whenflagclicked')
  // The default project has two scripts under a flag. The counts below start from these two.
  await expect.poll(hats).toHaveLength(2)

  // A copy is pulled to its place; only a press makes another one.
  const hat = await place(page, 'event_whenflagclicked')
  await press(page, '复制积木')
  await page.mouse.click(hat.x, hat.y)
  await expect.poll(hats).toHaveLength(3)
  const copy = await place(page, 'event_whenflagclicked')
  // The script is pulled 200 to the right and has to end more than 150 further on. There are still
  // three, so pulling made no copy.
  await drag(page, copy, { x: copy.x + 200, y: copy.y + 40 })
  await expect.poll(async () => (await place(page, 'event_whenflagclicked')).x).toBeGreaterThan(copy.x + 150)
  expect(await hats()).toHaveLength(3)

  // A script that was let go over a dialog of the system no longer follows the pointer.
  const held = await place(page, 'event_whenflagclicked')
  await page.mouse.move(held.x, held.y)
  await page.mouse.down()
  // A few small moves make the press a drag, which has to be under way before its end can be
  // tested.
  await page.mouse.move(held.x + 20, held.y + 10, { steps: 4 })
  const isDragging = () => run(page, 'return workspace.isDragging()')
  await expect.poll(isDragging).toBe(true)
  await comeBackReleased(page, held.x + 30, held.y + 10)
  await expect.poll(isDragging).toBe(false)
  // Comes after the drag has already ended. It only lets go of the button that the test itself
  // still holds down, so that later presses work.
  await page.mouse.up()

  // Who presses Delete twice means one script, not its neighbour, too.
  await page.keyboard.press('Delete')
  await expect.poll(hats).toHaveLength(2)
  // The first deletion has to be finished here. If a neighbour had become selected by it, the
  // second Delete would now take that one.
  await drawn(page)
  await page.keyboard.press('Delete')
  // Gives a wrong second deletion the time to show before the scripts are counted.
  await drawn(page)
  expect(await hats()).toHaveLength(2)

  // The wheel scrolls as everywhere else, and scripts that are put in order are there to be seen.
  const scale = await run(page, 'return workspace.scale')
  await page.mouse.move(1200, 300)
  await page.mouse.wheel({ deltaX: 400, deltaY: 200 })
  await expect.poll(() => run(page, 'return workspace.scrollX')).toBeLessThan(-40)
  // The view has moved and the scale has not: the wheel scrolls and does not zoom.
  expect(await run(page, 'return workspace.scale')).toBe(scale)
  await page.mouse.click(1200, 300, { button: 'right' })
  await choose(page, '整理积木')
  // The view is asked for in the units of the workspace, the same as those of the scripts, so the
  // two can be compared at any scale. The scripts come sorted by place, so the first is the one at
  // the top.
  const beginsInSight = `const { left, top } = workspace.getMetricsManager().getViewMetrics(true)
    const first = workspace.getTopBlocks(true)[0].getBoundingRectangle()
    return first.left >= left && first.top >= top`
  await expect.poll(() => run(page, beginsInSight)).toBe(true)

  // They are still there when the stage has filled the page meanwhile, behind another tab.
  const view = () => run(page, 'return [workspace.scrollX, workspace.scrollY].map(Math.round)')
  const before = await view()
  const tab = (name: string) => page.locator(`[role=tab] ::-p-text(${name})`).click()
  // With the costumes in front, the blocks area is hidden while the stage grows and shrinks. A
  // size taken in that time must not shift the scripts.
  await tab('造型')
  await press(page, '进入全屏')
  await press(page, '退出全屏')
  await drawn(page)
  await tab('代码')
  await drawn(page)
  expect(await view()).toEqual(before)

  // What was thrown away comes back, also after a look at the costumes.
  const { x, y } = await place(page, 'event_whenflagclicked')
  await page.mouse.click(x, y)
  await page.keyboard.press('Delete')
  await expect.poll(hats).toHaveLength(1)
  await tab('造型')
  await drawn(page)
  await tab('代码')
  await drawn(page)
  // The list of steps has to outlive the change of tabs, or there would be nothing left to take
  // back.
  await control(page, 'z')
  await expect.poll(hats).toHaveLength(2)
  // So does a number that was being typed over.
  const number = "workspace.getBlocksByType('math_number')[0]"
  const value = () => run(page, `return ${number}.getFieldValue('NUM')`)
  const old = await value()
  const field = await placeOf(page, `${number}.getSvgRoot()`)
  await page.mouse.click(field.x, field.y)
  // No Enter follows. Leaving the tab alone has to put 77 into the block, as a single step that
  // one undo takes back.
  await page.keyboard.type('77')
  await tab('造型')
  await drawn(page)
  await tab('代码')
  await drawn(page)
  expect(await value()).toBe('77')
  await control(page, 'z')
  await expect.poll(value).toBe(old)
  // A costume that got another name there has it in the scripts, too.
  await tab('造型')
  await drawn(page)
  // The name changes while the blocks are out of sight, so their menus have to catch up when the
  // tab is opened again.
  await run(page, "vm.renameCostume(0, '起跳')")
  await tab('代码')
  const names = `return workspace.getBlocksByType('looks_costume').map(menu => menu.getSvgRoot().textContent).join()`
  await expect.poll(() => run(page, names)).toContain('起跳')
})

test('a locked script keeps its blocks and its lock, whatever is pressed', async ({ service, open }) => {
  // Describes a custom block as the program keeps it, with the lists as JSON texts. The ids also
  // serve as names, and each input has an empty default: for `['高']` the defaults are `[""]`.
  const signature = (proccode: string, ids: string[]) => ({
    ...{ tagName: 'mutation', children: [], proccode, warp: 'false' },
    argumentids: JSON.stringify(ids),
    argumentnames: JSON.stringify(ids),
    argumentdefaults: JSON.stringify(ids.map(() => '')),
  })
  // Fills in what a block needs in a saved project, and `more` comes last so that it can replace
  // any of it.
  const block = (opcode: string, more: object = {}) => ({
    ...{ opcode, inputs: {}, fields: {}, next: null, parent: null, topLevel: false, shadow: false, ...more },
  })
  const score = { VARIABLE: ['分数', 'score'] }
  // Two scripts: the definition of "跳 %s", and a call of it followed by a block that sets 分数. The
  // lock is noted on the call alone, the head of its script, yet it has to hold for everything
  // below and inside. In the input 高 the variable covers an empty text.
  const blocks = {
    hat: block('procedures_definition', {
      topLevel: true,
      x: 0,
      y: 0,
      inputs: { custom_block: [1, 'jump'] },
    }),
    jump: block('procedures_prototype', {
      ...{ parent: 'hat', shadow: true, mutation: signature('跳 %s', ['高']), inputs: { 高: [1, 'name'] } },
    }),
    name: block('argument_reporter_string_number', {
      ...{ parent: 'jump', shadow: true, fields: { VALUE: ['高', null] } },
    }),
    call: block('procedures_call', {
      ...{ topLevel: true, x: 60, y: 240, isLock: true, mutation: signature('跳 %s', ['高']) },
      ...{ inputs: { 高: [3, 'value', [10, '']] }, next: 'set' },
    }),
    value: block('data_variable', { parent: 'call', fields: score }),
    set: block('data_setvariableto', { parent: 'call', fields: score, inputs: { VALUE: [1, [10, '0']] } }),
  }
  // No script uses 生命. It is there so that a menu for changing the variable would have something
  // else to offer.
  const variables = { score: ['分数', 0], lives: ['生命', 3] }
  // 小狗 has the locked script. 小猫 keeps the default program and is there to be switched to.
  const targets = [
    { ...stage, variables },
    { ...sprite!, name: '小狗', blocks },
    { ...sprite!, name: '小猫' },
  ]
  const file = service.control.areas.assets.put(
    'locked.sb3',
    JSON.stringify({ ...defaultProjectDocument, targets }),
  )
  const page = await open(`static/ide/index.html?projectId=${service.origin}${file}`, { before: withMotion })
  await projectOpen(page)
  const edit = (name: string) =>
    run(page, `vm.setEditingTarget(vm.runtime.getSpriteTargetByName('${name}').id)`)
  await edit('小狗')

  /** The locked script as the program has it. */
  const locked = () =>
    run(
      page,
      `const { blocks } = vm.editingTarget
      const call = blocks.getBlock('call')
      const fields = blocks.getDescendants('call').flatMap(({ fields }) => Object.values(fields)).map(({ value }) => value)
      return [call.isLock, call.mutation.proccode, fields.filter(Boolean).sort().join(' ')]`,
    )
  // The values in the fields, sorted: the 0 that is set, and 分数 twice, once in the call's input
  // and once in the block below. The empty text behind the variable is filtered out.
  const first = [true, '跳 %s', '0 分数 分数']
  await expect.poll(locked).toEqual(first)
  const menuOf = async (opcode: string) => {
    const { x, y } = await place(page, opcode)
    await page.mouse.click(x, y, { button: 'right' })
    await page.waitForSelector('.blocklyContextMenu')
  }
  // Waits for the message and confirms it. A refusal must leave the locked script exactly as it
  // was at first.
  const told = async (text: string) => {
    await page.waitForSelector(`::-p-text(${text})`)
    await press(page, '确定')
    await noDialog(page)
    expect(await locked()).toEqual(first)
  }

  // Its variables are its own.
  const used = await place(page, 'data_variable')
  await page.mouse.click(used.x, used.y, { button: 'right' })
  // A menu would need a moment to appear, so its absence counts only after this.
  await drawn(page)
  expect(await page.$('.blocklyContextMenu ::-p-text(生命)')).toBeNull()
  // Finds the variable in the palette by its id, as the palette shows 生命 too.
  const known = `flyout.getBlocksByType('data_variable').find(block => block.getFieldValue('VARIABLE') === 'score')`
  await place(page, 'data_variable', 'flyout')
  const variable = await placeOf(page, `${known}.getSvgRoot()`)
  await page.mouse.click(variable.x + 8, variable.y + 8, { button: 'right' })
  await choose(page, '删除变量“分数”')
  await told('锁定的脚本用到了“分数”')

  // A custom block that it calls can be edited, as long as it loses nothing.
  const change = async () => {
    await menuOf('procedures_definition')
    await choose(page, '编辑')
    await page.waitForSelector('.blockPartRemove')
  }
  await change()
  // Removing the input would take the value out of the locked call, so the change is refused as a
  // whole.
  await page.locator('.blockPartRemove').click()
  await press(page, '完成')
  await told('锁定的脚本用到了要删除的输入项')
  await change()
  // A label adds words but no input. The call takes over the new text and keeps its lock and all
  // its values.
  await page.locator('::-p-text(添加文字标签)').click()
  await press(page, '完成')
  await noDialog(page)
  const changed = [true, '跳 %s 文字', first[2]]
  await expect.poll(locked).toEqual(changed)

  // It stays locked when that is taken back, and when another sprite has been edited meanwhile.
  const isFree =
    "return workspace.getBlockById('call').getDescendants().some(block => block.isEditable() || block.isMovable())"
  expect(await run(page, isFree)).toBe(false)
  await page.keyboard.down('Control')
  await page.keyboard.press('z')
  await page.keyboard.up('Control')
  await expect.poll(locked).toEqual(first)
  expect(await run(page, isFree)).toBe(false)
  // Going to another sprite and back builds the blocks from the program again, so the lock has to
  // be put on them once more.
  await edit('小猫')
  await edit('小狗')
  expect(await run(page, isFree)).toBe(false)
  expect(await locked()).toEqual(first)
  await picture(page, 'blocks-locked')

  // No block gets into it, least of all when nobody would see where it is.
  const { x, y } = await place(page, 'data_setvariableto')
  // The places are measured now, while the script can be seen, and serve again when it is hidden
  // and has none on the page.
  const hole = await placeOf(page, `workspace.getBlockById('set').getInputTargetBlock('VALUE').getSvgRoot()`)
  // Three ways in: below the last block, where a step would follow it; on the block itself, where
  // a loop would go around it; and in the hole of its value, where a number would be replaced.
  const places: [opcode: string, at: Point][] = [
    ['motion_movesteps', { x, y: y + 48 }],
    ['control_forever', { x, y }],
    ['operator_random', hole],
  ]
  for (const areHidden of [false, true]) {
    await run(page, `vm.setHideLockBlocks(${areHidden})`)
    for (const [opcode, at] of places) {
      await dragOut(page, opcode, at)
      await expect.poll(() => blocksOf(page, opcode), { message: opcode }).toHaveLength(1)
      // The locked script has to stand in the list as this whole text. A block that had joined it
      // would lengthen the text, and the match would fail.
      expect(await inProgram(page), opcode).toContain('procedures_call data_setvariableto data_variable')
      await control(page, 'z')
      await expect.poll(() => blocksOf(page, opcode)).toEqual([])
    }
  }
  // It also stays hidden when the blocks area is made anew.
  await run(page, "store.dispatch({ type: 'scratch-gui/locales/SELECT_LOCALE', payload: { locale: 'en' } })")
  // The English word shows that the blocks have been made anew in the other language, so the old
  // element is not what is checked next.
  await sees(page, 'forever')
  expect(await run(page, "return workspace.getBlockById('call').getSvgRoot().style.display")).toBe('none')
})

test('the first message leaves the palette as it was', async ({ open }) => {
  const page = await openIde(open)
  // Counts the blocks of each of these kinds in the palette, to show that drawing it anew neither
  // doubles nor loses one.
  const inPalette = () =>
    run(
      page,
      `return ['event_whenbroadcastreceived', 'event_broadcast', 'event_broadcast_menu']
        .map(type => flyout.getBlocksByType(type).length)`,
    )
  await place(page, 'event_broadcast', 'flyout')
  const before = await inPalette()
  await dragOut(page, 'event_broadcast', { x: 1150, y: 300 })
  await expect.poll(() => blocksOf(page, 'event_broadcast')).toHaveLength(1)
  // The palette is drawn anew, with the message that there is now.
  await dragOut(page, 'event_whenbroadcastreceived', { x: 1150, y: 450 })
  const received = () => blocksOf(page, 'event_whenbroadcastreceived')
  // Nobody has named a message yet, so the block comes with one that is made for it.
  await expect.poll(received).toEqual(['消息1'])
  await drawn(page)
  expect(await inPalette()).toEqual(before)

  // One step takes back a new message and its choice.
  const menu = `workspace.getBlocksByType('event_whenbroadcastreceived')[0].getField('BROADCAST_OPTION').getSvgRoot()`
  await makeMessage(page, menu)
  await expect.poll(received).toEqual(['出发'])
  // The first undo goes from 出发 back to 消息1, and the second takes away the block itself. If making
  // and choosing a message were two steps, the second undo would still leave the block there.
  for (const left of [['消息1'], []]) {
    await control(page, 'z')
    await expect.poll(received).toEqual(left)
  }
})

/** The scripts as the program has them. */
const inProgram = <T>(page: Page) =>
  run<T>(
    page,
    `const { blocks } = vm.editingTarget
    return blocks.getScripts().map(id => blocks.getDescendants(id)
      .filter(({ shadow }) => !shadow).map(({ opcode }) => opcode).join(' '))`,
  )

test('a block out of the palette joins the others where it is held', async ({ open }) => {
  const page = await openIde(open)
  await run(page, 'for (const script of workspace.getTopBlocks()) script.dispose()')
  await dragOut(page, 'motion_movesteps', { x: 900, y: 400 })
  // Around it, and above both.
  const step = await place(page, 'motion_movesteps')
  // A little to the left of the step and above it, so that the mouth of the loop meets the step
  // and goes around it.
  await dragOut(page, 'control_repeat', { x: step.x - 13, y: step.y - 38 })
  const loop = await place(page, 'control_repeat')
  await dragOut(page, 'event_whenflagclicked', { x: loop.x + 8, y: loop.y - 30 })
  // Reads the scripts as they are drawn, without the small blocks in their inputs. `inProgram`
  // gives the same text from the virtual machine, so the two can be compared.
  const joined = () =>
    run(
      page,
      `return workspace.getTopBlocks().map(script => script.getDescendants(true)
        .filter(block => !block.isShadow()).map(({ type }) => type).join(' '))`,
    )
  await expect.poll(joined).toEqual(['event_whenflagclicked control_repeat motion_movesteps'])

  // A loop that is put into a script goes around the rest, which comes back when the hand moves on.
  const inner = await place(page, 'control_repeat')
  const from = await place(page, 'control_forever', 'flyout')
  // Lies in the same palette, so the pointer can cross it before it reaches the scripts.
  const crossed = await placeOf(page, `flyout.getBlocksByType('control_if').at(-1).getSvgRoot()`)
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  // A block of the palette that the pointer crosses on its way out is not marked.
  await page.mouse.move(crossed.x, crossed.y)
  await expect.poll(() => page.$$('.blocklyToolboxFlyout .blocklySelected')).toEqual([])
  const blocksBelow = () =>
    run(page, `return workspace.getBlocksByType('event_whenflagclicked')[0].getNextBlock().type`)
  // While the loop is only held over the script, the blocks already show what letting go would do:
  // the hat is followed by the new loop.
  await page.mouse.move(inner.x, inner.y, { steps: 6 })
  await expect.poll(blocksBelow).toBe('control_forever')
  // Moving 250 further down leaves the script, and its old order has to return before anything is
  // let go.
  await page.mouse.move(inner.x, inner.y + 250, { steps: 6 })
  await expect.poll(blocksBelow).toBe('control_repeat')
  await page.mouse.move(inner.x, inner.y, { steps: 6 })
  await page.mouse.up()
  const around = ['event_whenflagclicked control_forever control_repeat motion_movesteps']
  await expect.poll(joined).toEqual(around)
  await expect.poll(() => inProgram(page)).toEqual(around)
  await page.keyboard.down('Control')
  await page.keyboard.press('z')
  await page.keyboard.up('Control')
  // One undo takes out the new loop alone, and the blocks that were inside it close up under the
  // hat again.
  await expect.poll(() => inProgram(page)).toEqual([around[0]!.replace('control_forever ', '')])
  await expect.poll(joined).toEqual(await inProgram(page))

  // On its way into a loop a block passes the place above it, which opens a gap there.
  await drawn(page)
  // Measured before the gap opens. The step moves down when the gap does, but the hand still aims
  // at where it was.
  const first = await place(page, 'motion_movesteps')
  const wait = await place(page, 'control_wait', 'flyout')
  await page.mouse.move(wait.x, wait.y)
  await page.mouse.down()
  // A short first move pulls the block out of the palette before it is carried over to the script.
  await page.mouse.move(wait.x + 12, wait.y + 2, { steps: 2 })
  await page.mouse.move(inner.x, inner.y, { steps: 6 })
  await expect.poll(blocksBelow).toBe('control_wait')
  await drawn(page)
  // The loop has meanwhile been pushed down, and the pointer is at the old place of the step. The
  // block still has to land inside the loop and not above it.
  await page.mouse.move(first.x, first.y, { steps: 6 })
  await page.mouse.up()
  await expect.poll(joined).toEqual(['event_whenflagclicked control_repeat control_wait motion_movesteps'])

  // A loop can be taken by its mouth.
  await place(page, 'control_repeat_until', 'flyout')
  // A point 70 from the left and at six tenths of the height lies in the opening between the arms
  // of the loop, not on its coloured frame.
  const mouth = await run<Point>(
    page,
    `const loop = flyout.getBlocksByType('control_repeat_until')[0].getSvgRoot()
    const { x, y, height } = loop.getBoundingClientRect()
    return { x: x + 70, y: y + height * 0.6 }`,
  )
  await drag(page, mouth, { x: 1150, y: 500 })
  await expect.poll(() => blocksOf(page, 'control_repeat_until')).toHaveLength(1)

  // Among smaller blocks it becomes as small, and stays under the pointer.
  await run(page, 'workspace.setScale(0.4)')
  const hat = await place(page, 'event_whenthisspriteclicked', 'flyout')
  // The hat is taken 60 pixels from its usual point. When it shrinks to 0.4 of its size, that spot
  // could fall outside it, unless the block moves so as to stay under the pointer.
  await drag(page, { x: hat.x + 60, y: hat.y }, { x: 1200, y: 300 })
  const under = () =>
    page.evaluate(() => document.elementFromPoint(1200, 300)!.closest('.blocklyDraggable')?.textContent)
  await expect.poll(under).toContain('当角色被点击')
})

test('what is added to a block of one’s own leaves the rest as it is', async ({ open }) => {
  const page = await openIde(open)
  await pressButton(page, 'myBlocks', '制作新的积木')
  await page.waitForSelector('.blocklyHtmlInput')
  await page.keyboard.type('跳')
  const add = async (part: string) => {
    await page.locator(`[role=dialog] ::-p-text(${part})`).click()
    await drawn(page)
  }
  await add('添加文字标签')
  await page.keyboard.type('到')
  // The script knows them by their names.
  await add('数字或文本')
  await add('数字或文本')
  await press(page, '完成')
  await noDialog(page)
  // Two inputs of one kind would share a name, and the script could not tell them apart. The
  // second therefore gets a number.
  const names = () => blocksOf(page, 'argument_reporter_string_number')
  await expect.poll(names).toEqual(['number or text', 'number or text2'])
  // The words stand as they were typed, and each input is a `%s` in its place. Nothing added later
  // has changed what was there before.
  expect(await run(page, `return workspace.getBlocksByType('procedures_prototype')[0].getProcCode()`)).toBe(
    '跳 到 %s %s',
  )
})

test('Escape while a name is typed keeps the new block, and no two have the same name', async ({ open }) => {
  const page = await openIde(open)
  const startTyping = () => page.waitForSelector('.blocklyHtmlInput')
  // Escape closes just the text field here. The dialog stays open, so the block can still be
  // finished with its suggested name.
  const endTyping = async () => {
    await page.keyboard.press('Escape')
    await page.waitForSelector('.blocklyHtmlInput', { hidden: true })
  }
  const make = () => pressButton(page, 'myBlocks', '制作新的积木')
  const codes = () =>
    run(page, `return workspace.getBlocksByType('procedures_prototype').map(block => block.getProcCode())`)
  for (let times = 0; times < 2; times++) {
    await make()
    await startTyping()
    await endTyping()
    await press(page, '完成')
    await noDialog(page)
  }
  expect(await codes()).toEqual(['积木名称', '积木名称2'])

  // With the same words again it keeps its number.
  const { x, y } = await place(page, 'procedures_definition')
  await page.mouse.click(x, y, { button: 'right' })
  await choose(page, '编辑')
  await startTyping()
  await page.keyboard.type('积木名称')
  await press(page, '完成')
  await noDialog(page)
  // The same list as before the edit: no number is lost, and none goes up because the block meets
  // its own old name.
  expect(await codes()).toEqual(['积木名称', '积木名称2'])

  await make()
  await startTyping()
  await endTyping()
  // The first Escape ended the typing, so this second one closes the dialog without making a
  // block.
  await page.keyboard.press('Escape')
  await noDialog(page)
})

test('of equal blocks in an older project each use goes on to run the first', async ({ open }) => {
  const page = await openIde(open)
  await run(page, 'for (const script of workspace.getTopBlocks()) script.dispose()')
  for (let times = 0; times < 2; times++) {
    await pressButton(page, 'myBlocks', '制作新的积木')
    await press(page, '完成')
    await noDialog(page)
  }
  const use = await placeOf(page, "flyout.getBlocksByType('procedures_call')[0].getSvgRoot()")
  await drag(page, use, { x: 1100, y: 500 })
  await expect.poll(() => blocksOf(page, 'procedures_call')).toHaveLength(1)
  // The editor gives no two blocks one name, so the second is renamed in the program itself, and
  // the workspace is then drawn from that. The ids of the hats tell the two apart from here on.
  const hats = await run<string[]>(
    page,
    `for (const { mutation } of Object.values(vm.editingTarget.blocks._blocks))
      if (mutation?.proccode === '积木名称2') mutation.proccode = '积木名称'
    vm.refreshWorkspace()
    return workspace.getBlocksByType('procedures_definition').map(({ id }) => id)`,
  )
  const edit = async (hat: string) => {
    await drawn(page)
    // Looks the hat up by its id, as kind and name fit both. The offset puts the press on the hat
    // itself.
    const { x, y } = await placeOf(page, `workspace.getBlockById('${hat}').getSvgRoot()`)
    await page.mouse.click(x + 15, y + 35, { button: 'right' })
    await choose(page, '编辑')
    await page.waitForSelector('.blocklyHtmlInput')
  }
  const finish = async () => {
    await press(page, '完成')
    await noDialog(page)
  }
  /** What the use runs, and which of the blocks run without a new frame. */
  const program = () =>
    run(
      page,
      `const { blocks } = vm.editingTarget
      const all = Object.values(blocks._blocks)
      const use = all.find(({ opcode }) => opcode === 'procedures_call')
      const quick = all.filter(({ opcode, mutation }) => opcode === 'procedures_prototype' && mutation.warp === 'true')
      return [blocks.getProcedureDefinition(use.mutation.proccode), ...quick.map(({ parent }) => parent)]`,
    )
  await edit(hats[0]!)
  await press(page, '运行时不刷新屏幕')
  await finish()
  // The use runs the first definition, and the first is also the only quick one. If the edit had
  // gone to its double as well, a third id would stand here.
  await expect.poll(program).toEqual([hats[0], hats[0]])
  await control(page, 'z')
  // Undo takes back the quick running, and the use still leads to the first.
  await expect.poll(program).toEqual([hats[0]])
  await edit(hats[1]!)
  await page.keyboard.type('跳')
  await finish()
  await expect
    .poll(() =>
      run(page, `return workspace.getBlocksByType('procedures_prototype').map(block => block.getProcCode())`),
    )
    .toEqual(['积木名称', '跳'])
  // Renaming the second must not take the use along, though both had the same name until then.
  expect(await program()).toEqual([hats[0]])
})

test('a hat is deleted alone, and cut with its script', async ({ open }) => {
  const page = await openIde(open)
  // One is of an extension.
  const scripts = ['event_whenflagclicked looks_show', 'laser_whenhit looks_hide']
  // The kind from an extension is defined here with nothing but a connection below, so it has to
  // count as a hat by its shape. The scripts lie 200 apart, so they do not touch.
  await run(
    page,
    `for (const script of workspace.getTopBlocks()) script.dispose()
    Blockly.defineBlocksWithJsonArray([{ type: 'laser_whenhit', message0: '当被激光击中', nextStatement: null }])
    for (const [index, script] of ${JSON.stringify(scripts)}.entries()) {
      const [hat, below] = script.split(' ').map(type => workspace.newBlock(type))
      for (const block of [hat, below]) block.initSvg()
      hat.nextConnection.connect(below.previousConnection)
      hat.moveBy(100, 100 + 200 * index)
    }`,
  )
  // Undo can bring scripts back in another order, so they are sorted before they are compared.
  const sorted = async () => (await inProgram<string[]>(page)).sort()
  await expect.poll(sorted).toEqual(scripts)

  // Each entry is one way to delete a hat: the key, the menu, and the tool. `act` gets the place
  // of the hat, which is already selected by then.
  const remove: [opcode: string, (hat: Point) => Promise<void>][] = [
    ['laser_whenhit', () => page.keyboard.press('Delete')],
    ['event_whenflagclicked', () => page.keyboard.press('Delete')],
    [
      'event_whenflagclicked',
      async ({ x, y }) => {
        await page.mouse.click(x, y, { button: 'right' })
        await choose(page, '删除积木')
      },
    ],
    [
      'event_whenflagclicked',
      async ({ x, y }) => {
        await press(page, '删除积木')
        await page.mouse.click(x, y)
        // A press on the empty area beside the script ends the tool, so that it is off for the
        // steps that follow.
        await page.mouse.click(x + 300, y)
      },
    ],
  ]
  // The places of the two blocks below the hats, which have to stay where they are when a hat
  // goes.
  const places = () =>
    run(
      page,
      `return ['looks_show', 'looks_hide'].map(type => workspace.getBlocksByType(type)[0].getRelativeToSurfaceXY())`,
    )
  for (const [opcode, act] of remove) {
    const hat = await place(page, opcode)
    const before = await places()
    await page.mouse.click(hat.x, hat.y)
    await act(hat)
    // Only the hat is missing: "event_whenflagclicked looks_show" becomes "looks_show", and the
    // other script is the same as before.
    await expect.poll(sorted).toEqual(scripts.map(script => script.replace(`${opcode} `, '')).sort())
    expect(await places()).toEqual(before)
    await control(page, 'z')
    await expect.poll(sorted).toEqual(scripts)
  }

  const hat = await place(page, 'event_whenflagclicked')
  await page.mouse.click(hat.x, hat.y)
  // Cutting takes the whole script along, unlike the deletions above, so only the second script is
  // left.
  await control(page, 'x')
  await expect.poll(sorted).toEqual([scripts[1]])
  await control(page, 'z')
  await expect.poll(sorted).toEqual(scripts)
  // The undo has brought the script back here, but what was cut can still be pasted. The stage has
  // no scripts of its own, so the pasted one stands alone there.
  await run(page, 'vm.setEditingTarget(vm.runtime.getTargetForStage().id)')
  // A press on the empty area puts the keyboard into the workspace before the paste.
  await page.mouse.click(1200, 300)
  await control(page, 'v')
  await expect.poll(sorted).toEqual([scripts[0]])
})

test('undo and redo bring back exactly what was there, and the view stays', async ({ open }) => {
  const page = await openIde(open)
  // The last one lies so near that the script would push it away.
  await run(
    page,
    `const put = (opcode, more) => vm.editingTarget.blocks.createBlock({
      ...{ id: opcode, opcode, inputs: {}, fields: {}, next: null, parent: null, topLevel: true, shadow: false, ...more },
    })
    put('looks_show', { x: 360, y: 380, next: 'looks_nextcostume' })
    put('looks_nextcostume', { topLevel: false, parent: 'looks_show' })
    put('looks_hide', { x: 380, y: 490 })
    vm.refreshWorkspace()`,
  )
  // The text of the program holds the places of the scripts as well as their blocks, so two equal
  // states mean the same blocks at the same places, seen from the same view.
  const state = async () => {
    await drawn(page)
    await drawn(page)
    return run(
      page,
      `return [vm.editingTarget.blocks.toXML(), ...[workspace.scrollX, workspace.scrollY].map(Math.round)]`,
    )
  }
  // The first drag pulls a block up and out of its script, and the numbers are the way it goes
  // from its place. Each round begins where the last undo of the round before has led.
  for (const [opcode, x, y] of [
    ['looks_nextcostume', 30, -200],
    // Out of a loop that ends below the view.
    ['control_wait', 300, 30],
  ] as const) {
    const before = await state()
    const block = await place(page, opcode)
    await drag(page, block, { x: block.x + x, y: block.y + y })
    const after = await state()
    // If the drag had changed nothing, the comparisons below would hold without proving anything.
    expect(after).not.toEqual(before)
    // Undo, redo, and undo again, each compared with the whole state. The last one also leaves the
    // scripts as they were for the next drag.
    for (const [key, expected] of [
      ['z', before],
      ['y', after],
      ['z', before],
    ] as const) {
      await control(page, key)
      expect(await state(), `${opcode} ${key}`).toEqual(expected)
    }
  }
})
