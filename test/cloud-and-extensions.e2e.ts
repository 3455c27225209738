import type { Page } from 'puppeteer-core'
import type { WorkPlayer } from '#common/school/work-player'
import type { AudioEngine } from '#ide/audio/audio-engine'
import { defaultProjectDocument } from '#ide/gui/assets/default-project'
import type { IdePage } from '#ide/gui/page'
import type { ProjectDocument } from '#ide/vm/file/document'
import { type Block, type Field, field, script } from '#ide/vm/test-kit/script'
import { pressButton, run } from '#test/harness/blocks'
import { projectOpen } from '#test/harness/class-ide'
import { choose, press, save } from '#test/harness/menu-bar'
import { sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** The page's own globals, as functions inside it see them. */
declare const store: IdePage['store']
declare const said: string[]
declare const loudest: number
declare const tavoPlayer: WorkPlayer

const [stage, cola] = defaultProjectDocument.targets
const project: ProjectDocument = {
  ...defaultProjectDocument,
  name: '比分',
  targets: [stage!, { ...cola!, blocks: {} }],
  cloudVariable: {
    pub_variable: { best: ['最高分', 0] },
    pri_variable: { mine: ['我的分', 0] },
    pub_list: {},
    pri_list: {},
  },
}

const cloud = (id: string, text = id): Field => ({ id, text, variableType: 'cloud_variable' })
const [best, mine] = [
  { CLOUD_VARIABLE: cloud('best', '最高分') },
  { CLOUD_VARIABLE: cloud('mine', '我的分') },
]
const whenPressed = (key: string): Block => ['event_whenkeypressed', { KEY_OPTION: field(key) }]
const say = (message: string | Block): Block => ['looks_say', { MESSAGE: message }]

const scores: Block[][] = [
  [
    whenPressed('a'),
    ['data_changevariableby_cloud', { ...best, VALUE: 5 }],
    ['data_changevariableby_cloud', { ...mine, VALUE: 5 }],
  ],
  [whenPressed('z'), ['data_setvariableto_cloud', { ...best, VALUE: 0 }]],
  [whenPressed('r'), ['data_show_ranking_list', { ...mine, TYPE: field('false') }]],
  [['event_whenflagclicked'], ['data_showvariable_cloud', best], ['data_showvariable_cloud', mine]],
]

test('two students share a score, and each has one of their own', async ({ service, open }) => {
  const { account, assets, cloudData } = service.control.areas
  const other = account.students.add({ mobile: '13900000002', nickname: '小明', password: 'abc12345' }).id
  const file = assets.put('scores.sb3', JSON.stringify(project))
  // Either of them has the work.
  service.control.disturb(/\/projects\/5$/, { status: 200, body: { project: { id: 5, name: '分数' } } })
  const enter = async (student: number) => {
    const token = service.control.sessions.start(student)
    const page = await open(
      `static/ide/index.html?token=${token}&project_id=5&projectId=${service.origin}${file}`,
    )
    await addScripts(page, scores)
    await page.locator('button[aria-label=运行]').click()
    return page
  }
  const one = await enter(account.first.id)
  const two = await enter(other)
  const shows = (page: Page, values: string[]) => expect.poll(() => readouts(page)).toEqual(values)

  await expect.poll(() => online(two)).toBe(2)
  await one.keyboard.press('a')
  await shows(one, ['☁最高分5', '☁我的分5'])
  await shows(two, ['☁最高分5', '☁我的分0'])
  await one.keyboard.press('z')
  for (const page of [one, two]) await expect.poll(() => cloudValue(page, 'best')).toBe(0)

  await two.keyboard.press('r')
  const rows = () =>
    two.$$eval('header:has([alt=排行榜]) ~ div, header:has([alt=排行榜]) ~ ol li', all =>
      all.map(row => `${row.querySelector('img')!.alt} ${row.textContent}`),
    )
  await expect.poll(rows).toEqual(['第2名 小明0', '第1名 小米5'])
  await picture(two, 'cloud-ranking')

  await one.bringToFront()
  await one.locator('button[aria-label=停止]').click()
  await expect.poll(() => online(two)).toBe(1)

  // Outside a run nothing changes.
  const frames = cloudData.frames.length
  await run(one, `vm.runtime.toggleScript(vm.editingTarget.blocks.getHats('event_whenkeypressed')[1])`)
  await sees(one.mainFrame(), '调试模式下无法修改云变量或者云列表')
  expect(cloudData.frames).toHaveLength(frames)
})

const pen = (opcode: string, args = {}): Block => [`pen_${opcode}`, args]
const goTo = (x: number | Block, y: number): Block => ['motion_gotoxy', { X: x, Y: y }]
const note = (key: number): Block => ['music_playNoteForBeats', { NOTE: key, BEATS: 1 }]
const place = (info: string): Block => ['location_getlocationinfo', { info: field(info) }]
const programs: Block[][] = [
  [
    whenPressed('p'),
    goTo(-300, -200),
    pen('setPenColorToColor', { COLOR: '#ff00ff' }),
    pen('setPenSizeTo', { SIZE: 30 }),
    pen('penDown'),
    [
      'control_repeat',
      {
        TIMES: 4,
        SUBSTACK: [
          ['motion_movesteps', { STEPS: 200 }],
          ['motion_turnright', { DEGREES: 90 }],
        ],
      },
    ],
    pen('penUp'),
    pen('stamp'),
    goTo(300, 200),
    say('画好了'),
  ],
  [
    whenPressed('m'),
    ['music_setTempo', { TEMPO: 120 }],
    ['sensing_resettimer'],
    note(60),
    note(64),
    say(['operator_join', { STRING1: '弹了 ', STRING2: ['sensing_timer'] }]),
  ],
  [
    whenPressed('v'),
    [
      'control_wait_until',
      {
        CONDITION: [
          'operator_gt',
          { OPERAND1: ['videoSensing_videoOn', { ATTRIBUTE: 'motion', SUBJECT: 'Stage' }], OPERAND2: 0 },
        ],
      },
    ],
    say('动了'),
  ],
  [whenPressed('l'), ['location_startlocation']],
  [
    ['location_whenlocationsuc'],
    ['location_setscale', { scale: field('scale3') }],
    ['location_set_point', { LONGITUDE: place('longitude'), LATITUDE: place('latitude'), X: 100, Y: 0 }],
    goTo(['location_inputtransformation', { location: 116.41, menu: field('longitudex') }], 0),
    say(place('address')),
  ],
  [['location_whenlocationerr'], say('找不到')],
]

test('a new work draws, plays notes, knows its place and keeps its cloud variable', async ({
  service,
  open,
}) => {
  const { control } = service
  const token = control.sessions.start(control.areas.account.first.id)
  const page = await open(`static/ide/index.html?token=${token}`, { errorsExpected: true })
  await projectOpen(page)
  // The sprite of a new work moves about.
  await run(
    page,
    'for (const id of [...vm.editingTarget.blocks.getScripts()]) vm.editingTarget.blocks.deleteBlock(id)',
  )
  await addScripts(page, programs)
  const categories = () =>
    run<string>(page, 'return palette.getToolboxItems().map(item => item.getName?.()).filter(Boolean).join()')
  await expect.poll(categories).toContain('声音,画笔,侦测')

  // A cloud variable, in a work that the service does not know yet.
  await pressButton(page, 'variables', '建立一个云变量')
  await page.keyboard.type('星星')
  await press(page.mainFrame(), '确定')
  const star = () => run<string>(page, `return Object.keys(vm.runtime.getCloudVarManager().variables)[0]`)
  await expect.poll(star).toBeTruthy()
  // An undo leaves it alone: nothing would bring back the players' values.
  await run(page, 'workspace.undo(false)')
  const id = await star()
  await addScripts(page, [
    [whenPressed('s'), ['data_setvariableto_cloud', { CLOUD_VARIABLE: cloud(id, '星星'), VALUE: 7 }]],
  ])
  await page.locator('button[aria-label=运行]').click()
  await page.keyboard.press('s')
  await expect.poll(() => cloudValue(page, id)).toBe(7)

  const before = await colourAt(page, -200, -200)
  await page.keyboard.press('p')
  await says(page, /画好了/)
  expect(await colourAt(page, -200, -200)).toBe('pink')
  await picture(page, 'pen-square')
  await page.keyboard.press('m')
  expect(Number((await says(page, /^弹了/)).split(' ')[1])).toBeGreaterThan(0.95)
  await expect.poll(() => page.evaluate(() => loudest)).toBeGreaterThan(0.1)
  await page.keyboard.press('v')
  await says(page, /动了/)
  await page.keyboard.press('l')
  await says(page, /天安门/)
  expect(await run<number>(page, 'return vm.editingTarget.x')).toBeGreaterThan(200)
  control.disturb('/map/place', { status: 500 })
  await page.keyboard.press('l')
  await says(page, /找不到/)
  await page.locator('button[aria-label=停止]').click()
  expect(await colourAt(page, -200, -200)).toBe(before)

  const scripts = () =>
    run<object>(
      page,
      `return {
      blocks: Object.values(vm.editingTarget.blocks._blocks).map(({ opcode }) => opcode).sort(),
      grey: workspace.getAllBlocks().filter(block => block.getColour() === '#8d91a5').length,
      monitors: [...vm.runtime.getMonitorState().values()].map(({ opcode, params, visible }) => ({ opcode, params, visible })),
    }`,
    )
  for (const reporter of [id, 'music_getTempo'])
    await run(page, `palette.getFlyout().setCheckboxState('${reporter}', true)`)
  const monitors = [{ opcode: 'data_variable_cloud' }, { opcode: 'music_getTempo' }]
  await expect.poll(scripts).toMatchObject({ grey: 0, monitors })
  const saved = await scripts()
  await save(page.mainFrame())
  await choose(page.mainFrame(), '文件', '从作品中心载入')
  await press(page.mainFrame(), '我的趣味作品')
  await press(page.mainFrame(), '确认')
  await expect.poll(star).toBe(id)
  await expect.poll(() => cloudValue(page, id)).toBe(7)
  await expect.poll(scripts).toEqual(saved)
})

test('a work that is only played has its cloud values and finds its place', async ({ service, open }) => {
  const { assets, cloudData } = service.control.areas
  cloudData.values.set({ work: '5', variable: 'mine', student: '8' }, 12)
  const blocks = {
    start: { opcode: 'event_whenflagclicked', next: 'show', topLevel: true },
    show: {
      opcode: 'data_showvariable_cloud',
      parent: 'start',
      next: 'locate',
      fields: { CLOUD_VARIABLE: ['最高分', 'best'] },
    },
    locate: { opcode: 'location_startlocation', parent: 'show' },
    found: { opcode: 'location_whenlocationsuc', next: 'copy', topLevel: true },
    copy: {
      opcode: 'data_setvariableto_cloud',
      parent: 'found',
      fields: { CLOUD_VARIABLE: ['最高分', 'best'] },
      inputs: { VALUE: [2, 'own'] },
    },
    own: { opcode: 'data_variable_cloud', parent: 'copy', fields: { CLOUD_VARIABLE: ['我的分', 'mine'] } },
  }
  const file = assets.put('played.sb3', JSON.stringify({ ...project, targets: [stage, { ...cola, blocks }] }))
  const page = await open('static/ide/work-player.html')
  await page.evaluate(async address => {
    tavoPlayer.setUserInfo({ id: 8, nickname: '小明' })
    await tavoPlayer.loadProject(address, 5)
  }, `${service.origin}${file}`)
  await expect.poll(() => cloudData.frames.map(({ variable_id }) => variable_id)).toContain('mine')
  await page.evaluate(() => tavoPlayer.play())
  await expect.poll(() => cloudData.values.get({ work: '5', variable: 'best' })).toBe(12)
  await expect.poll(() => readouts(page)).toEqual(['☁最高分12'])
  await picture(page, 'played-work')
})

test('a work that is only played asks, sees by the camera, and waits for no speech', async ({
  service,
  open,
}) => {
  const blocks = {
    start: { opcode: 'event_whenflagclicked', next: 'ask', topLevel: true },
    ask: { opcode: 'sensing_askandwait', next: 'listen', inputs: { QUESTION: [1, [10, '你几岁？']] } },
    listen: { opcode: 'sensing_speech2text', next: 'look' },
    look: { opcode: 'control_wait_until', next: 'keep', inputs: { CONDITION: [2, 'moves'] } },
    moves: { opcode: 'operator_gt', inputs: { OPERAND1: [3, 'motion', [10, '']], OPERAND2: [1, [10, '0']] } },
    motion: {
      opcode: 'videoSensing_videoOn',
      inputs: { ATTRIBUTE: [1, 'attribute'], SUBJECT: [1, 'subject'] },
    },
    attribute: { opcode: 'videoSensing_menu_ATTRIBUTE', shadow: true, fields: { ATTRIBUTE: ['motion'] } },
    subject: { opcode: 'videoSensing_menu_SUBJECT', shadow: true, fields: { SUBJECT: ['Stage'] } },
    keep: {
      opcode: 'data_setvariableto',
      fields: { VARIABLE: ['年龄', 'age'] },
      inputs: { VALUE: [3, 'answer', [10, '']] },
      next: 'show',
    },
    answer: { opcode: 'sensing_answer' },
    show: { opcode: 'data_showvariable', fields: { VARIABLE: ['年龄', 'age'] } },
  }
  const targets = [
    { ...stage, variables: { age: ['年龄', 0] } },
    { ...cola, blocks },
  ]
  const work = { ...defaultProjectDocument, targets, extensions: ['videoSensing'] }
  const file = service.control.areas.assets.put('asking.sb3', JSON.stringify(work))
  const page = await open('static/ide/work-player.html')
  await page.evaluate(async address => {
    await tavoPlayer.loadProject(address, 5)
    tavoPlayer.play()
  }, `${service.origin}${file}`)
  await sees(page.mainFrame(), '你几岁？')
  await picture(page, 'played-question')
  await page.keyboard.type('8')
  await page.keyboard.press('Enter')
  await expect.poll(() => readouts(page)).toEqual(['年龄8'])
})

/** Puts scripts into the edited sprite, and notes what is said and heard from then on. */
async function addScripts(page: Page, scripts: Block[][]) {
  await projectOpen(page)
  await page.evaluate(
    xmls => {
      const vm = store!.getState().scratchGui.vm!
      for (const xml of xmls) vm.blockListener({ type: 'create', blockId: 'program', xml })
      vm.refreshWorkspace()
      if ('said' in globalThis) return
      const { renderer, audioEngine } = vm.runtime
      const page = Object.assign(globalThis, { said: [] as string[], loudest: 0 })
      for (const name of ['createTextSkin', 'updateTextSkin'] as const) {
        const draw = renderer![name].bind(renderer) as (...args: unknown[]) => never
        renderer![name] = (...args: unknown[]) => {
          page.said.push(args[name === 'createTextSkin' ? 1 : 2] as string)
          return draw(...args)
        }
      }
      const { output } = audioEngine as AudioEngine
      const meter = output.context.createAnalyser()
      output.connect(meter)
      const samples = new Float32Array(meter.fftSize)
      setInterval(() => {
        meter.getFloatTimeDomainData(samples)
        page.loudest = Math.max(page.loudest, ...samples)
      }, 20)
    },
    scripts.map(blocks => script(blocks)),
  )
}

/** Waits until a sprite says such a text. */
async function says(page: Page, text: RegExp): Promise<string> {
  const texts = () => page.evaluate(() => said)
  await expect.poll(texts).toEqual(expect.arrayContaining([expect.stringMatching(text)]))
  return (await texts()).find(each => text.test(each))!
}

/** What the stage shows of variables. */
const readouts = (page: Page) =>
  page.$$eval('[data-monitor]', monitors => monitors.map(({ textContent }) => textContent))

const online = (page: Page) => run<number>(page, 'return vm.runtime.getCloudVarManager().getOnlineCount()')
const cloudValue = (page: Page, id: string) =>
  run(page, `return vm.runtime.getCloudVarManager().variables['${id}']?.value`)

/** "pink" where the pen has drawn, else the colour itself. */
function colourAt(page: Page, x: number, y: number) {
  return page.evaluate(
    async (x, y) => {
      const vm = store!.getState().scratchGui.vm!
      const cover = await createImageBitmap(await (await fetch(await vm.getProjectCover())).blob())
      const canvas = new OffscreenCanvas(1, 1)
      const context = canvas.getContext('2d')!
      const scale = cover.width / 960
      context.drawImage(cover, -cover.width / 2 - x * scale, -cover.height / 2 + y * scale)
      const [red, green, blue] = context.getImageData(0, 0, 1, 1).data as unknown as number[]
      return red! > 200 && green! < 60 && blue! > 200 ? 'pink' : `${red} ${green} ${blue}`
    },
    x,
    y,
  )
}
