import { randomFillSync } from 'node:crypto'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { crc32, deflateSync } from 'node:zlib'
import type { Frame, Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import { expect, picture, test } from '#test/harness/test'

/** The frame of the host page, as functions inside the page see it. */
declare const ide: IdePage

test('sprites and the stage get new pictures', { timeout: 180_000 }, async ({ service, open }) => {
  const { account } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-pictures-'))
  const page = await open(`test/pages/ide-host.html?token=${token}`, { before: watchCamera })
  const frame = await (await page.waitForSelector('iframe'))!.contentFrame()
  await page.waitForFunction(() => typeof ide === 'object' && ide.tavoIde)
  await press(frame, '造型')
  await selects(page, '可乐1')

  // A large picture is asked about, and stored smaller, with white where it was transparent.
  const drawing = join(folder, '我的画.final.png')
  writeFileSync(drawing, largePicture())
  const [chooser] = await Promise.all([page.waitForFileChooser(), add(frame, '上传造型')])
  await chooser.accept([drawing])
  await sees(frame, '素材文件太大，确定压缩素材后再使用？')
  await press(frame, '确认')
  await selects(page, '我的画')
  expect(await costumes(page)).toEqual(['可乐1', '可乐2', '我的画'])
  expect(await shownPicture(page)).toEqual({
    dataFormat: 'jpg',
    size: [960, 720],
    edges: ['ffffff', 'ffffff'],
  })

  // Of two photos the second is kept, as the mirror showed it, and the camera is let go.
  await add(frame, '拍照')
  const shutter = `::-p-xpath(//*[@role="dialog"]//button[normalize-space()="拍照"])`
  await frame.locator(shutter).click()
  await press(frame, '重拍')
  await frame.locator(shutter).click()
  await picture(page, 'costumes-photo')
  await press(frame, '保存')
  await selects(page, 'costume1')
  expect(await shownPicture(page)).toEqual({
    dataFormat: 'png',
    size: [960, 720],
    edges: ['0000ff', 'ff0000'],
  })
  expect(await frame.evaluate('cameraStates()')).toEqual(['ended'])

  // Sorted, the selected tile stays selected. What is deleted comes back at the end.
  const tile = (name: string) => frame.waitForSelector(`::-p-xpath(//button[span[text()="${name}"]])`)
  await (await tile('costume1'))!.hover()
  await page.mouse.down()
  const first = (await (await tile('可乐1'))!.boundingBox())!
  await page.mouse.move(first.x + 20, first.y + 40, { steps: 5 })
  await picture(page, 'costumes-sorting')
  await page.mouse.up()
  await expect.poll(() => costumes(page)).toEqual(['costume1', '可乐1', '可乐2', '我的画'])
  await selects(page, 'costume1')
  await frame.locator('::-p-xpath(//div[button[span[text()="costume1"]]]//button[@title="复制"])').click()
  await selects(page, 'costume2')
  expect(await costumes(page)).toEqual(['costume1', 'costume2', '可乐1', '可乐2', '我的画'])
  await frame.locator('[role=tab][aria-selected=true]').hover()
  await frame.locator('::-p-xpath(//div[button[span[text()="costume2"]]]/button[@aria-label="删除"])').click()
  await expect.poll(() => costumes(page)).toEqual(['costume1', '可乐1', '可乐2', '我的画'])
  await frame.locator('::-p-xpath(//header//button[normalize-space()="编辑"])').hover()
  await press(frame, '恢复删除的造型')
  await expect.poll(() => costumes(page)).toEqual(['costume1', '可乐1', '可乐2', '我的画', 'costume2'])
  await picture(page, 'costumes-tab')
  rmSync(folder, { recursive: true })
})

/** A camera that sees red to the left and blue to the right. The page's `cameraStates()` tells whether it is in use. */
function watchCamera(page: Page) {
  return page.evaluateOnNewDocument(() => {
    const tracks: MediaStreamTrack[] = []
    Object.assign(globalThis, { cameraStates: () => tracks.map(track => track.readyState) })
    if (!navigator.mediaDevices) return
    navigator.mediaDevices.getUserMedia = async constraints => {
      const { width, height } = constraints!.video as MediaTrackConstraintSet
      const scene = document.createElement('canvas')
      scene.width = (width as ConstrainULongRange).ideal!
      scene.height = (height as ConstrainULongRange).ideal!
      const context = scene.getContext('2d')!
      const stream = scene.captureStream(10)
      tracks.push(...stream.getTracks())
      setInterval(() => {
        context.fillStyle = '#f00'
        context.fillRect(0, 0, scene.width, scene.height)
        context.fillStyle = '#00f'
        context.fillRect(scene.width / 2, 0, scene.width, scene.height)
      }, 50)
      return stream
    }
  })
}

/** A PNG of 2000 by 1500 pixels and more than 1.5 MB: a stripe of noise, and nothing below it. */
function largePicture(): Buffer {
  const [width, height] = [2000, 1500]
  const row = 1 + width * 4
  const rows = Buffer.alloc(row * height)
  randomFillSync(rows, 0, row * 200)
  for (let y = 0; y < 200; y++) rows[y * row] = 0
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 6, 0, 0, 0])
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  const chunk = (type: string, data: Buffer) => {
    const body = Buffer.concat([Buffer.from(type), data])
    const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
    length.writeUInt32BE(data.length)
    check.writeUInt32BE(crc32(body))
    return Buffer.concat([length, body, check])
  }
  const start = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')
  return Buffer.concat([
    start,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

/** Presses the topmost button or entry with this text once it can be pressed. */
async function press(frame: Frame, text: string): Promise<void> {
  const pressed = `//*[self::button or self::li][normalize-space()="${text}"]`
  await frame.locator(`::-p-xpath((${pressed})[last()])`).setTimeout(30_000).click()
}

/** Opens the button that adds costumes and presses one of its entries. */
async function add(frame: Frame, entry: string): Promise<void> {
  await frame.locator('[aria-label=添加造型]').hover()
  await frame.locator(`[aria-label=${entry}]`).click()
}

async function sees(frame: Frame, text: string): Promise<void> {
  await frame.waitForFunction(wanted => document.body.innerText.includes(wanted), {}, text)
}

/** Waits until the edited target wears this costume, and its tile is the selected one. */
async function selects(page: Page, name: string): Promise<void> {
  await page.waitForFunction(
    wanted => {
      const { vm } = ide.store!.getState().scratchGui
      const { document } = ide as unknown as Window
      const tiles = [...document.querySelectorAll('[data-place=editor] [aria-pressed=true]')]
      const shown = vm!.editingTarget!.getCurrentCostume()!.name
      return shown === wanted && tiles.length === 1 && tiles[0]!.textContent!.endsWith(wanted)
    },
    {},
    name,
  )
}

const costumes = (page: Page) =>
  page.evaluate(() =>
    ide
      .store!.getState()
      .scratchGui.vm!.editingTarget!.getCostumes()
      .map(({ name }) => name),
  )

/** The picture that the edited target shows, as it is stored, with the colours of its lower corners. */
const shownPicture = (page: Page) =>
  page.evaluate(async () => {
    const vm = ide.store!.getState().scratchGui.vm!
    const { assetId, dataFormat, size } = vm.editingTarget!.getCurrentCostume()!
    const bitmap = await createImageBitmap(new Blob([vm.runtime.storage!.get(assetId!)!.data]))
    const canvas = new OffscreenCanvas(bitmap.width, bitmap.height)
    const context = canvas.getContext('2d')!
    context.drawImage(bitmap, 0, 0)
    const edges = [5, bitmap.width - 5].map(x =>
      [...context.getImageData(x, bitmap.height - 5, 1, 1).data.subarray(0, 3)]
        .map(part => (part > 250 ? 'ff' : part < 5 ? '00' : part.toString(16)))
        .join(''),
    )
    return { dataFormat, size, edges }
  })
