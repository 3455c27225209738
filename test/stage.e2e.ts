/*
 * Plays through the stage of the block IDE with real mouse and key events, and checks the outcome
 * in the running VM. A project built here is put among the service's assets; openIde loads it in a
 * host page, and ideFrame finds the IDE's frame there and starts the counts of saves and reloads.
 * Presses go to the frame, while state is mostly read in the host page through its `ide` object.
 * The first test is one long story: later steps need the sprite, list, slider and saved file as
 * earlier steps left them.
 */
import { strFromU8, unzipSync } from 'fflate'
import type { ElementHandle, Frame, Page } from 'puppeteer-core'
import { defaultProjectDocument } from '#ide/gui/assets/default-project'
import type { IdePage } from '#ide/gui/page'
import type { RenderWebGL } from '#ide/render/renderer'
import type { ProjectDocument } from '#ide/vm/file/document'
import { script } from '#ide/vm/test-kit/script'
import type { Service } from '#service/core/service'
import { pressInMenu } from '#test/harness/action-menu'
import { place, press, run } from '#test/harness/blocks'
import { ideOf } from '#test/harness/class-ide'
import { costume, PaintDialog } from '#test/harness/paint'
import { expect, test } from '#test/harness/test'

/** Globals of the host page, as functions inside the page see them. */
declare const ide: IdePage
/**
 * Both counts are set up by ideFrame, so a page has to go through it before they are read.
 */
declare const saves: number
declare const reloads: number

/**
 * Depending on the function this is a place on the page, a place on the stage with y upwards, or a
 * distance.
 */
type Point = [x: number, y: number]

/**
 * With x and y null the records give no place of their own for the monitors.
 */
const monitor = { spriteName: null, visible: true, x: null, y: null }
/**
 * The ids of the monitors are those of the variable and the list, while their params carry the
 * visible names. The empty value of the list's monitor does not disturb the checks, since values()
 * reads the stage's variables.
 */
const project: ProjectDocument = {
  ...defaultProjectDocument,
  targets: defaultProjectDocument.targets.map(target =>
    target.isStage
      ? { ...target, variables: { score: ['分数', 5] }, lists: { names: ['名单', ['小红', '小刚', '小丽']] } }
      : target,
  ),
  recordMonitors: [
    {
      ...monitor,
      id: 'score',
      mode: 'default',
      opcode: 'data_variable',
      params: { VARIABLE: '分数' },
      value: 5,
    },
    {
      ...monitor,
      id: 'names',
      mode: 'list',
      opcode: 'data_listcontents',
      params: { LIST: '名单' },
      value: [],
    },
  ],
}

