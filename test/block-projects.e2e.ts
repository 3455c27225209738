/*
 * Follows works through files: real files are written to a temporary folder, chosen in the page's
 * file inputs, changed there, and saved back into the same folder as downloads. The first test
 * carries one work through import, dragging, undo, saving during a run and opening on a second
 * page, so each step builds on the state left by the one before. The second opens an archive that
 * is tiny but unpacks to huge media, and compares what is loaded with what is saved. Both remove
 * their folder even when they fail.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { strToU8, unzipSync, zipSync } from 'fflate'
import type { Page } from 'puppeteer-core'
import { encodeWav } from '#common/wav'
import { emptyProject } from '#ide/gui/assets/default-project'
import type { RenderWebGL } from '#ide/render/renderer'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { downloadInto } from '#test/harness/app'
import { blackPng } from '#test/harness/png'
import { expect, picture, test } from '#test/harness/test'

declare const vm: VirtualMachine

const catPicture = `<svg xmlns="http://www.w3.org/2000/svg" width="90" height="80" viewBox="0 0 90 80">
<path d="M12 40 8 6l24 14h26L82 6l-4 34c0 22-14 34-33 34S12 62 12 40z" fill="#ffb04a" stroke="#7a4a1f" stroke-width="4"/>
<circle cx="32" cy="42" r="5"/><circle cx="58" cy="42" r="5"/><path d="M38 54c4 5 10 5 14 0" fill="none" stroke="#000" stroke-width="3"/>
</svg>`

/**
 * `assetId` and `dataFormat` together name the picture inside the archive, `cat.svg`. The place is
 * far from the middle, so the cats do not lie under 可乐.
 */
const cat = {
  name: '小猫',
  x: 240,
  y: -180,
  blocks: {},
  costumes: [{ assetId: 'cat', name: '小猫', dataFormat: 'svg' }],
}

/**
 * The menu names 小猫 before such a sprite exists. The ids `go` and `menu` are how the tests click
 * this script and read its goal later.
 */
const goToCat = `<block type="motion_goto" id="go" x="40" y="600"><value name="TO">
<shadow type="motion_goto_menu" id="menu"><field name="TO">小猫</field></shadow></value></block>`

const button = (page: Page, text: string) => page.locator(`::-p-xpath(//button[text()='${text}'])`).click()

/**
 * Hands the file straight to the input with this label, without the system's file dialog. The cast
 * names the one method that is needed.
 */
async function choose(page: Page, label: string, file: string) {
  const input = (await page.$(`input[aria-label="${label}"]`)) as {
    uploadFile(path: string): Promise<void>
  } | null
  await input!.uploadFile(file)
}

/** Names and places of the sprites, and where the script of 可乐 leads. */
const sprites = (page: Page) =>
  page.evaluate(() =>
    vm.runtime.targets.slice(1).map(({ sprite, x, y }) => [sprite.name, Math.round(x), Math.round(y)]),
  )
const goal = (page: Page) =>
  page.evaluate(() => vm.runtime.getSpriteTargetByName('可乐')?.blocks.getBlock('menu')?.fields.TO?.value)

