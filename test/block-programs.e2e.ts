/*
 * Drives the player pages in a real browser. Tests put their own programs into the sprite through
 * the virtual machine's block listener, start them by the button or the green flag, and then read
 * the outcome from the page or from `vm.runtime`. Functions given to `evaluate` and
 * `waitForFunction` run inside the page, so what they use from here has to be passed as an
 * argument. What takes time is waited for first, and the plain comparisons after it expect a
 * settled state.
 */
import type { Page } from 'puppeteer-core'
import type { WorkPlayer } from '#common/school/work-player'
import { defaultProjectDocument } from '#ide/gui/assets/default-project'
import { type Block, field, script, variable } from '#ide/vm/test-kit/script'
import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { sees } from '#test/harness/sign-in'
import { expect, picture, test } from './harness/test'

/**
 * These two exist only in the page. Declaring them lets the functions that run there be
 * type-checked, while using them directly in a test would throw.
 */
declare const vm: VirtualMachine
declare const tavoPlayer: WorkPlayer

const score = variable('score')
const whenRun: Block = ['event_whenflagclicked']

/** The sprite's scripts, as the blocks workspace reports them. */
const scripts = {
  run: script([
    whenRun,
    ['data_setvariableto', { VARIABLE: score, VALUE: 0 }],
    ['motion_glidesecstoxy', { SECS: 0.3, X: 200, Y: 100 }],
    ['looks_nextcostume'],
    ['looks_say', { MESSAGE: '好了' }],
    ['control_repeat', { TIMES: 3, SUBSTACK: [['control_create_clone_of', { CLONE_OPTION: '_myself_' }]] }],
  ]),
  clones: script([
    ['control_start_as_clone'],
    ['data_changevariableby', { VARIABLE: score, VALUE: 1 }],
    ['motion_turnleft', { DEGREES: ['operator_random', { FROM: 20, TO: 340 }] }],
    ['control_forever', { SUBSTACK: [['motion_movesteps', { STEPS: 60 }], ['motion_ifonedgebounce']] }],
  ]),
  key: script([
    ['event_whenkeypressed', { KEY_OPTION: field('a') }],
    ['motion_turnright', { DEGREES: 90 }],
  ]),
  forever: script([['control_forever', { SUBSTACK: [['motion_turnleft', { DEGREES: 5 }]] }]], 'forever'),
}

const clone: Block = ['control_create_clone_of', { CLONE_OPTION: '_myself_' }]
/**
 * The flag makes one clone, and each clone adds 1 to the score, makes the next one and deletes
 * itself. So the score grows without end while few clones live at a time.
 */
const endlessClones = [
  script([whenRun, clone]),
  script([
    ['control_start_as_clone'],
    ['data_changevariableby', { VARIABLE: score, VALUE: 1 }],
    clone,
    ['control_delete_this_clone'],
  ]),
]