test('the stage in the block IDE', async ({ service, open }) => {
  // The file is the bare JSON of the project under an .sb3 name. What savedWork gives back is a
  // zip, which is why it goes through unzipSync further down.
  const file = service.control.areas.assets.put('stage.sb3', JSON.stringify(project))
  const page = await openIde(service, open, file)
  const frame = await ideFrame(page)
  const stage = (await frame.waitForSelector('[data-place=stage] canvas'))!

  // Grid and size
  await press(frame, '网格类型')
  await choose(frame, '深色')
  await press(frame, '切换舞台大小')
  await choose(frame, '竖屏')
  await expect.poll(async () => (await boxOf(stage)).width / (await boxOf(stage)).height).toBeCloseTo(0.7, 2)
  // The count began in ideFrame, so this is the one save that followed the choices of grid and
  // size.
  expect(await page.evaluate(() => saves)).toBe(1)

  // The sprite stays under the pointer where it was taken, here through the grid's axis.
  await dragOnStage(page, stage, [0, -30], [60, 50])
  // A precision of -0.5 allows a difference below 10^0.5 / 2, about 1.58. For a rounded 60 that
  // accepts 59 to 61, which absorbs the rounding between page pixels and stage units.
  const near = (...place: Point) => place.map(value => expect.closeTo(value, -0.5))
  await expect.poll(() => placeOfCola(page)).toEqual(near(60, 80))
  const readout = await frame.$eval('output[aria-label=鼠标位置]', element =>
    element.innerText.match(/-?\d+/g)!.map(Number),
  )
  // The readout follows the pointer at 60, 50. The sprite was taken 30 below its middle, so it
  // stands at 60, 80 in the same moment.
  expect(readout).toEqual(near(60, 50))
  // The condition does the undoing itself. It is called again every 200 ms until it gives
  // something truthy, and then stops, so one successful undo ends the wait.
  await page.waitForFunction(() => ide.store!.getState().scratchGui.vm!.undoSpriteOption(), {
    polling: 200,
  })
  expect(await placeOfCola(page)).toEqual([0, 0])

  // From the first press on the stage the program hears the keys, not the host.
  expect(await frame.evaluate(() => document.hasFocus())).toBe(true)

  // A start in the middle of a drag ends it, and the program moves the sprite.
  const [x, y] = await middleOf(stage)
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x + 40, y, { steps: 4 })
  // The button is still down here. The 40 pixels before the start belong to the drag, and the 40
  // after it must not move the sprite.
  await page.evaluate(() => ide.store!.getState().scratchGui.vm!.greenFlag())
  await page.mouse.move(x + 80, y, { steps: 4 })
  await page.mouse.up()
  await expect.poll(() => placeOfCola(page)).toEqual([0, expect.any(Number)])
  await page.evaluate(() => ide.store!.getState().scratchGui.vm!.stopAll())
  // The stop brings the sprite back to where the interrupted drag had left it, not to 0. The undo
  // below then shows that the cut-off drag counts as a step of its own.
  expect((await placeOfCola(page))[0]).toBeGreaterThan(20)
  await page.evaluate(() => ide.store!.getState().scratchGui.vm!.undoSpriteOption())
  expect(await placeOfCola(page)).toEqual([0, 0])

  // A running program has its sprites to itself.
  await press(frame, '运行')
  await page.keyboard.down('a')
  // The key is asked for while it is held, since the VM reports the state of the moment.
  expect(await frame.evaluate(hearsKey, 'a')).toBe(true)
  await page.keyboard.up('a')
  await expect.poll(async () => (await placeOfCola(page))[1]).toBeGreaterThan(5)
  await dragOnStage(page, stage, [10, 30], [150, 30])
  // A drag that took hold would have carried the sprite 140 to the right. Only x is compared,
  // because the program itself changes y.
  expect((await placeOfCola(page))[0]).toBe(0)
  await press(frame, '停止')
  await expect.poll(() => placeOfCola(page)).toEqual([0, 0])

  // A list is edited, made larger and moved.
  await choose(frame, '小刚')
  // The typed text replaces the whole entry, and Enter opens a new one below it, so three names
  // become four.
  await page.keyboard.type('小明')
  await page.keyboard.press('Enter')
  await page.keyboard.type('小')
  // The host looks for edits.
  await page.evaluate(() => ide.tavoIde!.openProject)
  // The last entry is still being typed, yet 小 already counts.
  expect(await values(page)).toEqual([5, ['小红', '小明', '小', '小丽']])
  // Half a word is none.
  const keys = await page.createCDPSession()
  // This leaves an input method in the middle of a word: qiang stands in the field as a
  // composition, and the list must still say 小.
  await keys.send('Input.imeSetComposition', { text: 'qiang', selectionStart: 5, selectionEnd: 5 })
  await page.evaluate(() => ide.tavoIde!.openProject)
  expect(await values(page)).toEqual([5, ['小红', '小明', '小', '小丽']])
  // Inserting the text ends the composition, which makes 小 into 小强.
  await keys.send('Input.insertText', { text: '强' })
  // The host starts the program in the middle of it.
  await page.evaluate(() => {
    // Start and stop follow each other in one call, with the field still open. Neither may cost
    // the entry its new 强, as the check below shows.
    const { vm } = ide.store!.getState().scratchGui
    vm!.greenFlag()
    vm!.stopAll()
  })
  // The click waits for a length of 4 to appear, and takes the pointer out of the entry being
  // edited.
  await choose(frame, '长度 4')
  expect(await values(page)).toEqual([5, ['小红', '小明', '小强', '小丽']])
  const list = (await frame.waitForSelector('[data-monitor=名单]'))!
  await drag(page, await middleOf((await list.$('[title=调整大小]'))!), [60, 40])
  await drag(page, await middleOf((await list.$('header'))!), [200, 100])

  // A variable is set by hand.
  const score = (await frame.waitForSelector('[data-monitor=分数]'))!
  // One double click leads from default to large, the next from large to slider. Waiting for the
  // mode in between keeps the two double clicks apart.
  for (const mode of ['large', 'slider']) {
    await score.click({ count: 2 })
    await expect.poll(() => monitors(page).then(([score]) => score!.mode)).toBe(mode)
  }
  await pull((await frame.waitForSelector('[data-monitor=分数] input'))!, page, 70)
  await expect.poll(() => score.evaluate(element => element.querySelector('output')!.innerText)).toBe('70')
  // The slider must store the number 70; toEqual would refuse the text '70'.
  expect(await values(page)).toEqual([70, ['小红', '小明', '小强', '小丽']])
  // While the program runs, the slider keeps no keys to itself.
  await press(frame, '运行')
  // The drag puts the slider to use just before the key is pressed, which is when it could keep
  // the arrow keys.
  await drag(page, await middleOf((await frame.$('[data-monitor=分数] input'))!), [20, 0])
  await page.keyboard.down('ArrowLeft')
  expect(await frame.evaluate(hearsKey, 'left arrow')).toBe(true)
  await page.keyboard.up('ArrowLeft')
  // It reads whole texts alone.
  await choose(frame, '小丽')
  await page.keyboard.type('小')
  await page.evaluate(() => ide.tavoIde!.openProject)
  // Half of 小丽 has been typed again by now, and the program must still see the complete old entry.
  expect((await values(page))[1]).toEqual(['小红', '小明', '小强', '小丽'])
  await page.keyboard.type('丽')
  await press(frame, '停止')
  // Taken after the stop, this is the state that the reopened project has to match, with the
  // list's new size and place.
  const left = await monitors(page)
  expect(left[1]!.width).toBeGreaterThan(200)

  // The saved work opens as it was left, also where nothing is remembered of it.
  const saved = service.control.areas.assets.put('saved.sb3', await savedWork(page))
  await page.close()
  const again = await openIde(service, open, saved)
  // The new page has its own globals, so the listener and the counts are set up again and begin at
  // 0.
  const newFrame = await ideFrame(again)
  await newFrame.waitForSelector('[data-monitor=名单]')
  expect(await monitors(again)).toEqual(left)
  // The slider was also dragged while the program ran. That value is not kept: the saved project
  // holds the 70 from before the start.
  expect(await values(again)).toEqual([70, ['小红', '小明', '小强', '小丽']])

  // While the blocks fill the page nobody sees the stage, and still it takes the size of the project that opens.
  await press(newFrame, '网格类型')
  // The grid must be switched on for groupAt to find it near the edge later.
  await choose(newFrame, '浅色')
  await press(newFrame, '全屏')
  const wide = service.control.areas.assets.put(
    'wide.sb3',
    JSON.stringify({ ...project, stageSize: [1280, 720] }),
  )
  await again.evaluate(address => ide.tavoIde!.loadProject(address), `${service.origin}${wide}`)
  expect(JSON.parse(strFromU8(unzipSync(await savedWork(again))['project.json']!)).stageSize).toEqual([
    1280, 720,
  ])
  await press(newFrame, '退出全屏')
  const wideStage = (await newFrame.waitForSelector('[data-place=stage] canvas'))!
  const { width, height } = await boxOf(wideStage)
  expect(width / height).toBeCloseTo(16 / 9, 2)
  // On the axis, where a narrower grid would have ended.
  expect(await groupAt(again, width * 0.98, height / 2)).toBe('grid')
  await press(newFrame, '切换舞台大小')
  await newFrame.waitForSelector('::-p-xpath(//*[@aria-checked="true"][contains(., "横屏16:9")])')

  // Without graphics the page must be loaded anew, and the work is saved before.
  const savesBefore = await again.evaluate(() => saves)
  await wideStage.evaluate(canvas => {
    // A canvas gives back the context it already has when asked for the same type, so this is the
    // one the stage draws with.
    const gl = (canvas as HTMLCanvasElement).getContext('webgl')!
    gl.getExtension('WEBGL_lose_context')!.loseContext()
  })
  // The click waits for the message. The count of saves is read without polling after it, so the
  // save has to come before the message shows.
  await choose(newFrame, 'WebGL异常')
  expect(await again.evaluate(() => saves)).toBe(savesBefore + 1)
  await newFrame.locator('::-p-xpath(//button[text()="确定"])').click()
  // ideFrame has put a counter in place of the host's reload, so the page stays and can still be
  // asked.
  expect(await again.evaluate(() => reloads)).toBe(1)
})