test('a work is opened, changed, saved while it runs, and opened again', async ({ service, open }) => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-works-'))
  // Writes the bytes into the folder and returns the full path, as the file inputs need it.
  const file = (name: string, bytes: Uint8Array) => {
    writeFileSync(join(folder, name), bytes)
    return join(folder, name)
  }
  try {
    const page = await open('static/ide/player.html')
    await downloadInto(page, folder)

    // The default project comes without a request; only the map's script is fetched beside it.
    await page.waitForFunction(() => vm.runtime.targets.length === 2)
    expect(service.control.requests.filter(({ path }) => path !== '/map/maps')).toEqual([])
    expect(await sprites(page)).toEqual([['可乐', 0, 0]])
    await button(page, '运行')
    // A busy machine shows few of its moments: height and costume may be seen at different ones.
    await page.waitForFunction(() => vm.runtime.targets[1]!.y > 20)
    await page.waitForFunction(() => vm.runtime.targets[1]!.currentCostume === 1)
    await button(page, '停止')
    expect(await sprites(page)).toEqual([['可乐', 0, 0]])

    // The second sprite of a name gets a free one, and scripts keep meaning the first.
    await page.evaluate(xml => vm.blockListener({ type: 'create', blockId: 'go', xml } as never), goToCat)
    const spriteFile = file(
      '小猫.sprite3',
      zipSync({ 'sprite.json': strToU8(JSON.stringify(cat)), 'cat.svg': strToU8(catPicture) }),
    )
    // The counts include the stage: 3 targets with the first cat, 4 with the second. Waiting after
    // each import keeps the two from overlapping, so it is the second that gets the number.
    for (const count of [3, 4]) {
      await choose(page, '添加角色', spriteFile)
      await page.waitForFunction(wanted => vm.runtime.targets.length === wanted, {}, count)
    }
    expect((await sprites(page)).map(([name]) => name)).toEqual(['可乐', '小猫', '小猫2'])
    expect(await goal(page)).toBe('小猫')
    // The block belongs to 可乐, so renaming the cat has to change a script of another sprite.
    await page.evaluate(() => vm.renameSprite(vm.runtime.getSpriteTargetByName('小猫')!.id, '花猫'))
    expect(await goal(page)).toBe('花猫')

    // The second cat lies over the first, and can be moved, as its work has it.
    await page.evaluate(() => vm.runtime.getSpriteTargetByName('小猫2')!.setDraggable(true))
    const stage = (await (await page.$('canvas'))!.boundingBox())!
    // Turns a place on the stage into a point of the page. The stage is 960 by 720 with 0, 0 in
    // the middle and y going up, so 240, -180 lies at three quarters of the width and three
    // quarters of the height.
    const at = (x: number, y: number): [number, number] => [
      stage.x + stage.width * (0.5 + x / 960),
      stage.y + stage.height * (0.5 - y / 720),
    ]
    await page.mouse.move(...at(240, -180))
    await page.mouse.down()
    await page.mouse.move(...at(0, -100), { steps: 4 })
    await page.mouse.move(...at(-200, -180), { steps: 4 })
    await page.mouse.up()
    // Both cats lay at 240, -180. Only the upper one has gone to -200, and the one below has not
    // been touched.
    const moved = [
      ['可乐', 0, 0],
      ['花猫', 240, -180],
      ['小猫2', -200, -180],
    ]
    expect(await sprites(page)).toEqual(moved)
    await button(page, '撤销')
    expect((await sprites(page))[2]).toEqual(['小猫2', 240, -180])
    await button(page, '恢复')
    expect(await sprites(page)).toEqual(moved)
    await picture(page, 'block-projects')

    // Saved in the middle of a run, the file holds the work as it was before.
    const before = await page.evaluate(async () => [await vm.getProjectCover(), vm.editingTarget!.getName()])
    await button(page, '运行')
    // The sprite must have left its starting place before the save, or the file would look right
    // even if it held the running state.
    await page.waitForFunction(() => vm.runtime.targets[1]!.y > 20)
    await button(page, '保存')
    // Gives undefined as long as the folder holds no saved work, so it can be polled.
    const saved = () => readdirSync(folder).find(name => name.endsWith('.TVMO'))
    await expect.poll(saved).toBe('我的趣味作品.TVMO')
    // Saving must not have ended the run.
    expect(await page.evaluate(() => vm.runtime.runningState)).toBe(true)

    const again = await open('static/ide/player.html')
    // The second page begins with the two targets of the default project, so the four below can
    // only come from the opened file.
    await again.waitForFunction(() => vm.runtime.targets.length === 2)
    await choose(again, '打开', join(folder, saved()!))
    await again.waitForFunction(() => vm.runtime.targets.length === 4)
    expect(await sprites(again)).toEqual(moved)
    const after = await again.evaluate(async () => [await vm.getProjectCover(), vm.editingTarget!.getName()])
    expect(after[1]).toBe(before[1])
    // Compared as a boolean, so that a failure does not print both covers in full.
    expect(after[0] === before[0], 'the stage looks the same').toBe(true)
    // The edited sprite is 小猫2, which has no block with this id. The click must do nothing there,
    // and leave that sprite the edited one.
    await again.evaluate(() => vm.blockListener({ element: 'stackclick', blockId: 'go' } as never))
    expect(await again.evaluate(() => vm.editingTarget!.getName())).toBe('小猫2')
    await again.evaluate(() => {
      const cola = vm.runtime.getSpriteTargetByName('可乐')!
      vm.setEditingTarget(cola.id)
      vm.blockListener({ element: 'stackclick', blockId: 'go' } as never)
    })
    // 可乐 goes to 240, where 花猫 is, and not to -200, where 小猫2 is. So the renamed goal has come
    // through the file.
    await again.waitForFunction(() => vm.runtime.targets[1]!.x === 240)

    // Pictures of older sprites: bitmaps of double resolution, and texts of several lines.
    const old = await again.evaluate(async () => {
      const canvas = new OffscreenCanvas(200, 120)
      canvas.getContext('2d')!.fillRect(0, 0, 200, 120)
      const png = await (await canvas.convertToBlob()).arrayBuffer()
      const svg =
        '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="50"><text y="20">一\n二</text></svg>'
      // At resolution 2 the bitmap of 200 by 120 pixels measures 100 by 60 on the stage, and its
      // centre 100, 60 becomes 50, 30. After the import the resolution reads 1.
      const costume = { baseLayerID: -1, bitmapResolution: 2, rotationCenterX: 100, rotationCenterY: 60 }
      const { storage } = vm.runtime
      // The pictures are put into storage first, and the ids that come back, with their endings,
      // are the names by which the costumes refer to them.
      const pictures = [
        `${storage!.cache('ImageBitmap', 'png', png)}.png`,
        `${storage!.cache('ImageVector', 'svg', new TextEncoder().encode(svg))}.svg`,
      ]
      const costumes = pictures.map(name => ({ ...costume, costumeName: name, baseLayerMD5: name }))
      await vm.addSprite({ objName: '旧角色', costumes })
      const { size, bitmapResolution, rotationCenterX, rotationCenterY } = vm.editingTarget!.getCostumes()[0]!
      // Each line of the text has to become an element of its own, so two are counted.
      const lines = vm.getCostume(1)!.match(/<tspan/g)?.length
      return { size, bitmapResolution, center: [rotationCenterX, rotationCenterY], lines }
    })
    expect(old).toEqual({ size: [100, 60], bitmapResolution: 1, center: [50, 30], lines: 2 })

    // A picture that was drawn just before the save is in the file.
    const drawn = await again.evaluate(async () => {
      const costume = vm.editingTarget!.getCurrentCostume()!
      vm.updateBitmap(0, new ImageData(8, 6), 4, 3, 1)
      // The id is read after the drawing and before the save, so `isNew` shows that it is the save
      // that gives the picture its new id.
      const old = costume.assetId
      await vm.saveProjectSb3({ auto: true })
      return {
        isNew: costume.assetId !== old,
        size: costume.size,
        md5: costume.md5 === `${costume.assetId}.png`,
      }
    })
    expect(drawn).toEqual({ isNew: true, size: [8, 6], md5: true })
    // Takes away the sprite and the drawing added since the file was opened, as the comparison
    // after the damaged file expects the opened work alone.
    await again.evaluate(() => vm.resetProject())

    // A damaged file changes nothing.
    const bytes = readFileSync(join(folder, saved()!))
    // A zip archive keeps its directory at the end, so the first 900 bytes alone cannot be read as
    // one.
    await choose(again, '打开', file('damaged.sb3', bytes.subarray(0, 900)))
    await again.waitForFunction(() => document.body.textContent.includes('这个文件打不开，作品没有改变'))
    expect(await sprites(again)).toEqual(moved)
    // After the failed attempt the work to go back to is still the one opened before: the deleted
    // third sprite returns.
    await again.evaluate(() => vm.deleteSprite(vm.runtime.targets[3]!.id))
    await again.evaluate(() => vm.resetProject())
    expect(await sprites(again)).toEqual(moved)
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
})

