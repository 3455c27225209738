/*
 * Loads a prepared project into the editor and checks its readouts, the small displays of a
 * variable or list on the stage, from three sides: what the page draws, what a save would hold and
 * what the palette offers. The long test is one chain of gestures on a single page, so a step
 * starts from the state the one before it left. The page knows a readout by its label, the saved
 * work by its id, and the renaming steps rest on that difference. Results that follow a gesture
 * are mostly polled, since the page may still be changing when the gesture returns.
 */
import type { Page } from 'puppeteer-core'
import { defaultProjectDocument } from '#ide/gui/assets/default-project'
import type { IdePage } from '#ide/gui/page'
import type { ProjectDocument } from '#ide/vm/file/document'
import { drag, drawn, placeOf, press, run, withMotion } from '#test/harness/blocks'
import { projectOpen } from '#test/harness/class-ide'
import { noDialog } from '#test/harness/sign-in'
import { expect, test } from '#test/harness/test'

const [stage, cola] = defaultProjectDocument.targets
const readout = { spriteName: null, visible: true, opcode: 'data_variable', params: { VARIABLE: '分数' } }
/**
 * The score readout has the id of its variable. The stray one has the same label 分数 but an id that
 * no variable has, so matching by label would show 分数 twice. The variable lives has no readout
 * here, which leaves it free to be shown for the first time later.
 */
const project: ProjectDocument = {
  ...defaultProjectDocument,
  targets: [
    {
      ...stage!,
      variables: { score: ['分数', 5], lives: ['生命', 3] },
      lists: { names: ['名单', ['小红', '小刚']] },
    },
    { ...cola!, blocks: {} },
  ],
  recordMonitors: [
    { ...readout, id: 'score', mode: 'default', value: 5, x: 400, y: 60 },
    // Stands for no variable of the work.
    { ...readout, id: 'stray', mode: 'default', value: 5, x: 400, y: 200 },
    {
      ...readout,
      id: 'names',
      mode: 'list',
      opcode: 'data_listcontents',
      params: { LIST: '名单' },
      value: [],
      x: 40,
      y: 60,
    },
  ],
}

/** What the program shows on the stage: names and places. */
const shown = (page: Page) =>
  run<[string, number, number][]>(
    page,
    `return [...document.querySelectorAll('[data-monitor]')].map(
      element => [element.dataset.monitor, element.offsetLeft, element.offsetTop])`,
  )
/** What a saved work holds of it. */
const stored = (page: Page) =>
  run<[string, number, number][]>(
    page,
    'return JSON.parse(vm.toJSON()).recordMonitors.filter(({ visible }) => visible).map(({ id, x, y }) => [id, x, y])',
  )
/**
 * The name goes into the selector without quotes, so it must be a valid CSS identifier: 分数 works,
 * a name with a space or a leading digit would make querySelector throw.
 */
const byName = (page: Page, name: string) => placeOf(page, `document.querySelector('[data-monitor=${name}]')`)

