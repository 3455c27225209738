import type { Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import type { RenderWebGL } from '#ide/render/renderer'
import { pressInMenu } from '#test/harness/action-menu'
import { costume, openCostumes, PaintDialog, type Point, stageColors } from '#test/harness/paint'
import { expect, picture, test } from '#test/harness/test'

/** The frame of the host page, as functions inside the page see it. */
declare const ide: IdePage

test('a child draws a costume, and goes on with it', async ({ service, open }) => {
  const { account, works } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  const { page, frame } = await openCostumes(`token=${token}`, open)
  const paint = new PaintDialog(page, frame)

  // Drawn, taken back and done again.
  await pressInMenu(frame, '[aria-label=添加造型]', '空白画布')
  await paint.open('造型1')
  // The text of a button stands in its middle.
  const offMiddle = await frame.$$eval('[role=dialog] button', buttons => {
    const button = buttons.find(({ textContent }) => textContent === '转换为位图')!
    const text = document.createRange()
    text.selectNodeContents(button)
    const middles = [button, text]
      .map(part => part.getBoundingClientRect())
      .map(box => box.y + box.height / 2)
    return Math.abs(middles[0]! - middles[1]!)
  })
  expect(offMiddle).toBeLessThan(1.5)
  const empty = await paint.picture()
  await paint.press('矩形')
  await paint.draw([200, 200], [400, 350])
  await paint.press('画笔')
  await paint.draw([500, 200], [560, 280], [640, 200])
  await paint.press('文字')
  await paint.draw([300, 500])
  await page.keyboard.type('你好')
  // The box that they are typed into is not seen.
  expect(await frame.$eval('textarea:focus', box => getComputedStyle(box).outlineStyle)).toBe('none')
  await picture(page, 'paint-typing')
  await page.keyboard.press('Escape')
  await paint.press('选择')
  await paint.draw([530, 240], [580, 440])
  await picture(page, 'paint-selected')
  await paint.press('橡皮擦')
  await paint.draw([180, 220], [220, 180])
  const drawn = await paint.picture()
  expect(await paint.state()).toMatchObject({ pointer: 5, entries: 6 })
  for (let step = 0; step < 5; step++) await paint.press('撤销')
  await expect.poll(() => paint.picture()).toBe(empty)
  for (let step = 0; step < 5; step++) await paint.press('重做')
  await expect.poll(() => paint.picture()).toBe(drawn)

  // The stage shows it where it was drawn, and so does the tile.
  const tile = () => frame.$eval('[aria-pressed=true] img', image => image.getAttribute('src'))
  const tileBefore = await tile()
  await paint.save()
  const [fill, corner, stroke, oldStroke] = await stageColors(page, [
    [300, 275],
    [205, 205],
    [610, 480],
    [560, 280],
  ])
  expect([fill, stroke]).toEqual(['4c7dff', '4c7dff'])
  expect([corner, oldStroke]).not.toContain('4c7dff')
  await expect.poll(tile).not.toBe(tileBefore)
  await picture(page, 'paint-stage')

  // Each of the three is an item of its own. What is undone is not written.
  const before = await costume(page)
  await paint.open('造型1')
  await paint.press('选择')
  const places: Point[] = [
    [300, 275],
    [610, 480],
    [320, 485],
  ]
  for (const [index, place] of places.entries()) {
    await paint.draw(place)
    expect(await paint.state()).toMatchObject({ count: 1 })
    await page.keyboard.press(index ? 'Delete' : 'Backspace')
  }
  await expect.poll(() => paint.picture()).toBe(empty)
  for (const _ of places) await paint.press('撤销')
  await paint.save()
  expect(await costume(page)).toEqual(before)

  // Five times in another colour, it has not moved.
  const outline = await stageOutline(page)
  expect(outline.length).toBeGreaterThan(1000)
  for (const color of ['#ff5c6c', '#1fbf7a', '#ffd34e', '#9b6bff', '#ff8fc7']) {
    await paint.open('造型1')
    await paint.draw([300, 275])
    await paint.press('填充颜色')
    await paint.press(color)
    if (color === '#ffd34e') await picture(page, 'paint-colors')
    await paint.save()
  }
  expect(await stageColors(page, [[300, 275]])).toEqual(['ff8fc7'])
  expect(await stageOutline(page)).toEqual(outline)

  // The same picture of the library lies there twice, and each takes one step back.
  await paint.open('造型1')
  for (const count of [1, 2]) {
    await paint.press('添加素材')
    for (const button of ['动物', '小狗', '确定']) await paint.press(button)
    await expect.poll(() => paint.state()).toMatchObject({ pointer: count, entries: count + 1 })
  }
  await picture(page, 'paint-material')
  await paint.press('撤销')
  await paint.press('重做')
  await paint.save()

  // The saved work has it all, to be painted on.
  const saved = await costume(page)
  await frame.locator('::-p-xpath(//header//button[normalize-space()="保存"])').click()
  await frame.waitForFunction(() => document.body.innerText.includes('保存成功'))
  const work = works.works.at(-1)!
  const again = await openCostumes(`token=${token}&file=${work.scratch_url}`, open)
  const reopened = new PaintDialog(again.page, again.frame)
  await reopened.open('造型1')
  await reopened.draw([300, 275])
  expect(await reopened.state()).toMatchObject({ count: 1, fillColor: '#ff8fc7' })
  await picture(again.page, 'paint-again')
  await reopened.save()
  expect(await costume(again.page)).toEqual(saved)
})

test('opening a costume changes nothing, and a new name is there at once', async ({ service, open }) => {
  const { account } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  const { page, frame } = await openCostumes(`token=${token}`, open)
  const paint = new PaintDialog(page, frame)
  await page.evaluate(async () => {
    const vm = ide.store!.getState().scratchGui.vm!
    const canvas = new OffscreenCanvas(60, 40)
    canvas.getContext('2d')!.fillRect(0, 0, 60, 40)
    const photo = new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer())
    // A mask and an odd view box: what a closing editor could lose or move.
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-5 3 50 40"><clipPath id="a"><path d="M0 5h20v20H0z"/></clipPath><g clip-path="url(#a)"><circle cx="20" cy="20" r="15" stroke="red" stroke-width="5"/></g></svg>`
    const pictures = [
      ['照片', 'ImageBitmap', 'jpg', photo],
      ['矢量', 'ImageVector', 'svg', new TextEncoder().encode(drawing)],
    ] as const
    for (const [name, type, format, bytes] of pictures) {
      const assetId = vm.runtime.storage!.cache(type, format, bytes)
      await vm.addCostume(`${assetId}.${format}`, { name })
    }
  })
  // A hasty hand zooms before the board is there.
  await frame.evaluate(() => {
    const hand = new MutationObserver(() => {
      document.querySelector<HTMLElement>('[role=dialog] [title=放大]')?.click()
      if (document.querySelector('[role=dialog] [title=矩形]')) hand.disconnect()
    })
    hand.observe(document, { childList: true, subtree: true })
  })
  for (const name of ['照片', '矢量', '可乐2']) {
    await frame.locator(`::-p-xpath(//button[span[text()="${name}"]])`).click()
    const before = await costume(page)
    expect(before.name).toBe(name)
    await paint.open(name)
    await picture(page, `paint-untouched-${name}`)
    await page.keyboard.press('Escape')
    await frame.waitForSelector('[role=dialog][aria-label=画板]', { hidden: true })
    expect(await costume(page)).toEqual(before)
  }

  await paint.open('可乐2')
  await frame.locator('[role=dialog] [aria-label=名字]').fill('可乐大王')
  // A press on the board takes the focus from the field.
  await paint.draw([20, 20])
  await frame.waitForSelector('::-p-xpath(//button[span[text()="可乐大王"]])')
  const named = await page.evaluate(() => {
    const { vm } = ide.store!.getState().scratchGui
    return JSON.stringify(vm!.editingTarget!.blocks._blocks)
  })
  expect(named).toContain('可乐大王')
  await paint.save()

  // A picture that is not there is not painted on, nor replaced by an empty one.
  await page.evaluate(() => {
    const { vm } = ide.store!.getState().scratchGui
    vm!.editingTarget!.getCurrentCostume()!.assetId = 'missing'
  })
  const missing = await costume(page)
  await paint.ask('可乐大王')
  await frame.waitForFunction(() => document.body.innerText.includes('图片打开失败，请重试'))
  await frame.waitForSelector('[role=dialog][aria-label=画板]', { hidden: true })
  await picture(page, 'paint-missing')
  expect(await costume(page)).toEqual(missing)
})

test('the tools do what a hand means', async ({ service, open }) => {
  const { account } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  const { page, frame } = await openCostumes(`token=${token}`, open)
  const paint = new PaintDialog(page, frame)
  const chooseColor = async (color: string) => {
    await paint.press('填充颜色')
    await paint.press(color)
    await page.keyboard.press('Escape')
  }
  await pressInMenu(frame, '[aria-label=添加造型]', '空白画布')
  await paint.open('造型1')

  // The inside of a ring takes the colour, once, also where the ring lies on something larger.
  await paint.press('画笔')
  await paint.draw([150, 300], [250, 200], [350, 300], [250, 400], [150, 300], [160, 290])
  await paint.press('矩形')
  await paint.draw([500, 100], [900, 600])
  await paint.press('画笔')
  await chooseColor('#ff5c6c')
  await paint.draw([600, 300], [700, 200], [800, 300], [700, 400], [600, 300], [610, 290])
  await paint.press('填充')
  await chooseColor('#1fbf7a')
  for (const place of [
    [250, 300],
    [700, 300],
    [50, 50],
  ] as Point[])
    await paint.draw(place)
  expect(await paint.state()).toMatchObject({ pointer: 5, entries: 6 })
  await chooseColor('#ffd34e')
  await paint.draw([250, 300])
  // Its ends need not quite meet.
  await paint.press('画笔')
  await paint.draw([100, 550], [200, 450], [300, 550], [200, 650], [112, 562])
  await paint.press('填充')
  await paint.draw([200, 550])
  await picture(page, 'paint-rings')

  // Whoever takes a drawing tool lets go of what was selected: neither a colour nor Delete is for it any more.
  await paint.press('选择')
  await paint.draw([520, 580])
  expect(await paint.state()).toMatchObject({ count: 1, pointer: 8 })
  await paint.press('复制')
  await paint.press('粘贴')
  expect(await paint.state()).toMatchObject({ count: 1, pointer: 9 })
  await paint.press('撤销')
  await paint.draw([520, 580])
  await paint.press('橡皮擦')
  await chooseColor('#9b6bff')
  await page.keyboard.press('Delete')
  expect(await paint.state()).toMatchObject({ count: 0, pointer: 8 })
  await paint.draw([240, 300], [260, 300])

  // The keys take back what was drawn, not the name that was typed before.
  await frame.locator('[role=dialog] [aria-label=名字]').fill('小花')
  await paint.press('橡皮擦')
  await page.keyboard.down('Control')
  await page.keyboard.press('z')
  expect(await paint.state()).toMatchObject({ pointer: 8 })
  await page.keyboard.press('y')
  await page.keyboard.up('Control')
  expect(await paint.state()).toMatchObject({ pointer: 9 })

  // Without a name it keeps its old one.
  await frame.locator('[role=dialog] [aria-label=名字]').fill(' ')
  await paint.save()
  expect((await costume(page)).name).toBe('小花')
  const places: Point[] = [
    [250, 240],
    [250, 300],
    [700, 300],
    [600, 295],
    [520, 580],
    [200, 550],
  ]
  const colors = await stageColors(page, places)
  expect(colors.toSpliced(1, 1)).toEqual(['ffd34e', '1fbf7a', 'ff5c6c', '4c7dff', 'ffd34e'])
  expect(colors[1]).not.toBe('ffd34e')
})

test('hasty presses, no colour and a smaller window take nothing away', async ({ open }) => {
  const { page, frame } = await openCostumes('', open)
  const paint = new PaintDialog(page, frame)
  const pressTwice = (name: string) =>
    frame.locator(`::-p-xpath(//button[normalize-space()="${name}"])`).click({ count: 2 })
  await pressInMenu(frame, '[aria-label=添加造型]', '空白画布')
  await paint.open('造型1')

  // Whoever has chosen no colour sees what is drawn all the same.
  await pressTwice('填充颜色')
  await paint.press('无颜色')
  await page.keyboard.press('Escape')
  await paint.press('画笔')
  await paint.draw([100, 100], [300, 100])
  await paint.press('轮廓颜色')
  await paint.press('无颜色')
  await page.keyboard.press('Escape')
  await paint.press('圆形')
  await paint.draw([400, 50], [600, 150])
  await pressTwice('转换为位图')
  await expect.poll(() => paint.state()).toMatchObject({ format: 'BITMAP', pointer: 3 })
  await paint.press('画笔')
  await paint.draw([100, 200], [300, 200])
  await paint.press('矩形')
  await paint.draw([100, 300], [300, 400])

  // The second press misses the place of the first, which is empty yet.
  await paint.press('文字')
  await paint.draw([500, 300])
  await paint.draw([490, 300])
  await page.keyboard.type('你好')

  const before = await paint.state()
  await page.setViewport({ width: 1000, height: 620 })
  const reached = async () => {
    const { x, y, width, height } = (await (await frame.$('[aria-label=放大]'))!.boundingBox())!
    const buttons = await frame.$('[role=dialog]')
    const dialog = (await buttons!.boundingBox())!
    return x + width < dialog.x + dialog.width && y + height < dialog.y + dialog.height
  }
  await expect.poll(reached).toBe(true)
  expect(await paint.state()).toEqual(before)
  await picture(page, 'paint-small-window')
  // It ends the text, which is on the board now.
  await paint.draw([700, 500])
  expect((await paint.state()).pointer).toBe(before.pointer + 1)
  await paint.save()
  const places: Point[] = [
    [200, 100],
    [400, 100],
    [200, 200],
    [200, 350],
  ]
  expect(await stageColors(page, places)).toEqual(places.map(() => '3a3f5c'))
})

test('a new sprite is painted', async ({ service, open }) => {
  const { account } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  const { page, frame } = await openCostumes(`token=${token}`, open)
  const paint = new PaintDialog(page, frame)
  await paint.press('添加')
  await paint.press('绘制角色')
  await frame.waitForFunction(
    () => document.querySelector<HTMLInputElement>('[role=dialog] [aria-label=名字]')?.value === '造型1',
  )
  await paint.press('圆形')
  await paint.draw([400, 300], [500, 400])
  await picture(page, 'paint-new-sprite')
  // A costume and a sprite that are slow to come take nothing away.
  await page.evaluate(async () => {
    const vm = ide.store!.getState().scratchGui.vm!
    await vm.duplicateCostume(0)
    await vm.duplicateSprite(vm.runtime.targets[1]!.id)
  })
  // Closed with the pointer still pressed, it has what was drawn until then.
  await paint.hover([600, 300])
  await page.mouse.down()
  await paint.hover([700, 400])
  await page.keyboard.press('Escape')
  await page.mouse.up()
  await frame.waitForSelector('[role=dialog][aria-label=画板]', { hidden: true })
  const painted = await page.evaluate(() => {
    const { targets } = ide.store!.getState().scratchGui.vm!.runtime
    const sprite = targets.find(target => target.getName() === '角色1')!
    return sprite
      .getCostumes()
      .map(({ name, size, rotationCenterX: x }) => [name, size![0] > 300, Math.round(x!)])
  })
  expect(painted).toEqual([
    ['造型1', true, 80],
    ['造型2', false, 0],
  ])
})

/** Where the stage shows the outline of the rectangle, as places in a picture around it. */
const stageOutline = (page: Page) =>
  page.evaluate(() => {
    const renderer = ide.store!.getState().scratchGui.vm!.runtime.renderer as unknown as RenderWebGL
    const { clientWidth, clientHeight } = renderer.canvas
    const { data } = renderer.extractColor((300 / 960) * clientWidth, (275 / 720) * clientHeight, 110)
    const places: number[] = []
    for (let index = 0; index < data.length; index += 4)
      if (data[index] === 0x3a && data[index + 1] === 0x3f && data[index + 2] === 0x5c) places.push(index / 4)
    return places
  })