test('a small file does not fill the computer, and is saved whole', async ({ open }) => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-works-'))
  // Of 50 million pixels, and of ten minutes, each a little more.
  const files = {
    'vast.png': blackPng(7100, 7100),
    'wide.png': blackPng(5000, 40),
    'cat.svg': strToU8(catPicture),
    'long.wav': encodeWav(new Float32Array(3000 * 601), 3000),
    'short.wav': encodeWav(new Float32Array(3000), 3000),
  }
  const named = (assetId: string, dataFormat: string) => ({ assetId, name: assetId, dataFormat })
  const costumes = [
    named('vast', 'png'),
    { ...named('wide', 'png'), bitmapResolution: 1 },
    named('cat', 'svg'),
  ]
  const sounds = [named('long', 'wav'), named('short', 'wav')]
  // An empty stage lends the sprite the properties that are not given here.
  const sprite = { ...emptyProject.targets[0], isStage: false, name: '小猫', layerOrder: 1, costumes, sounds }
  const project = { ...emptyProject, targets: [emptyProject.targets[0], sprite] }
  const work = zipSync({ ...files, 'project.json': strToU8(JSON.stringify(project)) })
  // Black pixels and silence compress to almost nothing. Under 20,000 bytes hold 7100 × 7100 =
  // 50.41 million pixels, and 3000 × 601 samples that last 601 seconds at 3000 a second.
  expect(work.length).toBeLessThan(20_000)
  try {
    const page = await open('static/ide/player.html')
    await page.waitForFunction(() => vm.runtime.targets.length === 2)
    writeFileSync(join(folder, 'small.sb3'), work)
    await choose(page, '打开', join(folder, 'small.sb3'))
    await page.waitForFunction(() => vm.runtime.getSpriteTargetByName('小猫'))
    const opened = await page.evaluate(() => {
      const { costumes, sounds } = vm.runtime.getSpriteTargetByName('小猫')!.sprite
      const { _allSkins: skins } = vm.runtime.renderer as unknown as RenderWebGL
      return {
        pixelsPerUnit: skins[costumes[1]!.skinId!]!.texelsPerUnit,
        shown: costumes.map(({ size }) => size),
        heard: sounds.map(({ soundId }) => soundId !== undefined),
        pictures: costumes.map((_, index) => vm.getCostume(index) !== null),
      }
    })
    // The vast picture and the long sound stay unloaded, with no size, picture or sound id. The
    // wide one is drawn from a texture of 4096 pixels for its 5000 units, about 0.82 for each, yet
    // keeps its full size on the stage.
    expect(opened).toEqual({
      shown: [null, [5000, 40], [90, 80]],
      pixelsPerUnit: 4096 / 5000,
      heard: [false, true],
      pictures: [false, true, true],
    })
    await downloadInto(page, folder)
    await button(page, '保存')
    const saved = () => readdirSync(folder).find(name => name.endsWith('.TVMO'))
    await expect.poll(saved).toBeDefined()
    // The archive may name its entries differently, so contents are compared. Each original must
    // be there byte for byte, also the two that were never loaded.
    const kept = Object.values(unzipSync(readFileSync(join(folder, saved()!))))
    for (const [name, bytes] of Object.entries(files))
      expect(
        kept.some(other => Buffer.compare(other, bytes) === 0),
        name,
      ).toBe(true)
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
})
