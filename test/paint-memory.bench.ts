import type { Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import { pressInMenu } from './harness/action-menu'
import { closeSharedBrowser, sharedBrowser } from './harness/browser'
import { projectOpen } from './harness/class-ide'
import { PaintDialog } from './harness/paint'

/** The page, as functions inside it see it. */
declare const ide: IdePage

const strokes = 300
/** What the strokes may take, and what may be left of it when the board has closed, in MB. */
const [allowance, rest] = [60, 10]

/** What a long drawing takes of the memory. */
export default async function paintMemory(): Promise<{ name: string; ratio: number; limit: number }[]> {
  const figures: { name: string; ratio: number; limit: number }[] = []
  const page = await (await sharedBrowser()).newPage()
  try {
    await page.setViewport({ width: 1280, height: 800 })
    await page.goto('http://127.0.0.1/static/ide/index.html')
    await projectOpen(page)
    await page.evaluate(() => Object.assign(globalThis, { ide: globalThis }))
    await page.locator('::-p-xpath(//button[normalize-space()="造型"])').click()
    const paint = new PaintDialog(page, page.mainFrame())
    for (const [kind, costume] of [
      ['vector', '造型1'],
      ['painted', '造型2'],
      ['photo', '照片'],
    ] as const) {
      if (kind === 'photo') await page.evaluate(addPhoto, costume)
      else await pressInMenu(page, '[aria-label=添加造型]', '空白画布')
      // All that an open board needs is there, and its scripts have run.
      await paint.open(costume)
      if (kind === 'painted') await paint.press('转换为位图')
      await paint.press('画笔')
      await page.evaluate(draw, 10)
      const before = await memory(page)
      await page.evaluate(draw, strokes)
      const drawn = await memory(page)
      await paint.save()
      const closed = await memory(page)
      const add = (what: string, grown: number, allowed: number) =>
        figures.push({
          name: `${what} (${Math.round(grown)} MB), against ${allowed} MB`,
          ratio: grown / allowed,
          limit: 1,
        })
      add(`${strokes} strokes on a ${kind} board`, drawn - before, allowance)
      add(`the same, once the board has closed`, closed - before, rest)
    }
  } finally {
    await page.close()
    await closeSharedBrowser()
  }
  return figures
}

/** Objects and pixels that the page holds, in MB. */
async function memory(page: Page): Promise<number> {
  const session = await page.createCDPSession()
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize, ...rest } = await session.send('Runtime.getHeapUsage')
  await session.detach()
  const { embedderHeapUsedSize = 0, backingStorageSize = 0 } = rest as Record<string, number>
  return (usedSize + embedderHeapUsedSize + backingStorageSize) / 2 ** 20
}

/** Runs in the page: adds a picture in which no two places are alike. */
async function addPhoto(name: string): Promise<void> {
  const canvas = new OffscreenCanvas(960, 720)
  const context = canvas.getContext('2d')!
  const pixels = context.createImageData(960, 720)
  pixels.data.forEach((_, index, data) => {
    data[index] = index % 4 === 3 ? 255 : (index / 9000 + 16 * Math.random()) % 256
  })
  context.putImageData(pixels, 0, 0)
  const data = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer())
  const { vm } = ide.store!.getState().scratchGui
  const id = vm!.runtime.storage!.cache('ImageBitmap', 'png', data)
  await vm!.addCostume(`${id}.png`, { name, rotationCenterX: 480, rotationCenterY: 360, bitmapResolution: 1 })
}

/**
 * Runs in the page: a hand that scribbles all over the board, each time from another place. Meanwhile somebody looks
 * for unsaved work.
 */
async function draw(count: number): Promise<void> {
  const canvas = document.querySelector('[role=dialog] canvas')!
  const { x, y, width, height } = canvas.getBoundingClientRect()
  const fire = (type: string, clientX: number, clientY: number) =>
    canvas.dispatchEvent(
      new PointerEvent(type, { pointerId: 1, buttons: 1, clientX, clientY, bubbles: true }),
    )
  for (let stroke = 0; stroke < count; stroke++) {
    const [left, top] = [(stroke * 0.382) % 0.8, (stroke * 0.237) % 0.8]
    const place = (step: number) =>
      [
        x + width * (left + step / 100),
        y + height * (top + 0.1 + 0.08 * Math.sin(step / 3 + stroke)),
      ] as const
    fire('pointerdown', ...place(0))
    for (let step = 1; step < 20; step++) fire('pointermove', ...place(step))
    fire('pointerup', ...place(20))
    await new Promise(requestAnimationFrame)
    if (stroke % 5 === 0) await ide.store!.getState().scratchGui.vm!.finishPictures()
  }
}