test('what is drawn after a press on a clone outlasts the stop', async ({ service, open }) => {
  // Without the blocks of the default project, the script below is the one program that moves
  // anything.
  const targets = project.targets.map(target => ({ ...target, blocks: {} }))
  const file = service.control.areas.assets.put('clones.sb3', JSON.stringify({ ...project, targets }))
  const page = await openIde(service, open, file)
  const frame = await ideFrame(page)
  // The clone is made before the sprite leaves, so it stays at the starting place while the
  // original goes to x 300. The endless loop keeps the script alive, and the clone with it, until
  // it is stopped.
  const program = script([
    ['event_whenflagclicked'],
    ['control_create_clone_of', { CLONE_OPTION: '_myself_' }],
    ['motion_gotoxy', { X: 300, Y: 0 }],
    ['control_forever', {}],
  ])
  await run(
    frame,
    `vm.blockListener({ type: 'create', blockId: 'p', xml: ${JSON.stringify(program)} })
    vm.emitWorkspaceUpdate()`,
  )
  const { x, y } = await place(frame, 'event_whenflagclicked')
  await page.mouse.click(x, y)
  await expect.poll(() => placeOfCola(page)).toEqual([300, 0])
  // Only the clone stands there.
  await page.mouse.click(...(await middleOf((await frame.$('[data-place=stage] canvas'))!)))
  await press(frame, '运行')
  await press(frame, '停止')
  await frame.locator('::-p-xpath(//button[normalize-space()="造型"])').click()
  await pressInMenu(frame, '[aria-label=添加造型]', '空白画布')
  const paint = new PaintDialog(page, frame)
  await paint.open('造型1')
  await paint.press('画笔')
  await paint.draw([100, 100], [200, 100])
  await paint.save()
  // The stroke runs 100 to the side, so a width above 50 shows that it reached the sprite's
  // costume and not the vanished clone.
  expect((await costume(page)).size[0]).toBeGreaterThan(50)
})