test('a readout stands where it was left, once, under its name', async ({ service, open }) => {
  const file = service.control.areas.assets.put('readouts.sb3', JSON.stringify(project))
  const page = await open(`static/ide/index.html?projectId=${service.origin}${file}`, { before: withMotion })
  await projectOpen(page)
  const asStored = [
    ['分数', 400, 60],
    ['名单', 40, 60],
  ]
  // The comparison is exact, so a third entry for the stray readout would fail it.
  await expect.poll(() => shown(page)).toEqual(asStored)

  // Asked anew at each use, because both the mark and the unsaved flag change while the test runs.
  const work = () => page.evaluate(() => (globalThis as unknown as IdePage).tavoIde!.openProject)
  expect((await work()).unsaved).toBe(false)
  /** What a hand does to a readout is to be saved. */
  const counts = async (gesture: () => Promise<unknown>) => {
    // The mark must be read before the gesture: read afterwards it could already be the new one,
    // and the poll would wait for a change that has happened.
    const { mark } = await work()
    await gesture()
    await expect.poll(async () => (await work()).mark).not.toBe(mark)
  }

  // Its corner follows the pointer, also on a small stage.
  const corner = await placeOf(page, `document.querySelector('[data-monitor=名单] [title=调整大小]')`)
  await counts(() => drag(page, corner, { x: corner.x + 60, y: corner.y + 20 }))
  // The corner is measured again instead of trusting the drag: 60 and 20 pixels of pointer travel
  // must give the same distance on screen, rounded because places can be fractions.
  const moved = await placeOf(page, `document.querySelector('[data-monitor=名单] [title=调整大小]')`)
  expect([moved.x - corner.x, moved.y - corner.y].map(Math.round)).toEqual([60, 20])

  // Moved by hand, hidden and shown again it returns; the work that is opened again has it where its file says.
  const score = await byName(page, '分数')
  await counts(() => drag(page, score, { x: score.x + 50, y: score.y + 50 }))
  const left = await shown(page)
  // The readout began at 400 and the pointer went 50 pixels. Without scaling that gives 450; on a
  // stage drawn smaller than its own units it must be more.
  expect(left[0]![1]).toBeGreaterThan(450)
  const box = async (id: string) => {
    // The palette scrolls, so the category is brought to its place before each measurement; an
    // older place could lie outside the view or over another block.
    await run(page, `palette.setFlyoutScrollPos(palette.getCategoryPositionById('variables'))`)
    return placeOf(page, `document.querySelector('.blockMonitorBox[data-id=${id}]')`)
  }
  const tick = async (id: string) => {
    const { x, y } = await box(id)
    // Twice, as children do.
    await page.mouse.click(x + 10, y + 10, { count: 2 })
  }
  // The double click has to count as one: if both clicks switched the box, the readout would be
  // back and the next check would fail.
  await counts(() => tick('score'))
  await expect.poll(async () => (await shown(page)).map(([name]) => name)).toEqual(['名单'])
  await tick('score')
  await expect.poll(() => shown(page)).toEqual(left)
  await page.evaluate(
    address => (globalThis as unknown as IdePage).tavoIde!.loadProject(address),
    `${service.origin}${file}`,
  )
  // The second load happens in the same page, so this also proves that the dragged place does not
  // leak into the work that is opened again.
  await expect.poll(() => shown(page)).toEqual(asStored)
  expect((await work()).unsaved).toBe(false)
  expect(await stored(page)).toEqual([
    ['score', 400, 60],
    ['names', 40, 60],
  ])

  // Under another name it is still the same one, and so is its box.
  const rename = async (id: string, name: string) => {
    const { x, y } = await box(id)
    // The box itself is clicked 10 pixels from its corner; 60 pixels lands on the variable's block
    // beside it, which has the menu for renaming.
    await page.mouse.click(x + 60, y + 10, { button: 'right' })
    await page.locator('.blocklyMenuItem ::-p-text(修改变量名)').click()
    await page.waitForSelector('[role=dialog] input')
    await page.keyboard.type(name)
    await page.keyboard.press('Enter')
    await noDialog(page)
  }
  await rename('score', '得分')
  await expect.poll(async () => (await shown(page)).map(([name]) => name)).toEqual(['得分', '名单'])
  const ticked = () =>
    page.$$eval('.blockMonitorBox.ticked', all => all.map(box => (box as SVGElement).dataset.id))
  await drawn(page)
  // Order and further ticked boxes do not matter here, only that these two ids are among them
  // after the rename.
  expect(await ticked()).toEqual(expect.arrayContaining(['score', 'names']))
  await tick('score')
  await expect.poll(async () => (await shown(page)).map(([name]) => name)).toEqual(['名单'])
  await tick('score')
  // Two visible readouts are left in the save, score and names: hiding and showing a renamed one
  // adds no second entry.
  await expect.poll(() => stored(page)).toHaveLength(2)
  // So is one that is shown for the first time.
  await rename('lives', '血量')
  await tick('lives')
  await expect.poll(async () => (await shown(page)).map(([name]) => name)).toContain('血量')

  // Held by the mouse it opens its menu, but not as a slider.
  const hold = async () => {
    const { x, y } = await byName(page, '得分')
    await page.mouse.move(x, y)
    await page.mouse.down()
    // The button stays down for 1.2 seconds, long enough to count as holding and not as a click.
    await new Promise(done => setTimeout(done, 1200))
    await page.mouse.up()
    return page.$('::-p-xpath(//button[text()="滑杆"])')
  }
  await counts(async () => (await hold())!.click())
  await page.waitForSelector('[data-monitor=得分] input')
  // The same gesture that offered 滑杆 a moment ago finds no such button now, since the readout
  // already is a slider.
  expect(await hold()).toBeNull()

  // Its range is typed at once.
  const slider = await byName(page, '得分')
  await page.mouse.click(slider.x, slider.y, { button: 'right' })
  await page.locator('::-p-text(设置滑杆最小值和最大值)').click()
  await page.waitForSelector('[role=dialog]')
  // Nothing is clicked first, so the typing only arrives if the dialog has put the focus into its
  // field by itself.
  await page.keyboard.type('1')
  await page.locator('::-p-xpath(//button[text()="确定"])').click()
  await noDialog(page)
  expect(await page.$eval('[data-monitor=得分] input', input => (input as HTMLInputElement).min)).not.toBe(
    '0',
  )
})

test('a readout of a work that is opened again shows what was chosen for it, and so does its block', async ({
  service,
  open,
}) => {
  const chosen = { CURRENTMENU: 'SECOND' }
  const named = { NUMBER_NAME: 'name' }
  const choices = {
    ...project,
    targets: [...project.targets, { ...cola!, name: '小猫', blocks: {} }],
    recordMonitors: [
      { ...readout, id: 'current', opcode: 'sensing_current', params: chosen, mode: 'default', value: 0 },
      {
        ...readout,
        id: 'backdropnumbername',
        opcode: 'looks_backdropnumbername',
        params: named,
        mode: 'default',
        value: '',
      },
    ],
  }
  // The stored values 0 and an empty text are placeholders: 默认场景 can only appear below once the
  // editor has worked out the value itself.
  const file = service.control.areas.assets.put('choices.sb3', JSON.stringify(choices))
  const page = await open('static/ide/index.html', { before: withMotion })
  await projectOpen(page)
  await run(page, '')
  // The first two readouts are taken by position, so their order in the project matters. A value
  // below 60 fits seconds but not, for instance, a year.
  const look = () =>
    run<unknown[]>(
      page,
      `const [seconds, backdrop] = JSON.parse(vm.toJSON()).recordMonitors
      const inPalette = type => flyout.getBlocksByType(type)[0].toString()
      return [seconds.value < 60, seconds.params, inPalette('sensing_current'),
        backdrop.value, backdrop.params, inPalette('looks_backdropnumbername')]`,
    )
  const asStored = [true, chosen, '当前时间的 秒', '默认场景', named, '背景 名称']
  await page.evaluate(
    address => (globalThis as unknown as IdePage).tavoIde!.loadProject(address),
    `${service.origin}${file}`,
  )
  await expect.poll(look).toEqual(asStored)
  // Choosing another sprite changes what is edited, and the palette's blocks must still show the
  // stored choices afterwards.
  await press(page, '小猫')
  await expect.poll(() => run(page, 'return vm.editingTarget.getName()')).toBe('小猫')
  await expect.poll(look).toEqual(asStored)
})