test('a block program runs, and the stop undoes the run', async ({ open }) => {
  const page = await open('static/ide/player.html')
  await page.waitForFunction(() => vm.editingTarget && !vm.projectLoadingState)
  await page.evaluate(
    (programs, monitor) => {
      // The ids are copied before the loop, so deleting cannot disturb it even if `getScripts`
      // hands out its live list.
      for (const id of [...vm.editingTarget!.blocks.getScripts()])
        vm.blockListener({ type: 'delete', blockId: id })
      // The variable comes before the programs that set it and the monitor that shows it, as both
      // refer to it.
      vm.blockListener({ type: 'var_create', varId: 'score', varName: 'score', varType: '', isLocal: false })
      for (const xml of programs) vm.blockListener({ type: 'create', blockId: 'program', xml })
      vm.monitorBlockListener({ type: 'create', blockId: 'score', xml: monitor })
      vm.monitorBlockListener({ type: 'change', blockId: 'score', element: 'checkbox', newValue: true })
      // Puts the sprite at the place and direction that `start` below expects again after a stop.
      vm.postSpriteInfo({ x: 0, y: 0, direction: 0, size: 60 })
    },
    Object.values(scripts),
    script([['data_variable', { VARIABLE: score }]], 'score'),
  )
  // `targets` counts the stage and the clones too: 2 at rest, and 5 with three clones.
  const state = () =>
    page.evaluate(() => {
      const { x, y, direction, currentCostume } = vm.editingTarget!
      return { x, y, direction, currentCostume, targets: vm.runtime.targets.length }
    })
  // The first list item of the page is the monitor, with name and value parted by a space. The
  // text has to match entirely, so "score 3" does not pass for "score 30".
  const reads = (text: string) =>
    page.waitForFunction(wanted => document.querySelector('li')?.textContent === wanted, {}, text)
  const press = (name: string) => page.locator(`::-p-aria([name="${name}"][role="button"])`).click()
  const start = { x: 0, y: 0, direction: 0, currentCostume: 0, targets: 2 }

  await reads('score 0')
  expect(await state()).toEqual(start)

  await press('运行')
  await reads('score 3')
  // Three clones add 1 each, which gives score 3 and 2 + 3 = 5 targets. The clones turn and walk,
  // but the sprite itself keeps direction 0 at the end of its glide.
  expect(await state()).toEqual({ x: 200, y: 100, direction: 0, currentCostume: 1, targets: 5 })
  // The clones wander for a while, and none gets lost.
  const isNearEdge = () =>
    vm.runtime.targets.slice(2).some(({ x, y }) => Math.abs(x) > 380 || Math.abs(y) > 260)
  // `slice(2)` leaves out the stage and the sprite itself. A clone must first come near an edge,
  // or the next wait could be met before any had been there. Then comes a moment when no clone
  // touches an edge, which shows that they all bounce back.
  await page.waitForFunction(isNearEdge)
  await page.waitForFunction(() => !vm.runtime.targets.slice(2).some(clone => clone.isTouchingEdge()))
  await picture(page, 'block-program')

  await page.keyboard.press('a')
  // From 0 a right turn of 90 leads to -90, so turning right lowers the direction here.
  await page.waitForFunction(() => vm.editingTarget!.direction === -90)

  await press('停止')
  await reads('score 0')
  expect(await state()).toEqual(start)
  // The clones have to leave the renderer as well, not just the list of targets.
  expect(await page.evaluate(() => vm.renderer!.getSpriteDrawList().length)).toBe(1)
  // With nothing left to run, the machine also ends its own timer.
  await page.waitForFunction(() => vm.runtime._steppingInterval === undefined)

  // The first click starts this script and the second one stops it. The state is compared right
  // after the second, so the undoing must be done by the time the call returns.
  const click = () => page.evaluate(() => vm.blockListener({ element: 'stackclick', blockId: 'forever' }))
  await click()
  await page.waitForFunction(() => vm.editingTarget!.direction !== 0)
  await click()
  expect(await state()).toEqual(start)

  // Clones that start each other without end leave the page its time.
  await page.evaluate(programs => {
    for (const id of [...vm.editingTarget!.blocks.getScripts()])
      vm.blockListener({ type: 'delete', blockId: id })
    for (const xml of programs) vm.blockListener({ type: 'create', blockId: 'program', xml })
  }, endlessClones)
  await press('运行')
  // The number is the second part of the monitor's text. The wait itself needs turns of the page's
  // event loop, so it could not end if the clones took all the time.
  await page.waitForFunction(() => Number(document.querySelector('li')?.textContent?.split(' ')[1]) > 100)
  await press('停止')
  await reads('score 0')
  expect(await state()).toEqual(start)
})

/** Opens the page of a single work, and runs this in its sprite. */
async function play(open: (path: string) => Promise<Page>, ...programs: Block[][]) {
  const page = await open('static/ide/player.html')
  await page.waitForFunction(() => vm.editingTarget && !vm.projectLoadingState)
  await page.evaluate(
    xmls => {
      for (const id of [...vm.editingTarget!.blocks.getScripts()])
        vm.blockListener({ type: 'delete', blockId: id })
      for (const xml of xmls) vm.blockListener({ type: 'create', blockId: 'program', xml })
      // Each program stands under a flag of its own, so this starts them all together. Nothing
      // waits for their effects here; the callers do that.
      vm.greenFlag()
    },
    programs.map(program => script([whenRun, ...program])),
  )
  return page
}

const ask = (QUESTION: string): Block => ['sensing_askandwait', { QUESTION }]

test('a program that asks gets its answer beside the stage', async ({ open }) => {
  const page = await play(open, [ask('你几岁？')])
  // The box takes the focus by itself, and keys typed before that would not reach it.
  await page.waitForFunction(() => document.activeElement?.matches('input'))
  await page.keyboard.type('8')
  await page.keyboard.press('Enter')
  const answer = () => page.evaluate(() => (vm.runtime.getOpcodeFunction('sensing_answer') as () => string)())
  await expect.poll(answer).toBe('8')
  expect(await page.$('form')).toBeNull()
})

