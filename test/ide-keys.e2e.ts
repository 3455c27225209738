/*
 * Sends real keys to the block editor and checks who receives them: the blocks, a text field, a
 * dialog or the stage. Each test opens its own page through openIde and acts with mouse and
 * keyboard, while run evaluates code inside the page, where vm and workspace are at hand, to
 * prepare a state or read the result. The focus is handed on from one step to the next, so a click
 * or a wait between two keys is often part of what is tested and cannot be moved.
 */
import type { Page } from 'puppeteer-core'
import { script } from '#ide/vm/test-kit/script'
import { control, dragOut, place, placeOf, press, pressButton, run, withMotion } from '#test/harness/blocks'
import { projectOpen } from '#test/harness/class-ide'
import { noDialog, sees } from '#test/harness/sign-in'
import { expect, type OpenOptions, test } from '#test/harness/test'

async function openIde(open: (path: string, options: OpenOptions) => Promise<Page>): Promise<Page> {
  const page = await open('static/ide/index.html', { before: withMotion })
  await projectOpen(page)
  return page
}

/** Runs a program that asks and waits. */
async function askForName(page: Page): Promise<void> {
  // JSON.stringify turns the XML into a string literal, as its quotes would otherwise break the
  // code sent to the page. The id 'program' has to be the same in the XML and in blockId.
  await run(
    page,
    `vm.blockListener({ type: 'create', blockId: 'program', xml: ${JSON.stringify(
      script([['event_whenflagclicked'], ['sensing_askandwait', { QUESTION: '你叫什么？' }]], 'program'),
    )} })`,
  )
  await press(page, '运行')
  await sees(page, '你叫什么？')
}

/**
 * The stage is one of the targets and is taken off: two targets mean one sprite.
 */
const sprites = (page: Page) => run<number>(page, 'return vm.runtime.targets.length - 1')

test('an undo among the blocks leaves what was typed in the fields', async ({ open }) => {
  const page = await openIde(open)
  const names = () =>
    page.$$eval('header input[type=text], [data-place=stage] ~ * input[type=text]', all =>
      all.map(input => (input as HTMLInputElement).value),
    )
  // Three clicks select the old name, so that typing replaces it.
  await page.locator('header input[type=text]').click({ count: 3 })
  await page.keyboard.type('跳舞')
  await page.keyboard.press('Enter')
  const typed = await names()
  expect(typed).toContain('跳舞')
  await dragOut(page, 'motion_movesteps', { x: 1000, y: 600 })
  const blocks = () => run(page, "return workspace.getBlocksByType('motion_movesteps').length")
  // Counted with the dragged block already there, so one undo has to bring it down by one.
  const before = Number(await blocks())
  await control(page, 'z')
  await expect.poll(blocks).toBe(before - 1)
  // With the focus outside the fields, three undos go further back than the single drag, and still
  // must not reach the typed text.
  for (const place of ['header', '[data-place=stage] canvas']) {
    await page.click(place)
    for (let time = 0; time < 3; time++) await control(page, 'z')
    await control(page, 'y')
    expect(await names(), place).toEqual(typed)
  }
})

test('Enter answers the questions of the editor, but deletes nothing; Space presses', async ({ open }) => {
  const page = await openIde(open)
  // Whoever holds the key that has opened a dialog answers nothing yet.
  const settled = () => new Promise(done => setTimeout(done, 500))

  await page.locator('[aria-label=删除]').click()
  await sees(page, '确认删除吗？')
  // Without this wait, an Enter ignored for coming too early would look like one ignored because
  // it would delete something.
  await settled()
  await page.keyboard.press('Enter')
  expect(await sprites(page)).toBe(1)
  expect(await page.$('[role=dialog]')).not.toBeNull()
  // The first Tab reaches the button that closes and the second the one that deletes, so the Space
  // below presses the latter.
  for (const reached of ['关闭', '删除']) {
    await page.keyboard.press('Tab')
    const focused = () => {
      const { activeElement: button } = document
      // A button that shows only an icon is known by its label, others by their text.
      return button!.ariaLabel ?? button!.textContent
    }
    expect(await page.evaluate(focused)).toBe(reached)
  }
  await page.keyboard.press('Space')
  await noDialog(page)
  expect(await sprites(page)).toBe(0)

  await page.locator('header button ::-p-text(编辑)').click()
  await page.locator('[role=menuitem] ::-p-text(重置项目)').click()
  await sees(page, '确认还原到项目初始状态？')
  await settled()
  await page.keyboard.press('Enter')
  expect(await page.$('[role=dialog]')).not.toBeNull()
  await press(page, '取消')
  await noDialog(page)

  await run(page, "customAlert('你好')")
  await sees(page, '你好')
  await settled()
  await page.keyboard.press('Enter')
  await noDialog(page)

  // Its box can be ticked by the keys.
  await pressButton(page, 'myBlocks', '制作新的积木')
  const box = await page.waitForSelector('[role=dialog] [type=checkbox]')
  await box!.focus()
  await page.keyboard.press('Space')
  expect(await box!.evaluate(input => (input as HTMLInputElement).checked)).toBe(true)
  await press(page, '完成')
})

