import type { Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import { expect, picture, test } from '#test/harness/test'

/** Runs in the page, with the blocks, the palette and the VM at hand. */
const run = <T = unknown>(page: Page, code: string): Promise<T> =>
  page.evaluate(`(() => {
  const workspace = Blockly.getMainWorkspace()
  const palette = workspace.getToolbox()
  const flyout = workspace.getFlyout().getWorkspace()
  const { vm } = store.getState().scratchGui
  ${code}
})()`) as Promise<T>

/** The first project is there, and its palette drawn. */
async function ready(page: Page) {
  await page.waitForFunction(() => (globalThis as unknown as IdePage).tavoIde)
}

interface Point {
  x: number
  y: number
}

const placeOf = (page: Page, element: string): Promise<Point> =>
  run(page, `const { x, y } = ${element}.getBoundingClientRect(); return { x: x + 4, y: y + 4 }`)

/** The words of a block in the scripts, or of one in the palette, which is scrolled to it. */
async function place(page: Page, opcode: string, from: 'workspace' | 'flyout' = 'workspace') {
  const block = `${from}.getBlocksByType('${opcode}').at(-1)`
  if (from === 'flyout')
    await run(page, `palette.setFlyoutScrollPos(Math.max(0, ${block}.getRelativeToSurfaceXY().y - 100))`)
  return placeOf(
    page,
    `${block}.getSvgRoot().querySelector(':scope > .blocklyLabelField, :scope > g > text')`,
  )
}

async function drag(page: Page, from: Point, to: Point) {
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(from.x + 12, from.y + 2, { steps: 2 })
  await page.mouse.move(to.x, to.y, { steps: 6 })
  await page.mouse.up()
}

const dragOut = async (page: Page, opcode: string, to: Point) =>
  drag(page, await place(page, opcode, 'flyout'), to)

/** Presses a button of the palette. */
async function pressButton(page: Page, category: string, text: string) {
  await run(page, `palette.setFlyoutScrollPos(palette.getCategoryPositionById('${category}'))`)
  const { x, y } = await placeOf(
    page,
    `[...document.querySelectorAll('.blocklyFlyoutButton')].find(({ textContent }) => textContent === '${text}')`,
  )
  await page.mouse.click(x + 20, y + 10)
  await page.waitForSelector('[role=dialog]')
}

/** Else blocks would lie a frame behind, and the pointer would miss them. */
const withMotion = (page: Page) =>
  page.emulateMediaFeatures([{ name: 'prefers-reduced-motion', value: 'no-preference' }])

test('scripts are built, run and kept', async ({ open }) => {
  const page = await open('static/ide/index.html', {
    screen: [1920, 1080],
    size: [1500, 900],
    before: withMotion,
  })
  await ready(page)
  await run(page, 'workspace.clear()')
  await dragOut(page, 'event_whenflagclicked', { x: 1000, y: 300 })
  await dragOut(page, 'motion_movesteps', { x: 1004, y: 348 })
  const steps = await placeOf(page, `workspace.getBlocksByType('math_number')[0].getSvgRoot()`)
  await page.mouse.click(steps.x + 6, steps.y + 6)
  await page.keyboard.type('120')
  await expect.poll(() => run(page, 'return vm.editingTarget.blocks.toXML()')).toContain('>120<')
  await run(page, 'vm.greenFlag()')
  await expect.poll(() => run(page, 'return vm.editingTarget.x')).toBe(120)
  await picture(page, 'workspace-script')
  const x = await place(page, 'motion_xposition', 'flyout')
  await page.mouse.click(x.x, x.y)
  await page.waitForFunction(() => document.querySelector('.blockValue')?.textContent === '120')
  await picture(page, 'workspace-value')

  await pressButton(page, 'variables', '建立一个变量')
  await picture(page, 'workspace-prompt')
  await page.keyboard.type('分数')
  await page.locator('::-p-text(仅适用于当前角色)').click()
  await page.keyboard.press('Enter')
  await page.waitForFunction(() => !document.querySelector('[role=dialog]'))
  await pressButton(page, 'myBlocks', '制作新的积木')
  await picture(page, 'workspace-make')
})