test('in full screen no frame stays where the sprite stood; afterwards the list is where it was', async ({
  service,
  open,
}) => {
  const [backdrop, cola] = project.targets
  // Forty sprites make the list long enough to scroll. Ids and names share the index, so 可乐39 is
  // c39.
  const copies = Array.from({ length: 40 }, (_, index) => ({
    ...cola!,
    id: `c${index}`,
    name: `可乐${index}`,
  }))
  const file = service.control.areas.assets.put(
    'many.sb3',
    JSON.stringify({ ...project, targets: [backdrop, ...copies] }),
  )
  const page = await openIde(service, open, file)
  const frame = await ideFrame(page)
  // The tile of c20 serves as a gauge: its top edge moves up as the list scrolls down.
  const scrolled = () => frame.$eval('[data-target=c20]', tile => tile.getBoundingClientRect().top)
  const top = await scrolled()
  await press(frame, '可乐39')
  const left = await scrolled()
  expect(left).toBeLessThan(top - 50)
  const framed = () => page.evaluate(() => ide.store!.getState().scratchGui.targets.highlightedTargetId)
  await expect.poll(framed).toBe('c39')
  await press(frame, '进入全屏')
  await press(frame, '运行')
  await expect.poll(framed).toBeNull()
  await press(frame, '停止')
  await press(frame, '退出全屏')
  await expect.poll(scrolled).toBe(left)
})

function openIde(service: Service, open: (path: string, options: object) => Promise<Page>, file: string) {
  return open(`test/pages/ide-host.html?file=${service.origin}${file}`, {
    screen: [1920, 1080],
  })
}

/**
 * Call this once for a page. A second call would set the counts to 0 and add another listener, so
 * that one save counted twice.
 */
async function ideFrame(page: Page): Promise<Frame> {
  const frame = await ideOf(page)
  await page.evaluate(() => {
    // The object returned is globalThis itself, which makes the counts globals that later evaluate
    // calls can read by name.
    const host = Object.assign(globalThis, { saves: 0, reloads: 0 })
    ide.tavoIde!.addListener('autoSaveLisener', () => host.saves++)
    Object.assign(host, { _reload: () => host.reloads++ })
  })
  return frame
}

