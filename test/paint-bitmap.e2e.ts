import type { ElementHandle, Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import { pressInMenu } from '#test/harness/action-menu'
import { press } from '#test/harness/blocks'
import { costume, openCostumes, PaintDialog, type Point, stageColors } from '#test/harness/paint'
import { sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** The frame of the host page, as functions inside the page see it. */
declare const ide: IdePage

const blue = '4c7dff'
const green = '1fbf7a'

test('a child paints on pictures', async ({ service, open }) => {
  const { account, assets, materials } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  const { page, frame } = await openCostumes(`token=${token}`, open)
  const paint = new PaintDialog(page, frame)

  // Painted, taken back and done again; every new pixel is whole.
  await paint.open('可乐1')
  const untouched = await paint.picture()
  await paint.press('画笔')
  await paint.draw([100, 100], [200, 100], [250, 160])
  await paint.press('圆形')
  await paint.draw([200, 200], [300, 300])
  await paint.press('矩形')
  await paint.press('空心')
  await paint.draw([600, 100], [700, 200])
  await paint.press('填充')
  await paint.press('颜色')
  await paint.press(`#${green}`)
  await page.keyboard.press('Escape')
  await paint.draw([650, 150])
  await picture(page, 'bitmap-painted')
  const painted = await paint.picture()
  for (let step = 0; step < 4; step++) await paint.press('撤销')
  await expect.poll(() => paint.picture()).toBe(untouched)
  for (let step = 0; step < 4; step++) await paint.press('重做')
  await expect.poll(() => paint.picture()).toBe(painted)
  await paint.save()
  const places: Point[] = [
    [150, 100],
    [250, 250],
    [600, 150],
    [650, 150],
  ]
  expect(await stageColors(page, places)).toEqual([blue, blue, blue, green])
  const alphas = await alphasOf(page, pixel => pixel.y < 100 || pixel.x < 200)
  expect(alphas).toEqual([0, 255])

  // A part is cut out, moved and turned a quarter to the right. It is saved where it was shown, though it still floats.
  await paint.open('可乐1')
  await paint.press('选择')
  await paint.draw([80, 80], [270, 175])
  await paint.draw([175, 130], [450, 550])
  await paint.draw([450, 480], [550, 550])
  await picture(page, 'bitmap-floating')
  await paint.save()
  await picture(page, 'bitmap-stage')
  const turned = await stageColors(page, [
    [480, 490],
    [480, 560],
    [400, 520],
    [150, 100],
  ])
  expect(turned.map(color => color === blue)).toEqual([true, true, false, false])

  // A colour is taken out of the picture.
  await paint.open('可乐1')
  await paint.press('颜色')
  await paint.press('吸取颜色')
  await paint.hover([250, 250])
  await frame.waitForSelector('canvas[style*=border-color]')
  await picture(page, 'bitmap-loupe')
  await paint.draw([250, 250])
  await paint.press('画笔')
  await paint.draw([800, 600], [850, 600])
  await paint.save()
  expect(await stageColors(page, [[820, 600]])).toEqual([blue])

  // A picture of the library floats until something beside it is pressed.
  const photo = await page.evaluate(() => {
    const canvas = document.createElement('canvas')
    canvas.width = canvas.height = 80
    const context = canvas.getContext('2d')!
    context.fillStyle = '#ff0000'
    context.fillRect(0, 0, 80, 80)
    return canvas.toDataURL().split(',')[1]!
  })
  assets.put('red.png', Buffer.from(photo, 'base64'))
  const red = { title: '红色', type: 'CHARACTER', cover_url: 'red.png', material_url: 'red.png' }
  materials.addTag('characters', '照片', [{ ...red, json: '[80, 80]' }])
  await paint.open('可乐1')
  for (const button of ['添加素材', '照片', '红色', '确定']) await paint.press(button)
  await expect.poll(() => paint.state()).toMatchObject({ count: 1, pointer: 1 })
  await paint.draw([480, 360], [800, 360])
  await paint.draw([800, 100])
  expect(await paint.state()).toMatchObject({ count: 0, format: 'BITMAP' })
  await paint.save()
  expect(await stageColors(page, [[800, 360]])).toEqual(['ff0000'])

  // Saved at once, the next one is there, too.
  await paint.open('可乐1')
  for (const button of ['添加素材', '照片', '红色', '确定', '保存']) await paint.press(button)
  await frame.waitForSelector('[role=dialog][aria-label=画板]', { hidden: true })
  expect(await stageColors(page, [[480, 360]])).toEqual(['ff0000'])

  // Opened again before its picture has been stored, the costume shows it all the same.
  await paint.open('可乐1')
  await paint.press('画笔')
  await paint.draw([50, 650], [150, 650])
  const latest = await paint.picture()
  await frame.evaluate(() => {
    const { toBlob } = HTMLCanvasElement.prototype
    HTMLCanvasElement.prototype.toBlob = function (...how) {
      HTMLCanvasElement.prototype.toBlob = toBlob
      setTimeout(() => toBlob.apply(this, how), 1000)
    }
  })
  await paint.save()
  await paint.open('可乐1')
  await expect.poll(() => paint.picture()).toBe(latest)
  await paint.save()

  // All erased, the sprite shows nothing, and can be painted on again.
  await paint.open('可乐2')
  await paint.press('橡皮擦')
  await frame.locator('::-p-xpath(//label[starts-with(., "橡皮粗细")]/input)').click()
  await page.keyboard.press('End')
  await paint.draw([350, 300], [620, 300], [620, 370], [350, 370], [350, 450], [620, 450])
  await paint.save()
  await expect.poll(() => costume(page)).toMatchObject({ size: [1, 1], rotationCenterX: 0 })
  expect(await alphasOf(page, () => true)).toEqual([0])
  await paint.open('可乐2')
  await paint.save()

  // The stage scales its picture, and a stroke on that changes nothing else.
  await frame.locator('::-p-xpath(//button[span[text()="背景"]])').click()
  const scene: Point[] = [60, 330, 900].flatMap(x => [40, 250, 420, 560, 690].map((y): Point => [x, y]))
  const before = await stageColors(page, scene)
  await paint.open('默认场景')
  await paint.press('画笔')
  await paint.draw([480, 100], [520, 100])
  await paint.save()
  await expect.poll(() => costume(page)).toMatchObject({ size: [960, 720] })
  const parts = (color: string) => [0, 2, 4].map(start => Number.parseInt(color.slice(start, start + 2), 16))
  for (const [index, color] of (await stageColors(page, scene)).entries()) {
    const was = parts(before[index]!)
    const change = Math.max(...parts(color).map((part, index) => Math.abs(part - was[index]!)))
    expect(change, `at ${scene[index]}`).toBeLessThan(8)
  }

  // A backdrop is as large as the stage, however little is painted.
  await pressInMenu(frame, '[aria-label=添加背景]', '空白画布')
  await paint.open('背景1')
  await paint.press('转换为位图')
  await expect.poll(() => paint.state()).toMatchObject({ format: 'BITMAP' })
  await paint.press('画笔')
  await paint.draw([20, 20], [40, 40])
  await paint.save()
  await expect
    .poll(() => costume(page))
    .toMatchObject({ size: [960, 720], rotationCenterX: 480, rotationCenterY: 360 })
})

test('quick strokes keep their way, and a colour set with a finger is saved', async ({ open }) => {
  const { page, frame } = await openCostumes('', open)
  const paint = new PaintDialog(page, frame)
  const circle = Array.from({ length: 25 }, (_, index): Point => {
    const angle = (index / 24) * 2 * Math.PI
    return [480 + 250 * Math.cos(angle), 360 + 250 * Math.sin(angle)]
  })
  const colors = async () => [...new Set(await stageColors(page, circle))]
  await pressInMenu(frame, '[aria-label=添加造型]', '空白画布')
  for (const costume of ['可乐1', '造型1']) {
    await paint.open(costume)
    await paint.press('画笔')
    await paint.drawQuickly(...circle)
    await paint.save()
    expect(await colors(), costume).toEqual([blue])
  }

  // The browser takes a finger that slips downwards for a scrolling one, and breaks it off.
  await paint.open('造型1')
  await paint.press('选择')
  await paint.draw(circle[0]!)
  await paint.press('填充颜色')
  const slider = (await frame.waitForSelector(
    '::-p-xpath(//label[starts-with(., "颜色")]/input)',
  )) as ElementHandle<HTMLInputElement>
  const { x, y, width } = (await slider.boundingBox())!
  const handle = x + width * (await slider.evaluate(input => Number(input.value) / Number(input.max)))
  await page.touchscreen.touchStart(handle - 3, y + 5)
  for (let step = 1; step < 20; step++) await page.touchscreen.touchMove(handle - 3 * step, y + 5 + 4 * step)
  await page.touchscreen.touchEnd()
  await expect.poll(() => paint.state()).toMatchObject({ pointer: 1 })
  await paint.save()
  expect(await colors()).not.toContain(blue)
})

test('a drawing becomes a picture and a drawing again', async ({ service, open }) => {
  const { account } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  const { page, frame } = await openCostumes(`token=${token}`, open)
  const paint = new PaintDialog(page, frame)
  await pressInMenu(frame, '[aria-label=添加造型]', '空白画布')
  await paint.open('造型1')
  await paint.press('矩形')
  const thickness = '::-p-xpath(//label[starts-with(., "轮廓粗细")]/input)'
  await frame.locator(thickness).click()
  // The edges of an odd one would lie within pixels.
  const isOdd = await frame.$eval(thickness, slider => Number((slider as HTMLInputElement).value) % 2 === 1)
  if (isOdd) await page.keyboard.press('ArrowRight')
  await paint.draw([200, 200], [400, 350])
  await paint.save()
  // The outline is about 50 wide, half of it outside.
  const row: Point[] = Array.from({ length: 90 }, (_, index) => [150 + index, 275])
  /** Where the outline begins and ends, and the filling begins. */
  const look = async () => {
    const colors = await stageColors(page, row)
    return [colors.indexOf('3a3f5c'), colors.lastIndexOf('3a3f5c'), colors.indexOf(blue)]
  }
  const drawn = await look()
  expect(drawn[0]).toBeGreaterThan(0)
  // A drawing is seen finer than in pixels: one that the outline only touches may count or not.
  const isAsDrawn = async () => (await look()).every((place, index) => Math.abs(place - drawn[index]!) < 2)

  // Converted and saved at once, it is all there, and nothing has moved.
  await paint.open('造型1')
  await paint.press('转换为位图')
  await paint.save()
  await expect.poll(async () => (await costume(page)).format).toBe('png')
  expect(await isAsDrawn()).toBe(true)

  await paint.open('造型1')
  await paint.press('填充')
  await paint.draw([300, 275])
  await paint.press('转换为矢量图')
  await expect.poll(() => paint.state()).toMatchObject({ format: 'VECTOR', pointer: 1 })
  await paint.press('转换为位图')
  await expect.poll(() => paint.state()).toMatchObject({ format: 'BITMAP', pointer: 2 })
  for (const [button, format, pointer] of [
    ['撤销', 'VECTOR', 1],
    ['撤销', 'BITMAP', 0],
    ['重做', 'VECTOR', 1],
    ['重做', 'BITMAP', 2],
  ] as const) {
    await paint.press(button)
    expect(await paint.state()).toMatchObject({ format, pointer, entries: 3 })
  }
  await picture(page, 'bitmap-converted')
  await paint.press('撤销')
  await paint.save()
  expect(await isAsDrawn()).toBe(true)

  // Within a drawing it is a picture, which is there again when the costume is opened.
  await paint.open('造型1')
  await paint.press('选择')
  await paint.draw([300, 275])
  expect(await paint.state()).toMatchObject({ format: 'VECTOR', count: 1 })
  await page.keyboard.press('Delete')
  await paint.save()
  expect(await stageColors(page, row)).not.toContain('3a3f5c')

  // Other programs copy characters that no SVG may hold.
  await paint.open('造型1')
  await paint.press('文字')
  await paint.draw([300, 300])
  await page.keyboard.sendCharacter('你\u000b好')
  await paint.press('转换为位图')
  await expect.poll(() => paint.state()).toMatchObject({ format: 'BITMAP' })
})

// It leaves the browser without graphics for a while, so it is the last one.
test('when the browser takes the graphics away, what was painted stays', async ({ open }) => {
  const { page, frame } = await openCostumes('', open)
  const paint = new PaintDialog(page, frame)
  /** As the class page does every few seconds. */
  const look = () => page.evaluate(async () => void (await ide.tavoIde!.getProjectData({ auto: true })))
  const loseGraphics = async () => {
    await frame.$eval('[role=dialog] canvas', board => {
      const restored = new Promise(done => board.addEventListener('contextrestored', done))
      Object.assign(globalThis, { restored })
    })
    const browser = await page.browser().target().createCDPSession()
    // The browser does not answer.
    void browser.send('Browser.crashGpuProcess').catch(() => {})
    await frame.evaluate('restored')
  }
  const painted = () => alphasOf(page, ({ y }) => y < 120)

  // A host saves at once, before the page has heard of its canvases.
  await page.evaluate(() => {
    ide.tavoIde!.addListener('autoSaveLisener', () => void ide.tavoIde!.getProjectData({ auto: true }))
  })
  await paint.open('可乐1')
  await paint.press('画笔')
  await paint.draw([300, 650], [600, 650])
  await look()
  const before = await costume(page)
  await paint.draw([300, 100], [600, 100])
  const board = await paint.picture()
  await loseGraphics()
  await sees(frame, '系统资源不足')
  await press(frame, '确定')
  await expect.poll(() => paint.picture()).toBe(board)
  await look()
  expect(await painted()).toEqual([0, 255])
  expect((await costume(page)).size[1]).toBeGreaterThan(before.size[1]!)

  // No undo step has the pixels of a picture in a drawing.
  await paint.press('转换为矢量图')
  await look()
  const drawing = await costume(page)
  expect(drawing.format).toBe('svg')
  await loseGraphics()
  await paint.draw([300, 200], [600, 200])
  await look()
  await paint.save()
  expect(await costume(page)).toEqual(drawing)
})

/** Which alphas the worn costume has among the pixels asked for, which are counted on the board. */
const alphasOf = (page: Page, isWanted: (pixel: { x: number; y: number }) => boolean) =>
  page.evaluate(async test => {
    const { vm } = ide.store!.getState().scratchGui
    await Promise.all(vm!.pendingPictures)
    const { assetId, rotationCenterX, rotationCenterY } = vm!.editingTarget!.getCurrentCostume()!
    const bitmap = await createImageBitmap(new Blob([vm!.runtime.storage!.get(assetId!)!.data]))
    const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!
    context.drawImage(bitmap, 0, 0)
    const { data } = context.getImageData(0, 0, bitmap.width, bitmap.height)
    const isWanted = new Function(`return ${test}`)() as (pixel: { x: number; y: number }) => boolean
    const alphas = new Set<number>()
    for (let index = 0; index < data.length / 4; index++) {
      const x = (index % bitmap.width) + 480 - rotationCenterX!
      const y = Math.floor(index / bitmap.width) + 360 - rotationCenterY!
      if (isWanted({ x, y })) alphas.add(data[4 * index + 3]!)
    }
    return [...alphas].sort((one, other) => one - other)
  }, String(isWanted))
