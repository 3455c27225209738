import { randomFillSync } from 'node:crypto'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Frame, Page } from 'puppeteer-core'
import { bytesOf } from '#common/data-address'
import type { IdePage } from '#ide/gui/page'
import type { Service } from '#service/core/service'
import { pressInMenu } from '#test/harness/action-menu'
import { ideOf } from '#test/harness/class-ide'
import { encodePng } from '#test/harness/png'
import { expect, picture, test } from '#test/harness/test'

/** The frame of the host page, as functions inside the page see it. */
declare const ide: IdePage

test('sprites and the stage get new pictures', async ({ service, open }) => {
  const { control } = service
  const { account, works } = control.areas
  const token = control.sessions.start(account.first.id)
  addLamps(service)
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-pictures-'))
  const page = await open(`test/pages/ide-host.html?token=${token}`, { before: watchCamera })
  const frame = await ideOf(page)
  await press(frame, '造型')
  await selects(page, '可乐1')

  // A large picture is asked about, and stored smaller. What was transparent stays so.
  const drawing = join(folder, '我的画.final.png')
  writeFileSync(drawing, png(2000, 1500))
  await upload(page, drawing, () => add(frame, '上传造型'))
  await sees(frame, '素材文件太大，确定压缩素材后再使用？')
  await press(frame, '确认')
  await selects(page, '我的画')
  expect(await costumes(page)).toEqual(['可乐1', '可乐2', '我的画'])
  expect(await shownPicture(page)).toEqual({
    dataFormat: 'png',
    size: [960, 720],
    edges: ['00000000', '00000000'],
  })
  const webp = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1000, height: 900 })
    canvas.getContext('2d')!.fillRect(0, 0, 1000, 100)
    return canvas.toDataURL('image/webp')
  })
  for (const [name, content] of [
    ['剪影', png(1000, 900)],
    ['贴纸', bytesOf(webp)],
  ] as const) {
    const renamed = join(folder, `${name}.jpg`)
    writeFileSync(renamed, content)
    await upload(page, renamed, () => add(frame, '上传造型'))
    await selects(page, name)
    expect(await shownPicture(page)).toEqual({
      dataFormat: 'png',
      size: [800, 720],
      edges: ['00000000', '00000000'],
    })
    const cross = `//div[button[span[text()="${name}"]]]/button[@aria-label="删除"]`
    await frame.locator(`::-p-xpath(${cross})`).click()
  }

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
    edges: ['0000ffff', 'ff0000ff'],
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
  // Pressed twice, the cross deletes one: the next tile, with its own, has come under the pointer.
  const cross = '::-p-xpath(//div[button[span[text()="costume2"]]]/button[@aria-label="删除"])'
  const { x, y } = await (await frame.waitForSelector(cross))!.clickablePoint()
  for (const _ of ['first', 'second']) await page.mouse.click(x, y)
  await expect.poll(() => costumes(page)).toEqual(['costume1', '可乐1', '可乐2', '我的画'])
  await frame.locator('::-p-xpath(//header//button[normalize-space()="编辑"])').hover()
  await press(frame, '恢复删除的造型')
  await expect.poll(() => costumes(page)).toEqual(['costume1', '可乐1', '可乐2', '我的画', 'costume2'])
  await picture(page, 'costumes-tab')

  // Dropped on the stage's tile, a costume becomes a backdrop.
  await (await tile('costume1'))!.hover()
  await page.mouse.down()
  await (await tile('背景'))!.hover()
  await page.waitForFunction(() => typeof ide.store!.getState().scratchGui.hoveredTarget.sprite === 'string')
  await page.mouse.up()
  await page.waitForFunction(
    () =>
      ide.store!.getState().scratchGui.vm!.runtime.getTargetForStage()!.getCurrentCostume()!.name ===
      'costume1',
  )

  // The library's guide shows once, and points to what keeps a picture of the student's own there.
  const guide = '点这里，把自己的图片放进素材库吧！'
  await press(frame, '添加')
  await sees(frame, guide)
  await picture(page, 'library-guide')
  const own = join(folder, '小画.png')
  writeFileSync(own, png(40, 30))
  await upload(page, own, () => press(frame, '上传素材'))
  await frame.locator('[role=dialog] button[title=小画]').hover()
  expect(await frame.evaluate(text => document.body.innerText.includes(text), guide)).toBe(false)
  await frame.locator('[role=dialog] [aria-label=删除]').click()
  await sees(frame, '确认删除该素材吗？')
  await press(frame, '删除')
  await sees(frame, '没有您的专属素材哦，点击左上角上传素材吧～')

  // A long list comes in pages. The chosen sprite shows its costumes in turn, and is then the edited one.
  await press(frame, '很多角色')
  await frame.locator('[role=dialog] button[title=彩灯]').click()
  for (const count of [100, 200, 250]) {
    await expect.poll(() => frame.$$eval('[role=dialog] button[title]', tiles => tiles.length)).toBe(count)
    await frame.$eval('[role=dialog] main [class*=scroller]', list => list.scrollTo(0, list.scrollHeight))
  }
  await sees(frame, '哎呀，到底了！')
  const asked = control.received('/materials').filter(({ query }) => query.category_id)
  expect(asked.map(({ query }) => query.page)).toEqual(['1', '2', '3'])
  const shown = new Set<string>()
  await expect
    .poll(
      async () => shown.add(await frame.$eval('[title=彩灯] img', ({ src }) => src.split('/').pop()!)).size,
      {
        interval: 100,
      },
    )
    .toBe(3)
  await press(frame, '确定')
  await selects(page, '彩灯1')
  await page.waitForFunction(() => {
    const { editingTarget, highlightedTargetId, sprites } = ide.store!.getState().scratchGui.targets
    return sprites[editingTarget!]?.name === '彩灯' && highlightedTargetId === editingTarget
  })
  await picture(page, 'library-sprite')

  // A search finds sprites and backdrops; a backdrop goes to the stage.
  await press(frame, '添加')
  await frame.locator('[role=dialog] input:not([type=file])').fill('树')
  await page.keyboard.press('Enter')
  const found = await page.waitForFunction(() => {
    const search = ide.store!.getState().scratchGui.library.find(({ active }) => active)
    return (
      search?.type === 'SEARCH' && search.finished && search.data!.map(({ type, title }) => ({ type, title }))
    )
  })
  const results = (await found.jsonValue()) as { type: string; title: string }[]
  expect(new Set(results.map(({ type }) => type))).toEqual(new Set(['SPRITE', 'BACKGROUND']))
  const { title: scene } = results.find(({ type }) => type === 'BACKGROUND')!
  await frame.locator(`[role=dialog] button[title=${scene}]`).click()
  await picture(page, 'library-search')
  await press(frame, '确定')
  await selects(page, scene)
  await frame.waitForSelector('::-p-xpath(//*[@role="tab"][@aria-selected="true"][normalize-space()="背景"])')

  // Opened again, the work has all its pictures.
  await press(frame, '保存')
  await sees(frame, '保存成功')
  const kept = await allPictures(page)
  const work = works.works.at(-1)!
  const again = await open(`test/pages/ide-host.html?token=${token}&file=${work.scratch_url}`)
  await ideOf(again)
  expect(await allPictures(again)).toEqual(kept)

  // A theme takes the project's place after a question, and is saved as another work.
  await page.bringToFront()
  await press(frame, '添加')
  await press(frame, '趣味主题')
  await press(frame, '足球大师')
  await picture(page, 'library-theme')
  await press(frame, '导入全部素材')
  await sees(frame, '这会打开主题作品，当前作品没有保存的内容会丢失。确认打开吗？')
  await press(frame, '确认')
  await page.waitForFunction(() => {
    const { stageSize, targets } = ide.store!.getState().scratchGui
    return stageSize.stageSize === 'portrait' && Object.keys(targets.sprites).length >= 5
  })
  await picture(page, 'theme')
  await frame.waitForFunction(() => !document.body.innerText.includes('保存成功'))
  await press(frame, '保存')
  await sees(frame, '保存成功')
  expect(works.works.map(({ name }) => name)).toEqual(['射门大师', '我的趣味作品'])
  rmSync(folder, { recursive: true })
})

