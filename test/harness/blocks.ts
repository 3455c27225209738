import type { Frame, KeyInput, Page } from 'puppeteer-core'
import { waitFor } from './app'

/** The page or frame of a block IDE. */
export type Ide = Page | Frame

export interface Point {
  x: number
  y: number
}

/** Runs in the IDE, with the blocks, the palette and the VM at hand. */
export const run = <T = unknown>(ide: Ide, code: string): Promise<T> =>
  ide.evaluate(`(() => {
  const workspace = Blockly.getMainWorkspace()
  const palette = workspace.getToolbox()
  workspace.getFlyout().drawWhile()
  const flyout = workspace.getFlyout().getWorkspace()
  const { vm } = store.getState().scratchGui
  ${code}
})()`) as Promise<T>

const pageOf = (ide: Ide): Page => ('mouse' in ide ? ide : ide.page())

/** Blocks move a frame after their program has changed; pages that are not shown have no frames. */
export const drawn = (ide: Ide) =>
  ide.evaluate(
    () =>
      new Promise<void>(done => {
        requestAnimationFrame(() => requestAnimationFrame(() => done()))
        setTimeout(done, 500)
      }),
  )

/** Where an element stands in the window, a little inside it. */
export async function placeOf(ide: Ide, element: string): Promise<Point> {
  await drawn(ide)
  const { x, y } = await run<Point>(
    ide,
    `const { x, y } = ${element}.getBoundingClientRect(); return { x, y }`,
  )
  const frame = 'mouse' in ide ? null : await (await ide.frameElement())?.boundingBox()
  return { x: x + (frame?.x ?? 0) + 4, y: y + (frame?.y ?? 0) + 4 }
}

/** The words of a block in the scripts, or of one in the palette, which is scrolled to it. */
export async function place(ide: Ide, opcode: string, from: 'workspace' | 'flyout' = 'workspace') {
  const block = `${from}.getBlocksByType('${opcode}').at(-1)`
  // The palette is drawn a piece at a time.
  await waitFor(opcode, () => run(ide, `return ${block} !== undefined`))
  if (from === 'flyout')
    await run(ide, `palette.setFlyoutScrollPos(Math.max(0, ${block}.getRelativeToSurfaceXY().y - 100))`)
  return placeOf(ide, `${block}.getSvgRoot().querySelector(':scope > .blocklyLabelField, :scope > g > text')`)
}

export async function drag(ide: Ide, from: Point, to: Point) {
  const { mouse } = pageOf(ide)
  await mouse.move(from.x, from.y)
  await mouse.down()
  await mouse.move(from.x + 12, from.y + 2, { steps: 2 })
  await mouse.move(to.x, to.y, { steps: 6 })
  await mouse.up()
}

export const dragOut = async (ide: Ide, opcode: string, to: Point) =>
  drag(ide, await place(ide, opcode, 'flyout'), to)

export async function control(ide: Ide, key: KeyInput) {
  const { keyboard } = pageOf(ide)
  await keyboard.down('Control')
  await keyboard.press(key)
  await keyboard.up('Control')
}

/** Presses what has this name. */
export const press = (ide: Ide, name: string) => ide.locator(`::-p-aria(${name})`).click()

/** Presses a button of the palette, twice as children do. */
export async function pressButton(ide: Ide, category: string, text: string) {
  await run(ide, `palette.setFlyoutScrollPos(palette.getCategoryPositionById('${category}'))`)
  const { x, y } = await placeOf(
    ide,
    `[...document.querySelectorAll('.blocklyFlyoutButton')].find(({ textContent }) => textContent === '${text}')`,
  )
  await pageOf(ide).mouse.click(x + 20, y + 10, { count: 2, delay: 60 })
  await ide.waitForSelector('[role=dialog]')
}

/** Else blocks would lie a frame behind, and the pointer would miss them. */
export const withMotion = (page: Page) =>
  page.emulateMediaFeatures([{ name: 'prefers-reduced-motion', value: 'no-preference' }])