/** Runs in the IDE's page. */
function hearsKey(key: string) {
  // Puppeteer sends the function as text, so it can use nothing from this module. Inside the frame
  // the store hangs on globalThis, not on `ide`.
  const { store } = globalThis as unknown as IdePage
  return store!.getState().scratchGui.vm!.runtime.ioDevices.keyboard!.getKeyIsDown(key)
}

async function choose(frame: Frame, text: string) {
  // The text selector takes the innermost element containing the text, and the locator waits until
  // it can be clicked, so this also serves as a wait.
  await frame.locator(`::-p-text(${text})`).click()
}

async function boxOf(element: ElementHandle) {
  return (await element.boundingBox())!
}

/** Presses at one stage point and lets go at another. */
async function dragOnStage(page: Page, stage: ElementHandle, from: Point, to: Point) {
  const { x: left, y: top, width, height } = await boxOf(stage)
  const [across, down] = await stage.evaluate(canvas => {
    const { width, height } = canvas as HTMLCanvasElement
    return [width, height]
  })
  const onPage = ([x, y]: Point): Point => [
    left + width * (x / across! + 0.5),
    top + height * (0.5 - y / down!),
  ]
  const [start, end] = [onPage(from), onPage(to)]
  await drag(page, start, [end[0] - start[0], end[1] - start[1]])
}

/**
 * The second pair is a distance, not a target. The four steps give the page moves in between, as a
 * hand would.
 */
async function drag(page: Page, [x, y]: Point, [across, down]: Point) {
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x + across, y + down, { steps: 4 })
  await page.mouse.up()
}

async function middleOf(element: ElementHandle): Promise<Point> {
  const { x, y, width, height } = await boxOf(element)
  return [x + width / 2, y + height / 2]
}

/** Pulls a slider near the value, and moves it the rest of the way by the arrow keys. */
async function pull(slider: ElementHandle<Element>, page: Page, value: number) {
  const { x, y, width, height } = await boxOf(slider)
  await drag(page, [x + width * 0.1, y + height / 2], [width * (value / 100 - 0.1), 0])
  const reached = await slider.evaluate(input => (input as HTMLInputElement).valueAsNumber)
  expect(Math.abs(reached - value)).toBeLessThan(10)
  const key = reached < value ? 'ArrowRight' : 'ArrowLeft'
  for (let count = Math.abs(reached - value); count > 0; count--) await page.keyboard.press(key)
}

function placeOfCola(page: Page) {
  return page.evaluate(() => {
    const cola = ide.store!.getState().scratchGui.vm!.runtime.getSpriteTargetByName('可乐')!
    return [Math.round(cola.x), Math.round(cola.y)]
  })
}

function values(page: Page) {
  return page.evaluate(() => {
    const stage = ide.store!.getState().scratchGui.vm!.runtime.getTargetForStage()!
    return ['score', 'names'].map(id => stage.lookupVariableById(id)!.value)
  })
}

/**
 * The values are spread into an array because a Map does not survive the way out of the page.
 * Callers rely on the order: score first, names second.
 */
function monitors(page: Page) {
  return page.evaluate(() => [...ide.store!.getState().scratchGui.vm!.runtime.getMonitorState().values()])
}

async function savedWork(page: Page): Promise<Uint8Array> {
  // Bytes cross from the page as a plain array of numbers, and become a Uint8Array again on this
  // side.
  const bytes = await page.evaluate(async () => {
    const file = await ide.tavoIde!.getProjectData()
    return [...new Uint8Array(await file.arrayBuffer())]
  })
  return Uint8Array.from(bytes)
}

/** The layer of what is in front at a point of the stage's box. */
function groupAt(page: Page, x: number, y: number) {
  return page.evaluate(
    (x, y) => {
      const renderer = ide.store!.getState().scratchGui.vm!.renderer as RenderWebGL
      const front = renderer.pick(x, y, undefined, undefined, renderer.drawList)
      // pick gives an id, which is the index of the drawable; an id without a drawable makes the
      // result undefined.
      return renderer._allDrawables[front as number]?.group
    },
    x,
    y,
  )
}