test('a photo that waits in its dialog is in a copy of the project, and in the one that is saved or left', async ({
  open,
}) => {
  const page = await open('test/pages/ide-host.html', { before: watchCamera })
  const frame = await ideOf(page)
  await press(frame, '造型')
  await add(frame, '拍照')
  await frame.locator('::-p-xpath(//*[@role="dialog"]//button[normalize-space()="拍照"])').click()
  await frame.waitForSelector('::-p-xpath(//button[normalize-space()="重拍"])')
  const copy = await page.evaluateHandle(() => ide.tavoIde!.getProjectData({ auto: true, withHeld: true }))
  expect(await costumes(page)).toEqual(['可乐1', '可乐2'])
  await page.evaluate(() => ide.tavoIde!.addHeld())
  expect(await costumes(page)).toEqual(['可乐1', '可乐2', 'costume1'])
  const added = await allPictures(page)
  await page.evaluate(file => ide.tavoIde!.loadProject(URL.createObjectURL(file)), copy)
  expect(await allPictures(page)).toEqual(added)
})

test('an upright photo is as sharp behind the sprites as the stage can show it', async ({ open }) => {
  const page = await open('test/pages/ide-host.html')
  const frame = await ideOf(page)
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-pictures-'))
  const photo = join(folder, '海边.png')
  writeFileSync(photo, png(1000, 1500))
  await press(frame, '背景')
  await frame.locator('::-p-xpath(//*[@role="tab"][normalize-space()="背景"])').click()
  await upload(page, photo, () => pressInMenu(frame, '[aria-label=添加背景]', '上传背景'))
  await selects(page, '海边')
  expect(await shownPicture(page)).toMatchObject({ size: [960, 1440] })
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

/** A PNG with a stripe of noise, and nothing below it. The noise alone takes 8000 bytes for each 1000 pixels. */
function png(width: number, height: number): Buffer {
  const row = 1 + width * 4
  const rows = Buffer.alloc(row * height)
  const noisy = Math.min(height, 200)
  randomFillSync(rows, 0, row * noisy)
  for (let y = 0; y < noisy; y++) rows[y * row] = 0
  return encodePng([width, height], rows, { bits: 8, colour: 6 })
}

/** 250 sprites, of which the first has three costumes. */
function addLamps({ control }: Service): void {
  const { assets, materials } = control.areas
  const pictures = ['red', 'gold', 'green'].map(color => {
    const lamp = `<circle cx="80" cy="80" r="70" fill="${color}" />`
    assets.put(
      `${color}.svg`,
      `<svg xmlns="http://www.w3.org/2000/svg" width="160" height="160">${lamp}</svg>`,
    )
    return `${color}.svg`
  })
  const sprite = (objName: string, pictures: string[]) => {
    const costumes = pictures.map((baseLayerMD5, index) => ({
      costumeName: `${objName}${index + 1}`,
      baseLayerID: -1,
      baseLayerMD5,
      bitmapResolution: 1,
      rotationCenterX: 80,
      rotationCenterY: 80,
    }))
    const json = JSON.stringify({
      objName,
      costumes,
      currentCostumeIndex: 0,
      scratchX: 0,
      scratchY: 0,
      scale: 1,
    })
    return { title: objName, type: 'SPRITE', cover_url: pictures[0]!, json }
  }
  const plain = Array.from({ length: 249 }, (_, index) => sprite(`灯${index + 1}`, [pictures[index % 3]!]))
  materials.addTag('sprites', '很多角色', [sprite('彩灯', pictures), ...plain])
}

async function upload(page: Page, file: string, open: () => Promise<void>): Promise<void> {
  const [chooser] = await Promise.all([page.waitForFileChooser(), open()])
  await chooser.accept([file])
}

/** Presses the topmost button or entry with this text once it can be pressed. */
async function press(frame: Frame, text: string): Promise<void> {
  const pressed = `//*[self::button or self::li][normalize-space()="${text}"]`
  await frame.locator(`::-p-xpath((${pressed})[last()])`).setTimeout(30_000).click()
}

/** Opens the button that adds costumes and presses one of its entries. */
async function add(frame: Frame, entry: string): Promise<void> {
  await pressInMenu(frame, '[aria-label=添加造型]', entry)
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
      const tiles = [...document.querySelectorAll('[class*=item] > [aria-pressed=true]')]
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
      [...context.getImageData(x, bitmap.height - 5, 1, 1).data]
        .map(part => (part > 250 ? 'ff' : part < 5 ? '00' : part.toString(16)))
        .join(''),
    )
    return { dataFormat, size, edges }
  })

/** Names and sizes of all costumes whose pictures are there. */
const allPictures = (page: Page) =>
  page.evaluate(() => {
    const { targets, storage } = ide.store!.getState().scratchGui.vm!.runtime
    return targets.map(target => [
      target.getName(),
      ...target.getCostumes().map(({ name, size, assetId }) => storage!.get(assetId!) && `${name} ${size}`),
    ])
  })
