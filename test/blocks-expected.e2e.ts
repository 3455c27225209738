/*
 * Drives the block editor in a browser page with real mouse and key input, then checks two views
 * of the result: what the workspace draws and what the program in the vm holds. The tests open
 * their page through openProject, which serves a project of a stage and two alike sprites without
 * blocks. Gestures and points come from the harness; state is read back by run, whose source
 * strings are evaluated inside the page, where vm, workspace, palette and flyout are known.
 * Drawing and program can lag behind the hand, so checks mostly poll. Steps inside a test build on
 * the blocks and positions that earlier steps left, so their order matters.
 */
import type { Page } from 'puppeteer-core'
import { defaultProjectDocument } from '#ide/gui/assets/default-project'
import {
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
import { noDialog } from '#test/harness/sign-in'
import { expect, type OpenOptions, picture, test } from '#test/harness/test'

const [stage, sprite] = defaultProjectDocument.targets
/**
 * With blocks emptied, a script list starts as [] and holds only what the test dropped there. The
 * two sprites differ in name alone and share their other data by reference, which does no harm
 * because the project is only turned into JSON.
 */
const project = {
  ...defaultProjectDocument,
  targets: [stage, { ...sprite!, name: '小狗', blocks: {} }, { ...sprite!, name: '小猫', blocks: {} }],
}

type Open = (path: string, options?: OpenOptions) => Promise<Page>
/**
 * What put returns is a path: openProject joins it directly to origin to form the projectId.
 */
type Assets = { control: { areas: { assets: { put(name: string, text: string): string } } }; origin: string }

/**
 * The project has to be served before the page opens, since the address names it. Only after
 * projectOpen are the targets there to be searched; edit would otherwise read an id from
 * undefined. Choosing 小狗 explicitly gives the tests a known editing target.
 */
async function openProject(open: Open, service: Assets) {
  const file = service.control.areas.assets.put('dogs.sb3', JSON.stringify(project))
  const page = await open(`static/ide/index.html?projectId=${service.origin}${file}`, {
    screen: [1920, 1080],
    size: [1500, 900],
    before: withMotion,
  })
  await projectOpen(page)
  await edit(page, '小狗')
  return page
}

/**
 * The stage answers only to 背景, whatever its own name is, and a sprite answers to getName(). The
 * name is pasted between single quotes in the source, so it must not contain a quote itself.
 */
const edit = (page: Page, name: string) =>
  run(
    page,
    `vm.setEditingTarget(vm.runtime.targets.find(target => target.isStage ? '${name}' === '背景' : target.getName() === '${name}').id)`,
  )
const undo = async (page: Page) => {
  await page.keyboard.down('Control')
  await page.keyboard.press('z')
  await page.keyboard.up('Control')
}
/**
 * Sends bare keys, so it acts on whatever holds the focus. Callers first click the block to copy,
 * or the ground of the sprite that is to receive the paste.
 */
const control = async (page: Page, key: 'c' | 'v') => {
  await page.keyboard.down('Control')
  await page.keyboard.press(key)
  await page.keyboard.up('Control')
}
/** The scripts as the program has them: opcodes from top to bottom, by their sprite. */
const scripts = (page: Page, name = '小狗') =>
  run<string[]>(
    page,
    `const { blocks } = vm.runtime.targets.find(target => target.isStage ? '${name}' === '背景' : target.getName() === '${name}')
    const line = id => { const block = blocks.getBlock(id); return block ? [block.opcode, ...line(block.next)] : [] }
    return blocks.getScripts().map(id => line(id).join(' ')).sort()`,
  )
/**
 * Opens the block's menu by a right click and presses the entry with this text, starting again
 * from the right click until an entry was really hit.
 */
const choose = async (page: Page, opcode: string, text: string) => {
  const item = `.blocklyMenuItem ::-p-text(${text})`
  // A block that was dropped just now may still be drawn anew, which closes its menu.
  await expect
    .poll(async () => {
      // Measured again on each attempt, because a redraw between attempts may have moved the
      // block.
      const { x, y } = await place(page, opcode)
      await page.mouse.click(x, y, { button: 'right' })
      // A menu that closed too early makes the click fail after 2 seconds. Turning that failure
      // into false lets the poll try again instead of ending the test.
      return page
        .locator(item)
        .setTimeout(2000)
        .click()
        .then(
          () => true,
          () => false,
        )
    })
    .toBe(true)
}
/** The text box over an open field. */
const typed = (page: Page) =>
  page.evaluate(() => {
    // Gives undefined while the focus is elsewhere, a textarea included, so polling this also
    // waits for the field to open.
    const { activeElement } = document
    return activeElement instanceof HTMLInputElement ? activeElement.value : undefined
  })

test('blocks land where the hand leaves them', async ({ service, open }) => {
  const page = await openProject(open, service)
  await dragOut(page, 'event_whenflagclicked', { x: 1000, y: 300 })
  // Dropped 48 below the hat and 4 to its right, near enough to snap on. One string with two
  // opcodes means one joined script; two strings would mean two loose ones.
  await dragOut(page, 'motion_movesteps', { x: 1004, y: 348 })
  await expect.poll(() => scripts(page)).toEqual(['event_whenflagclicked motion_movesteps'])

  // Pulled out, and later taken to another sprite: it returns to where it lay, and that sprite has a copy.
  await drag(page, await place(page, 'motion_movesteps'), { x: 1100, y: 600 })
  await expect.poll(() => scripts(page)).toEqual(['event_whenflagclicked', 'motion_movesteps'])
  // Serves twice: as the start of the next drags, and as the exact point to which the block must
  // return after its visit to the other sprite.
  const lay = await place(page, 'motion_movesteps')
  const tile = await page.$('::-p-xpath(//button[@aria-pressed][contains(., "小猫")])')
  const { x, y, width, height } = (await tile!.boundingBox())!
  await drag(page, lay, { x: x + width / 2, y: y + height / 2 })
  await expect.poll(() => scripts(page, '小猫')).toEqual(['motion_movesteps'])
  expect(await scripts(page)).toEqual(['event_whenflagclicked', 'motion_movesteps'])
  expect(await place(page, 'motion_movesteps')).toEqual(lay)

  // Dropped on a button of the palette it is thrown away, and the button is not pressed.
  await run(page, "palette.setFlyoutScrollPos(palette.getCategoryPositionById('variables'))")
  const button = await placeOf(page, `document.querySelector('.blocklyFlyoutButton')`)
  await drag(page, lay, { x: button.x + 30, y: button.y + 10 })
  await expect.poll(() => scripts(page)).toEqual(['event_whenflagclicked'])
  // A press on this button would open a dialog, so its absence shows that the drop did not count
  // as a press.
  expect(await page.$('[role=dialog]')).toBeNull()
  expect(await run(page, 'return workspace.isDragging()')).toBe(false)
  // Shows that the workspace still takes a new drag after the block was thrown away. The hat moves
  // from about 300 to 500, and the limit of 480 leaves some room for where it settles.
  await drag(page, await place(page, 'event_whenflagclicked'), { x: 1000, y: 500 })
  expect((await place(page, 'event_whenflagclicked')).y).toBeGreaterThan(480)

  // A copy is the script from that block on, beside it, whichever way it is made; a definition has none.
  await dragOut(page, 'motion_movesteps', { x: 1004, y: 550 })
  await dragOut(page, 'motion_turnright', { x: 1004, y: 590 })
  const whole = 'event_whenflagclicked motion_movesteps motion_turnright'
  // The lists are sorted as text, so the script starting with "event" comes before the one
  // starting with "motion". That is why the expectations below read [whole, part].
  const part = 'motion_movesteps motion_turnright'
  await expect.poll(() => scripts(page)).toEqual([whole])
  const original = await place(page, 'motion_movesteps')
  await page.mouse.click(original.x, original.y)
  await control(page, 'c')
  await control(page, 'v')
  await expect.poll(() => scripts(page)).toEqual([whole, part])
  const copy = await place(page, 'motion_movesteps')
  // The lookup has to find the copy here, not the original, or both differences would be 0.
  expect(copy.x - original.x).toBeGreaterThan(15)
  expect(copy.y - original.y).toBeGreaterThan(15)
  // A single undo has to take away both blocks of the pasted copy.
  await undo(page)
  await expect.poll(() => scripts(page)).toEqual([whole])
  await choose(page, 'motion_movesteps', '复制')
  await expect.poll(() => scripts(page)).toEqual([whole, part])
  await picture(page, 'blocks-copied')

  // One block with typed values is one block.
  await dragOut(page, 'motion_glidesecstoxy', { x: 1250, y: 250 })
  const glide = await place(page, 'motion_glidesecstoxy')
  await page.mouse.click(glide.x, glide.y, { button: 'right' })
  const menu = await page.$$eval('.blocklyMenuItem', items => items.map(item => item.textContent))
  // On a list, toContain compares whole entries. A label that counted the typed numbers as further
  // blocks would be a different text and would not match.
  expect(menu).toContain('删除积木')
  await page.keyboard.press('Escape')

  // The number under a reporter is copied, too.
  const seconds = await placeOf(
    page,
    `workspace.getBlocksByType('motion_glidesecstoxy')[0].getInputTargetBlock('SECS').getSvgRoot()`,
  )
  await dragOut(page, 'motion_xposition', { x: seconds.x + 8, y: seconds.y + 8 })
  await choose(page, 'motion_glidesecstoxy', '复制')
  // Lists, for glide blocks whose SECS input holds something other than its own number, the id of
  // the number underneath. A Set folds equal ids together, so a size of 2 is reached only if
  // original and copy do not share one.
  const covered = `return Object.values(vm.editingTarget.blocks._blocks).flatMap(({ opcode, inputs }) =>
    opcode === 'motion_glidesecstoxy' && inputs.SECS.block !== inputs.SECS.shadow ? inputs.SECS.shadow : [])`
  await expect.poll(async () => new Set(await run<string[]>(page, covered)).size).toBe(2)

  // The original's comes back, and stays where the program looks for what is typed there.
  await drag(page, await place(page, 'motion_glidesecstoxy'), { x: 1000, y: 350 })
  // Kept as source text, not as a result: the block is looked up anew wherever the text is used,
  // so it also holds after a redraw.
  const reporter = `workspace.getBlocksByType('motion_xposition')[0]`
  await drag(page, await placeOf(page, `${reporter}.getSvgRoot().querySelector('text')`), { x: 1350, y: 700 })
  await expect.poll(() => run(page, `return ${reporter}.getParent()?.type`)).toBeUndefined()
  // Going to the stage and back makes the workspace show the sprite anew. The two reporters
  // expected next are the one pulled out and the one still inside the copy.
  await edit(page, '背景')
  await edit(page, '小狗')
  expect(await run(page, "return workspace.getBlocksByType('motion_xposition').length")).toBe(2)
  // Compares both views input by input: the block drawn in an input must have the id that the
  // program stores for it. Inputs without a connection hold no block and pass. The answer [true,
  // true] also confirms that there are two glide blocks.
  const heard = `return workspace.getBlocksByType('motion_glidesecstoxy').map(
    ({ id, inputList }) => inputList.every(({ name, connection }) =>
      !connection || connection.targetBlock().id === vm.editingTarget.blocks.getBlock(id).inputs[name].block))`
  expect(await run(page, heard)).toEqual([true, true])

  // The stage has no motion blocks, and says so.
  await edit(page, '背景')
  await page.waitForFunction(() => document.body.textContent.includes('运动'))
  const motion = `return palette.getToolboxItemById('motion')?.getContents().length`
  await expect.poll(() => run(page, motion)).toBeGreaterThan(0)
})

test('blocks reach the sprite that they are dropped on, however soon the hand goes on', async ({
  service,
  open,
}) => {
  const page = await openProject(open, service)
  await dragOut(page, 'motion_movesteps', { x: 1000, y: 300 })
  // Delays drawing callbacks by 200 ms after their frame, handing on the frame's time. The
  // original function is kept in a local constant; the replacement would otherwise call itself
  // without end.
  await page.evaluate(() => {
    const { requestAnimationFrame } = globalThis
    globalThis.requestAnimationFrame = draw => requestAnimationFrame(time => setTimeout(draw, 200, time))
  })
  const tile = await page.$('::-p-xpath(//button[@aria-pressed][contains(., "小猫")])')
  const { x, y } = (await tile!.boundingBox())!
  await drag(page, await place(page, 'motion_movesteps'), { x: x + 20, y: y + 20 })
  // The pointer leaves the tile before the slowed drawing catches up, so the drop must be judged
  // by where the button was released, not by where the pointer is later.
  await page.mouse.move(1000, 700)
  await expect.poll(() => scripts(page, '小猫')).toHaveLength(1)

  await drag(page, await place(page, 'motion_movesteps'), { x: x + 20, y: y + 20 })
  // Presses the tile right where the drag ended, which selects 小猫. Its two scripts then fill the
  // workspace, hence 2 top blocks, while 小狗 still has its 1.
  await page.mouse.down()
  await page.mouse.up()
  await expect.poll(() => scripts(page, '小猫')).toHaveLength(2)
  await expect.poll(() => run(page, 'return workspace.getTopBlocks().length')).toBe(2)
  expect(await scripts(page)).toHaveLength(1)
})

test('numbers take the keys, and menus close', async ({ service, open }) => {
  const page = await openProject(open, service)
  // Reads the program, not the drawing, and covers numbers inside other blocks as well. Values
  // become strings, so 50 and '50' compare alike. Expecting a list of one entry relies on a single
  // block of that opcode at that time.
  const value = (opcode: string) =>
    run<string[]>(
      page,
      `return Object.values(vm.editingTarget.blocks._blocks).filter(({ opcode }) => opcode === '${opcode}')
        .flatMap(({ fields }) => Object.values(fields).map(({ value }) => String(value)))`,
    )
  const clickField = async (opcode: string) => {
    const field = await placeOf(page, `workspace.getBlocksByType('${opcode}')[0].getSvgRoot()`)
    await page.mouse.click(field.x + 6, field.y + 6)
  }
  await dragOut(page, 'motion_pointindirection', { x: 1000, y: 250 })
  await clickField('math_angle')
  await expect.poll(() => typed(page)).toBe('90')
  const dial = await placeOf(page, `document.querySelector('.blocklyAngleCircle')`)
  // Merely passing over the dial must not turn it, so the value is still 90 afterwards.
  await page.mouse.move(dial.x + 30, dial.y + 60, { steps: 3 })
  expect(await value('math_angle')).toEqual(['90'])
  // The result is 45 and not 9045: typing replaces the old number, and the program has the new one
  // before Enter is pressed.
  await page.keyboard.type('45')
  await expect.poll(() => value('math_angle')).toEqual(['45'])
  await picture(page, 'blocks-dial')
  await page.keyboard.press('Escape')
  await expect.poll(() => value('math_angle')).toEqual(['90'])

  // A press on one of the dial's marks is meant for its direction.
  await clickField('math_angle')
  // Takes the middle of the mark's upper edge, not its centre; the press must still give exactly
  // 180.
  const mark = await run<Point>(
    page,
    `const { x, y, width } = document.querySelectorAll('.blocklyAngleMarks')[12].getBoundingClientRect()
    return { x: x + width / 2, y }`,
  )
  await page.mouse.click(mark.x, mark.y)
  await expect.poll(() => value('math_angle')).toEqual(['180'])

  // Escape gives the old number back to the program, too.
  await dragOut(page, 'motion_movesteps', { x: 1000, y: 400 })
  await clickField('math_number')
  await page.keyboard.type('7')
  await expect.poll(() => value('math_number')).toEqual(['7'])
  await page.keyboard.press('Escape')
  await expect.poll(() => value('math_number')).toEqual(['50'])

  // A Chinese keyboard has signs of its own for them, with or without an input method.
  const session = await page.createCDPSession()
  // Shows the text first as an unfinished composition with the caret at its end, then commits it,
  // as an input method does.
  const compose = async (text: string) => {
    const { length } = text
    await session.send('Input.imeSetComposition', { text, selectionStart: length, selectionEnd: length })
    await page.keyboard.sendCharacter(text)
  }
  for (const [opcode, type] of [
    ['math_number', (text: string) => page.keyboard.sendCharacter(text)],
    ['math_number', compose],
    ['math_angle', compose],
  ] as const) {
    await clickField(opcode)
    // Traced through: 0 stays, 。 becomes a point, the wide ５ becomes 5 and 步 is dropped, which
    // leaves 0.5. Characters go in one at a time, so the field has to cope with the unfinished
    // "0." too.
    for (const text of ['0', '。', '５', '步']) await type(text)
    await expect.poll(() => typed(page)).toBe('0.5')
    await page.keyboard.press('Enter')
    await expect.poll(() => value(opcode)).toEqual(['0.5'])
  }

  // What was copied with a blank and a line end behind it is a number, too.
  await clickField('math_number')
  // A textarea is needed because a one-line input would strip the line end before copying. The
  // field is remembered beforehand and selected again at the end, so the paste replaces its whole
  // content.
  await page.evaluate(() => {
    const field = document.activeElement as HTMLInputElement
    const copied = Object.assign(document.createElement('textarea'), { value: '120 \n' })
    document.body.append(copied)
    copied.select()
    document.execCommand('copy')
    copied.remove()
    field.select()
  })
  // In the DevTools protocol, modifier 2 is Control. The paste command is named along with the key
  // so that the browser carries out the edit itself.
  await session.send('Input.dispatchKeyEvent', {
    type: 'keyDown',
    key: 'v',
    modifiers: 2,
    commands: ['paste'],
  })
  await expect.poll(() => typed(page)).toBe('120')
  await page.keyboard.press('Enter')

  // A press outside and a start close what is open.
  await dragOut(page, 'looks_seteffectto', { x: 1000, y: 500 })
  const open_ = () => page.$('.blocklyDropDownDiv .blocklyMenuItem')
  const openMenu = async () => {
    const field = await placeOf(
      page,
      `workspace.getBlocksByType('looks_seteffectto')[0].getField('EFFECT').getSvgRoot()`,
    )
    await page.mouse.click(field.x + 4, field.y + 4)
    // Waiting for the menu matters: without it the later check for no menu could pass before the
    // menu had ever opened.
    await page.waitForSelector('.blocklyDropDownDiv .blocklyMenuItem')
  }
  await openMenu()
  await page.mouse.click(150, 150)
  await expect.poll(open_).toBeNull()
  await openMenu()
  await run(page, 'vm.greenFlag()')
  await expect.poll(open_).toBeNull()
  await run(page, 'vm.stopAll()')

  // A block's menu stays open while the palette is still being drawn.
  const step = await place(page, 'motion_movesteps')
  await edit(page, '背景')
  // Lets the stage's palette finish first, so that only the drawing begun by the return to 小狗 is
  // under way when the menu opens. The block's point was measured before the switches for the same
  // reason: nothing waits in between.
  await drawn(page)
  await edit(page, '小狗')
  await page.mouse.click(step.x, step.y, { button: 'right' })
  await page.waitForSelector('.blocklyContextMenu')
  await run(page, 'workspace.getFlyout().drawWhile()')
  expect(await page.$('.blocklyContextMenu')).not.toBeNull()
  await page.keyboard.press('Escape')

  // A comment can be typed at once, and goes along with its block, also to another sprite and back.
  await choose(page, 'motion_movesteps', '添加注释')
  // Keys typed before the text box has the focus would go to the workspace instead.
  await page.waitForFunction(() => document.activeElement?.tagName === 'TEXTAREA')
  await page.keyboard.type('向前走')
  const note = () =>
    run<{ text: string; x: number; y: number }[]>(page, 'return Object.values(vm.editingTarget.comments)')
  await expect.poll(note).toMatchObject([{ text: '向前走', minimized: false }])
  const bubble = () => placeOf(page, `document.querySelector('.blocklyBubble')`)
  const block = () => place(page, 'motion_movesteps')
  const [before, from] = [await bubble(), await block()]
  // Onto another script, which shows a copy of the block before the drop.
  const below = await place(page, 'looks_seteffectto')
  // Aims a little above the other script so that the carried block joins on top of it; the parent
  // check below confirms this.
  const to = { x: below.x + 16, y: below.y - 40 }
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(from.x, from.y - 60)
  await page.mouse.move(to.x, to.y)
  await page.mouse.up()
  expect(await run(page, `return workspace.getBlocksByType('looks_seteffectto')[0].getParent()?.type`)).toBe(
    'motion_movesteps',
  )
  const moved = await bubble()
  // The bubble must travel exactly as far as the pointer did, apart from fractions, so it keeps
  // its distance to the block.
  expect([moved.x - before.x, moved.y - before.y].map(Math.round)).toEqual(
    [to.x - from.x, to.y - from.y].map(Math.round),
  )
  await picture(page, 'blocks-comment')

  // So can one on the empty ground; its text stays with its sprite, whichever is edited by then.
  await page.mouse.click(1300, 600, { button: 'right' })
  await page.locator('.blocklyMenuItem ::-p-text(添加注释)').click()
  await page.waitForFunction(() => document.activeElement instanceof HTMLTextAreaElement)
  await page.keyboard.type('地面')
  const texts = async () => (await note()).map(({ text }) => text)
  await expect.poll(texts, { message: 'while it is being typed' }).toContain('地面')
  // Switches sprites while the text box is still open. The text must end up with 小狗, although 小猫
  // is the editing target by then.
  await edit(page, '小猫')
  await edit(page, '小狗')
  await expect.poll(texts).toContain('地面')
  await edit(page, '小猫')
  await edit(page, '小狗')
  // Places are kept as whole numbers.
  const way = async () => Math.hypot((await bubble()).x - moved.x, (await bubble()).y - moved.y)
  // A shift of 1 in both directions is a distance of about 1.41, so rounding passes below 2 while
  // a misplaced bubble does not.
  await expect.poll(way).toBeLessThan(2)
})

test('variables belong to all sprites, and to their own', async ({ service, open }) => {
  const page = await openProject(open, service)
  // Types straight into the dialog that the button opens, and waits until it is gone so that later
  // keys and drags reach the workspace. A local variable goes to the sprite being edited.
  const make = async (name: string, isLocal = false) => {
    await pressButton(page, 'variables', '建立一个变量')
    await page.keyboard.type(name)
    if (isLocal) await page.locator('::-p-text(仅适用于当前角色)').click()
    await page.keyboard.press('Enter')
    await noDialog(page)
  }
  const variables = (name: string) =>
    run<string[]>(
      page,
      `const { variables } = vm.runtime.targets.find(target => target.isStage ? '${name}' === '背景' : target.getName() === '${name}')
      return Object.values(variables).filter(({ type }) => type === '').map(({ name }) => name).sort()`,
    )
  await make('总分')
  await expect.poll(() => variables('背景')).toContain('总分')

  // The keys are back in the scripts after a dialog.
  await undo(page)
  await expect.poll(() => variables('背景')).not.toContain('总分')
  await make('总分')
  await make('生命', true)
  // The palette is scrolled first because the block must be in view to be grabbed. Its label is
  // the handle, and the text tells variables apart, since their blocks share one opcode.
  const reporter = async (name: string) => {
    await run(page, "palette.setFlyoutScrollPos(palette.getCategoryPositionById('variables'))")
    return placeOf(
      page,
      `flyout.getBlocksByType('data_variable').find(block => block.toString() === '${name}').getSvgRoot().querySelector('text')`,
    )
  }
  await drag(page, await reporter('生命'), { x: 1000, y: 300 })
  await drag(page, await reporter('总分'), { x: 1000, y: 400 })
  await expect.poll(() => scripts(page)).toEqual(['data_variable', 'data_variable'])

  // Another sprite gets a variable of its own for a pasted block.
  const own = await placeOf(
    page,
    `workspace.getBlocksByType('data_variable').find(block => block.toString() === '生命').getSvgRoot().querySelector('text')`,
  )
  await page.mouse.click(own.x, own.y)
  await control(page, 'c')
  await edit(page, '小猫')
  // Clicking the empty ground puts the focus in the workspace of 小猫 before the paste.
  await page.mouse.click(1000, 600)
  await control(page, 'v')
  await expect.poll(() => scripts(page, '小猫')).toEqual(['data_variable'])
  await expect.poll(() => variables('小猫')).toEqual(['生命'])
  // The variable is looked up from 小猫. A pasted block that still carried the id of 小狗's own 生命
  // would find nothing there.
  expect(
    await run(
      page,
      'return workspace.getAllBlocks().every(block => vm.editingTarget.lookupVariableById(block.getFieldValue("VARIABLE")))',
    ),
  ).toBe(true)

  // Deleting one counts its blocks in all sprites, and undoing brings back all of them.
  const { x, y } = await reporter('总分')
  await page.mouse.click(x, y, { button: 'right' })
  await page.locator('.blocklyMenuItem ::-p-text(删除变量)').click()
  // The count of 1 is the block lying in 小狗, though 小猫 is being edited and has no block of 总分. The
  // undo below must likewise restore a block in a sprite that is not on screen.
  await page.waitForSelector('::-p-text(“总分”用在 1 块积木里。要把它和这些积木一起删除吗？)')
  await press(page, '确认')
  await noDialog(page)
  await expect.poll(() => scripts(page)).toEqual(['data_variable'])
  await undo(page)
  await expect.poll(() => scripts(page)).toEqual(['data_variable', 'data_variable'])
  await expect.poll(() => variables('背景')).toContain('总分')

  // The boxes of the palette follow the program.
  const ticked = () => page.$$eval('.blockMonitorBox.ticked', boxes => boxes.length)
  // Counted beforehand because some boxes may be ticked already; only the one more after running
  // the block matters.
  const shown = await ticked()
  await dragOut(page, 'data_showvariable', { x: 1000, y: 600 })
  const show = await place(page, 'data_showvariable')
  await page.mouse.click(show.x, show.y)
  await expect.poll(ticked).toBe(shown + 1)
})

test('a message shows who sends it, and a chosen costume stays', async ({ service, open }) => {
  const page = await openProject(open, service)
  await dragOut(page, 'event_broadcast', { x: 1000, y: 300 })
  await choose(page, 'event_broadcast', '显示发送者')
  const marked = 'return vm.runtime.targets.filter(target => target.marked).map(target => target.getName())'
  // The filter runs over all targets, so the list also proves that 小猫 and the stage are not
  // marked.
  await expect.poll(() => run(page, marked)).toEqual(['小狗'])

  // After a run that has ended by itself the student chooses another costume; the stop leaves it.
  await run(page, 'vm.greenFlag()')
  await page.locator('::-p-text(造型)').click()
  await page.locator('::-p-text(可乐2)').click()
  const costume = 'return vm.editingTarget.currentCostume'
  // Costumes count from 0, so 1 is the second. Waiting for it here ensures the choice has reached
  // the program before the stop is tested.
  await expect.poll(() => run(page, costume)).toBe(1)
  await run(page, 'vm.stopAll()')
  expect(await run(page, costume)).toBe(1)
})