test('each question begins with an empty box, and no second press answers it', async ({ open }) => {
  // The first script asks at once. The second waits a second, stops the first in the middle of its
  // question, and asks two of its own in a row, so what was typed for the withdrawn question must
  // not show up in the next.
  const page = await play(
    open,
    [ask('你叫什么？')],
    [
      ['control_wait', { DURATION: 1 }],
      ['control_stop', { STOP_OPTION: field('other scripts in sprite') }],
      ask('你几岁？'),
      ask('你在哪里？'),
    ],
  )
  const box = () =>
    page.$eval('form', form => {
      const input = form.querySelector('input')!
      return [form.querySelector('label')!.textContent, input.value, document.activeElement === input]
    })
  await page.waitForSelector('input:focus')
  await page.keyboard.type('小')
  await expect.poll(box).toEqual(['你几岁？', '', true])
  await page.keyboard.type('8')
  // The first of the two presses answers with 8. The second may already meet the next question,
  // which has to stay open.
  await page.locator('form button').click({ count: 2 })
  await expect.poll(box).toEqual(['你在哪里？', '', true])
  // A wrong answer could also arrive a little later, so the same is checked again after a pause.
  await new Promise(done => setTimeout(done, 300))
  expect(await box()).toEqual(['你在哪里？', '', true])
})

test('in a played work only what the program lets go can be dragged, and the camera has the stage’s size', async ({
  open,
}) => {
  // The long wait keeps the program running while the sprite is pulled.
  const page = await play(open, [
    ['sensing_setdragmode', { DRAG_MODE: field('draggable') }],
    ['control_wait', { DURATION: 60 }],
  ])
  // The sprite goes back to the middle before each pull, or the second one would find it beyond 50
  // already. It is taken at the centre of the canvas and pulled 80 pixels to the right.
  const pull = async () => {
    await page.evaluate(() => vm.editingTarget!.setXY(0, 0))
    const { x, y, width, height } = (await (await page.$('canvas'))!.boundingBox())!
    const [left, top] = [x + width / 2, y + height / 2]
    await page.mouse.move(left, top)
    await page.mouse.down()
    await page.mouse.move(left + 80, top, { steps: 20 })
    await page.mouse.up()
    return page.evaluate(() => vm.editingTarget!.x > 50)
  }
  await page.waitForFunction(() => vm.editingTarget!.draggable)
  expect(await pull()).toBe(true)
  await page.evaluate(() => vm.stopAll())
  expect(await pull()).toBe(false)

  const modes = await page.evaluate(async () => {
    const { runtime } = vm
    const found = []
    // The mode follows from the proportions: 1280 by 720 is 16:9, 700 by 1000 is higher than wide,
    // and 960 by 720 and 480 by 360 are both 4:3.
    for (const stageSize of [
      [1280, 720],
      [700, 1000],
      [960, 720],
      [480, 360],
    ]) {
      const project = { ...JSON.parse(vm.toJSON()), stageSize }
      await vm.loadProject(JSON.stringify(project))
      found.push(runtime._stageMode)
    }
    return found
  })
  expect(modes).toEqual(['landscape_16_9', 'portrait', 'landscape_4_3', 'landscape_4_3'])
})

test('where the browser cannot draw a work, both players say so, and the host gets its answers', async ({
  service,
  open,
}) => {
  const before = (page: Page) =>
    page.evaluateOnNewDocument(() => {
      const { getContext } = HTMLCanvasElement.prototype
      HTMLCanvasElement.prototype.getContext = function (
        this: HTMLCanvasElement,
        kind: string,
        ...options: unknown[]
      ) {
        // The pattern fits every kind of WebGL context, while others, such as 2d, still work. The
        // original needs the canvas as its `this`.
        return /webgl/.test(kind) ? null : getContext.call(this, kind, ...options)
      } as typeof getContext
    })
  const told = '这个浏览器画不出作品的画面'
  await sees(await open('static/ide/player.html', { before }), told)
  const page = await open('static/ide/work-player.html', { before })
  await sees(page, told)
  await picture(page, 'player-without-webgl')
  const file = service.control.areas.assets.put('work.sb3', JSON.stringify(defaultProjectDocument))
  // The host registers its callback before it loads, then plays and stops. Although nothing can be
  // drawn, loading must resolve and the callback must have run by the time `stop` returns.
  const stops = await page.evaluate(async address => {
    let stops = 0
    tavoPlayer.onStop!(() => stops++)
    await tavoPlayer.loadProject(address)
    tavoPlayer.play()
    tavoPlayer.stop()
    return stops
  }, `${service.origin}${file}`)
  expect(stops).toBeGreaterThan(0)
})