// No field is clicked between the letters: the text and the focus both have to survive the change
// to the full page and back, or the answer would not be 'abc'.
test('half an answer is typed on when the stage fills the page, and afterwards', async ({ open }) => {
  const page = await openIde(open)
  await askForName(page)
  await page.keyboard.type('a')
  await press(page, '进入全屏')
  await page.keyboard.type('b')
  await press(page, '退出全屏')
  await page.keyboard.type('c')
  await page.keyboard.press('Enter')
  await expect.poll(() => run(page, "return vm.runtime.getOpcodeFunction('sensing_answer')()")).toBe('abc')
})

test('a Chinese word is typed to its end, wherever the editor listens to Enter and Escape', async ({
  open,
}) => {
  const page = await openIde(open)
  const input = await page.createCDPSession()
  // As on a Mac: the keys keep their names, and the Enter that ends the word may come after it.
  const key = (name: string) =>
    input.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: name, windowsVirtualKeyCode: 229 })
  // Works on whichever field has the focus when it is called, and leaves that field open with 猫 in
  // it.
  const typeCat = async (place: string) => {
    await page.waitForFunction(() => document.activeElement!.matches('input, textarea'))
    // Keeps hold of the field itself, so that its value can still be read if a key wrongly takes
    // the focus away.
    const field = await page.evaluateHandle(() => document.activeElement as HTMLInputElement)
    // The name of the focused element shows whether the field was left, the value whether the word
    // was changed.
    const state = () =>
      field.evaluate(({ value, ownerDocument }) => [ownerDocument.activeElement?.localName, value])
    const [name] = await state()
    await field.evaluate(field => field.select())
    // The unfinished word replaces the selected text, with the caret at 5, its end. Neither Enter
    // nor Escape may close the field on it.
    await input.send('Input.imeSetComposition', { text: 'm a o', selectionStart: 5, selectionEnd: 5 })
    await key('Enter')
    await key('Escape')
    expect(await state(), place).toEqual([name, 'm a o'])
    await input.send('Input.insertText', { text: '猫' })
    // This Enter comes after the word is in place, but still belongs to it and must not finish the
    // input.
    await key('Enter')
    expect(await state(), place).toEqual([name, '猫'])
  }

  await dragOut(page, 'looks_sayforsecs', { x: 900, y: 300 })
  // A piece of code for the page, looked up anew in each call that contains it.
  const say = "workspace.getBlocksByType('looks_sayforsecs')[0]"
  const { x, y } = await placeOf(page, `${say}.getInputTargetBlock('MESSAGE').getSvgRoot()`)
  await page.mouse.click(x, y)
  await typeCat('a text among the blocks')
  // An ordinary Enter, outside any composition, does finish the input and puts the text into the
  // block.
  await page.keyboard.press('Enter')
  expect(await run(page, `return ${say}.getInputTargetBlock('MESSAGE').getFieldValue('TEXT')`)).toBe('猫')
  // An empty comment is still a comment: it gives the block the icon whose bubble the next line
  // opens.
  await run(page, `${say}.setCommentText('')`)
  await run(page, `${say}.getIcon('comment').setBubbleVisible(true)`)
  await page.locator('foreignObject textarea').click()
  await typeCat('a comment')
  await pressButton(page, 'myBlocks', '制作新的积木')
  await typeCat("a new block's name")
  await press(page, '完成')

  await askForName(page)
  await press(page, '进入全屏')
  await typeCat('an answer')
  await press(page, '退出全屏')
})

test('after a run, and beside another sprite, the keys are back among the blocks', async ({ open }) => {
  const page = await openIde(open)
  const waits = () => run(page, "return workspace.getBlocksByType('control_wait').length")
  const before = await waits()
  await dragOut(page, 'control_wait', { x: 1000, y: 600 })
  // The program is stopped once by the button and once by the notice about the locked blocks. The
  // undo and redo after each leave the dragged block in place for the next round.
  for (const way of ['停止', '运行中，不可编辑积木，点击停止']) {
    await press(page, '运行')
    await press(page, way)
    await control(page, 'z')
    await expect.poll(waits, { message: way }).toBe(before)
    await control(page, 'y')
    await expect.poll(waits).toBe(Number(before) + 1)
  }
  await press(page, '进入全屏')
  await press(page, '退出全屏')
  await control(page, 'z')
  await expect.poll(waits).toBe(before)

  const { x, y } = await place(page, 'control_wait')
  // The right click picks the block and opens its menu; Escape closes the menu, so that the copy
  // goes to the block.
  await page.mouse.click(x, y, { button: 'right' })
  await page.keyboard.press('Escape')
  await control(page, 'c')
  await page.locator('[aria-pressed] ::-p-text(背景)').click()
  await control(page, 'v')
  // The workspace now shows the blocks of the backdrop, where the pasted one has to be the only
  // one of its kind.
  await expect.poll(waits).toBe(1)
})
