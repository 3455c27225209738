import type { Frame, Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import type { PaintState } from '#ide/gui/paint/paint-state'
import type { RenderWebGL } from '#ide/render/renderer'
import { ideOf } from './class-ide'
import type { OpenOptions } from './test'

/** The frame of the host page, as functions inside the page see it. */
declare const ide: IdePage

export type Point = [x: number, y: number]

/** The open editor, by the words and places that a child sees. */
export class PaintDialog {
  constructor(
    readonly page: Page,
    readonly frame: Frame,
  ) {}

  /** Presses "绘制" at a costume. */
  ask(costume: string): Promise<void> {
    const tile = `//div[button[span[text()="${costume}"]]]`
    return this.frame.locator(`::-p-xpath(${tile}//button[@title="绘制"])`).click()
  }

  async open(costume: string): Promise<void> {
    await this.ask(costume)
    await this.page.waitForFunction(
      () =>
        (ide.store!.getState() as unknown as { scratchPaint?: PaintState }).scratchPaint?.undoState
          .pointer === 0,
    )
    await this.frame.evaluate(() => Promise.all(document.getAnimations().map(({ finished }) => finished)))
  }

  async save(): Promise<void> {
    await this.press('保存')
    await this.frame.waitForSelector('[role=dialog][aria-label=画板]', { hidden: true })
  }

  /** Presses the topmost button with this text or label. */
  async press(name: string): Promise<void> {
    const named = `[normalize-space()="${name}" or @aria-label="${name}" or @title="${name}"]`
    const xpath = `::-p-xpath((//button${named}[not(@disabled)])[last()])`
    // A locator would wait for several frames each time, and there are hundreds of presses.
    await (await this.frame.waitForSelector(xpath))!.click()
  }

  /** Where a point of the board is on the page. */
  async #places(points: Point[]): Promise<Point[]> {
    const canvas = (await this.frame.waitForSelector('[role=dialog] canvas'))!
    const { x, y, width } = (await canvas.boundingBox())!
    return points.map(point => [x + (point[0] * width) / 960, y + (point[1] * width) / 960])
  }

  async hover(point: Point): Promise<void> {
    const [place] = await this.#places([point])
    await this.page.mouse.move(...place!)
  }

  /** Draws, or presses when there is only one point; in board units. */
  async draw(...points: Point[]): Promise<void> {
    const [first, ...others] = await this.#places(points)
    await this.page.mouse.move(...first!)
    await this.page.mouse.down()
    for (const place of others) await this.page.mouse.move(...place, { steps: 5 })
    await this.page.mouse.up()
  }

  /** The same in one go, while the page has no time for it. */
  async drawQuickly(...points: Point[]): Promise<void> {
    const [first, ...others] = await this.#places(points)
    await this.page.mouse.move(...first!)
    await this.page.mouse.down()
    await this.frame.$eval('[role=dialog] canvas', canvas => {
      const wait = () => {
        const end = performance.now() + 300
        while (performance.now() < end);
      }
      canvas.addEventListener('pointermove', wait, { once: true })
    })
    await Promise.all(others.map(place => this.page.mouse.move(...place)))
    await this.page.mouse.up()
  }

  state(): Promise<{
    count: number
    fillColor?: string | null
    pointer: number
    entries: number
    format: string
  }> {
    return this.page.evaluate(() => {
      const { selection, undoState, format } = (
        ide.store!.getState() as unknown as { scratchPaint: PaintState }
      ).scratchPaint
      const { count, colors } = selection
      const { pointer, count: entries } = undoState
      return { count, fillColor: colors.fillColor, pointer, entries, format }
    })
  }

  /** All that is seen on the board. */
  picture(): Promise<string> {
    return this.frame.$eval('[role=dialog] canvas', async canvas => {
      await new Promise(requestAnimationFrame)
      return canvas.toDataURL()
    })
  }
}

/** Opens the IDE on the costumes of its sprite. */
export async function openCostumes(
  query: string,
  open: (path: string, options: OpenOptions) => Promise<Page>,
): Promise<{ page: Page; frame: Frame }> {
  const page = await open(`test/pages/ide-host.html?${query}`, {
    // The library's guide has been seen.
    before: page => page.evaluateOnNewDocument(() => localStorage.setItem('library_guide', 'true')),
  })
  const frame = await ideOf(page)
  await frame.locator('::-p-xpath(//button[normalize-space()="造型"])').click()
  return { page, frame }
}

/** Lets functions inside a class window see its IDE, as those inside the host page do. */
export const showIde = (window: Page) =>
  window.evaluate(() => {
    const { contentWindow } = document.querySelector<HTMLIFrameElement>('#ideIframe')!
    Object.assign(globalThis, { ide: contentWindow })
  })

/** The costume that the edited sprite wears, as the project keeps it. */
export const costume = (page: Page) =>
  page.evaluate(() => {
    const { vm } = ide.store!.getState().scratchGui
    const worn = vm!.editingTarget!.getCurrentCostume()!
    const { name, assetId, dataFormat: format, size, rotationCenterX, rotationCenterY } = worn
    return { name, assetId, format, size: [...size!], rotationCenterX, rotationCenterY }
  })

/** What the stage shows at points of the board: the sprite stands in its middle. */
export const stageColors = (page: Page, points: Point[]) =>
  page.evaluate(points => {
    const renderer = ide.store!.getState().scratchGui.vm!.runtime.renderer as unknown as RenderWebGL
    const { clientWidth, clientHeight } = renderer.canvas
    return points.map(([x, y]) => {
      const { color } = renderer.extractColor((x / 960) * clientWidth, (y / 720) * clientHeight, 2)
      return [color.r, color.g, color.b].map(part => part.toString(16).padStart(2, '0')).join('')
    })
  }, points)
