import { expect, test, vi } from 'vitest'
import { escapeXml } from '#common/xml-text'
import { addScript, addVariables, preparePage } from '../test-kit/run'
import { type Argument, type Block, field, list, message, variable } from '../test-kit/script'
import { addTarget, smallProject } from '../test-kit/stage-and-sprite'

preparePage()

/** Runs a script of the sprite "cat" under the green flag for the given time, in steps of 25 ms. */
function run(blocks: readonly Block[], milliseconds = 200) {
  const project = smallProject()
  const { vm, cat, stage } = project
  addTarget(vm, 'dog', ['dog']).setXY(30, 40)
  addVariables(stage, { x: 0, y: 0, numbers: [1, 2, 3], letters: ['a', 'B', 'c'] })
  addScript(cat, [['event_whenflagclicked'], ...blocks])
  vm.greenFlag()
  vi.advanceTimersByTime(milliseconds)
  return project
}

const set = (value: Argument): Block => ['data_setvariableto', { VARIABLE: variable('x'), VALUE: value }]
const addTo = (id: string, value: Argument = 1): Block => [
  'data_changevariableby',
  { VARIABLE: variable(id), VALUE: value },
]
const read = (id: string): Block => ['data_variable', { VARIABLE: variable(id) }]
const numbers = list('numbers')
const letters = list('letters')
const call = (opcode: string, args: Record<string, Argument> = {}): Block => [opcode, args]
const arith = (one: Argument, operator: string, two: Argument) =>
  call('operator_arith', { NUM1: one, OPERATOR: field(operator), NUM2: two })
const compares = (one: Argument, operator: string, two: Argument) =>
  call('operator_compare', { OPERAND1: one, OPERATOR: field(operator), OPERAND2: two })
const math = (operator: string, number: Argument) =>
  call('operator_mathop', { OPERATOR: field(operator), NUM: number })

test.for<[Block, unknown]>([
  [arith(2, '+', '3'), 5],
  [arith(2, '-', 'abc'), 2],
  [arith(2, '*', 1.5), 3],
  [arith(1, '/', 0), Number.POSITIVE_INFINITY],
  [arith(arith(0, '/', 0), '+', 1), 1],
  [call('operator_add', { NUM1: '', NUM2: 4 }), 4],
  [call('operator_subtract', { NUM1: 1, NUM2: 4 }), -3],
  [call('operator_multiply', { NUM1: 3, NUM2: 4 }), 12],
  [call('operator_divide', { NUM1: 1, NUM2: 4 }), 0.25],
  [call('operator_power', { NUM1: 2, NUM2: 10 }), 1024],
  [call('operator_mod', { NUM1: -7, NUM2: 3 }), 2],
  [call('operator_mod', { NUM1: 7, NUM2: -3 }), -2],
  [call('operator_round', { NUM: -2.5 }), -2],
  [math('sin', 180), 0],
  [math('cos', 60), 0.5],
  [math('tan', 90), Number.POSITIVE_INFINITY],
  [math('ceiling', 1.2), 2],
  [math('e ^', 0), 1],
  [math('10 ^', 2), 100],
  [compares('10', '>', 9.5), true],
  [compares('Apple', '=', 'apple'), true],
  [compares('', '=', 0), false],
  [compares(' ', '<', 0), true],
  [compares(3, '==', '3.0'), true],
  [call('operator_lt', { OPERAND1: 'b', OPERAND2: 'A' }), false],
  [call('operator_lt_equals', { OPERAND1: 2, OPERAND2: 2 }), true],
  [call('operator_gt_equals', { OPERAND1: 1, OPERAND2: 2 }), false],
  [call('operator_equals', { OPERAND1: 'x', OPERAND2: 'y' }), false],
  [call('operator_gt', { OPERAND1: 'x', OPERAND2: 'y' }), false],
  [call('operator_and', { OPERAND1: compares(1, '<', 2) }), false],
  [call('operator_or', { OPERAND1: compares(1, '<', 2) }), true],
  [call('operator_not'), true],
  [call('operator_join', { STRING1: '苹果', STRING2: 5 }), '苹果5'],
  [call('operator_letter_of', { LETTER: 2, STRING: '苹果' }), '果'],
  [call('operator_letter_of', { LETTER: 0, STRING: 'apple' }), ''],
  [call('operator_length', { STRING: 'apple' }), 5],
  [call('operator_contains', { STRING1: 'Apple', STRING2: 'PL' }), true],
  [call('data_itemoflist', { LIST: letters, INDEX: 'last' }), 'c'],
  [call('data_itemoflist', { LIST: letters, INDEX: 4 }), ''],
  [call('data_itemoflist', { LIST: letters, INDEX: call('math_integer', { NUM: field('last') }) }), 'c'],
  [call('data_itemnumoflist', { LIST: letters, ITEM: 'b' }), 2],
  [call('data_listcontainsitem', { LIST: numbers, ITEM: '02' }), true],
  [call('data_lengthoflist', { LIST: numbers }), 3],
  [call('data_listcontents', { LIST: numbers }), '1 2 3'],
  [call('data_listcontents', { LIST: letters }), 'aBc'],
  [call('looks_costumenumbername', { NUMBER_NAME: field('name') }), 'sit'],
  [call('looks_backdropnumbername', { NUMBER_NAME: field('number') }), 1],
  [call('looks_size'), 100],
  [call('argument_reporter_string_number', { VALUE: field('height') }), 0],
  [call('sensing_of_nothing'), ''],
  [call('sensing_spritevisible'), true],
  [call('sensing_touchingobject', { TOUCHINGOBJECTMENU: '_edge_' }), false],
  [call('sensing_distanceto', { DISTANCETOMENU: 'dog' }), 50],
  [call('sensing_distanceto', { DISTANCETOMENU: 'nobody' }), 10_000],
  [call('sensing_directionto', { DIRECTIONTOMENU: 'nobody' }), 0],
  [call('operator_round', { NUM: call('sensing_directionto', { DIRECTIONTOMENU: 'dog' }) }), 53],
  [call('sensing_of', { PROPERTY: field('y position'), OBJECT: 'dog' }), 40],
  [call('sensing_of', { PROPERTY: field('costume #'), OBJECT: '_stage_' }), 1],
  [call('sensing_of', { PROPERTY: field('backdrop name'), OBJECT: '_stage_' }), 'day'],
  [call('sensing_of', { PROPERTY: field('size'), OBJECT: 'nobody' }), 0],
  [call('sensing_of', { PROPERTY: field('no variable'), OBJECT: 'dog' }), 0],
  [call('sensing_keypressed', { KEY_OPTION: 'any' }), false],
  [call('sensing_mousedown'), false],
  [call('sensing_loudness'), -1],
  [call('sensing_username'), ''],
  [call('sound_volume'), 100],
])('%j is %s', ([reporter, value]) => {
  expect(run([set(reporter)]).stage.variables.x!.value).toBe(value)
})

test('the time is that of the student', () => {
  const reported = (reporter: Block) => run([set(reporter)]).stage.variables.x!.value
  vi.setSystemTime(new Date(2024, 1, 29, 13, 5, 9))
  const parts = ['YEAR', 'MONTH', 'DATE', 'DAYOFWEEK', 'HOUR', 'MINUTE', 'SECOND']
  const values = parts.map(part => reported(call('sensing_current', { CURRENTMENU: field(part) })))
  expect(values.slice(0, 6)).toEqual([2024, 2, 29, 5, 13, 5])
  vi.setSystemTime(new Date(2000, 0, 2, 12))
  expect(reported(call('sensing_dayssince2000'))).toBeCloseTo(1.5, 4)
})

test('random numbers include both ends, and are whole between whole ones', () => {
  const values = new Set<unknown>()
  const roll = call('operator_random', { FROM: 1, TO: 3 })
  const { stage } = run([
    ['control_repeat', { TIMES: 200, SUBSTACK: [call('data_addtolist', { LIST: numbers, ITEM: roll })] }],
  ])
  for (const value of stage.variables.numbers!.value as number[]) values.add(value)
  expect([...values].sort()).toEqual([1, 2, 3])
  const fraction = run([set(call('operator_random', { FROM: 1, TO: 1.5 }))]).stage.variables.x!
    .value as number
  expect(fraction > 1 && fraction < 1.5).toBe(true)
})

const isAbove = (limit: number) => compares(read('x'), '>', limit)

test.for<[string, Block[], Record<string, unknown>]>([
  [
    'repeat rounds its times and reads them once',
    [set(2.6), call('control_repeat', { TIMES: read('x'), SUBSTACK: [addTo('x', 1)] })],
    { x: 5.6 },
  ],
  [
    'repeat below 1 makes no turn',
    [call('control_repeat', { TIMES: 0.4, SUBSTACK: [addTo('x')] })],
    { x: 0 },
  ],
  [
    'repeat until tests at every turn',
    [call('control_repeat_until', { CONDITION: isAbove(3), SUBSTACK: [addTo('x')] })],
    { x: 4 },
  ],
  ['if', [call('control_if', { CONDITION: isAbove(3), SUBSTACK: [addTo('x')] }), addTo('x', 2)], { x: 2 }],
  [
    'if else',
    [
      call('control_if_else', { CONDITION: isAbove(3), SUBSTACK: [addTo('x')], SUBSTACK2: [addTo('x', 5)] }),
      addTo('y'),
    ],
    { x: 5, y: 1 },
  ],
  [
    'stop this script',
    [addTo('x'), call('control_stop', { STOP_OPTION: field('this script') }), addTo('x')],
    { x: 1 },
  ],
  [
    'add to, insert into, replace in and delete from a list',
    [
      call('data_addtolist', { LIST: numbers, ITEM: 4 }),
      call('data_insertatlist', { LIST: numbers, ITEM: 0, INDEX: 1 }),
      call('data_insertatlist', { LIST: numbers, ITEM: 9, INDEX: 6 }),
      call('data_insertatlist', { LIST: numbers, ITEM: 9, INDEX: 8 }),
      call('data_replaceitemoflist', { LIST: numbers, ITEM: 'x', INDEX: 2 }),
      call('data_deleteoflist', { LIST: numbers, INDEX: 'last' }),
      call('data_deletealloflist', { LIST: letters }),
    ],
    { numbers: [0, 'x', 2, 3, 4], letters: [] },
  ],
  ['delete all by its index', [call('data_deleteoflist', { LIST: numbers, INDEX: 'all' })], { numbers: [] }],
  [
    'a variable of the stage by its name',
    [set(7), addTo('y', call('sensing_of', { PROPERTY: field('x'), OBJECT: '_stage_' }))],
    { y: 7 },
  ],
  ['a block without an operation is passed over', [call('pen_clear'), addTo('x')], { x: 1 }],
])('%s', ([, blocks, values]) => {
  const { variables } = run(blocks).stage
  expect(Object.fromEntries(Object.keys(values).map(id => [id, variables[id]!.value]))).toEqual(values)
})

const move = (opcode: string, args: Record<string, Argument> = {}): Block[] => [[opcode, args]]

test.for<[string, Block[], object]>([
  [
    'steps go along the direction',
    [...move('motion_pointindirection', { DIRECTION: 90 }), ...move('motion_movesteps', { STEPS: 50 })],
    { x: 0, y: 50 },
  ],
  ['left is plus', move('motion_turnleft', { DEGREES: 30 }), { direction: 30 }],
  ['right is minus', move('motion_turnright', { DEGREES: 90 }), { direction: -90 }],
  [
    'turn by menu',
    move('motion_turnorientation', { TOWARDS: field('_right_'), DEGREES: 10 }),
    { direction: -10 },
  ],
  ['go to a sprite', move('motion_goto', { TO: 'dog' }), { x: 30, y: 40 }],
  ['go to nobody', move('motion_goto', { TO: 'nobody' }), { x: 0, y: 0 }],
  ['go beyond the edge', move('motion_gotoxy', { X: 1000, Y: -1000 }), { x: 1000, y: -1000 }],
  [
    'set and change',
    [
      ...move('motion_setx', { X: 5 }),
      ...move('motion_changexby', { DX: 2 }),
      ...move('motion_sety', { Y: 1 }),
      ...move('motion_changeyby', { DY: -3 }),
    ],
    { x: 7, y: -2 },
  ],
  [
    'point towards a sprite',
    [...move('motion_gotoxy', { X: 30, Y: 0 }), ...move('motion_pointtowards', { TOWARDS: 'dog' })],
    { direction: 90 },
  ],
  [
    'point towards the place where it is',
    [
      ...move('motion_goto', { TO: 'dog' }),
      ...move('motion_pointindirection', { DIRECTION: 45 }),
      ...move('motion_pointtowards', { TOWARDS: 'dog' }),
    ],
    { direction: 45 },
  ],
  ['glide at once', move('motion_glidesecstoxy', { SECS: 0, X: 10, Y: 20 }), { x: 10, y: 20 }],
  ['glide and arrive exactly', move('motion_glidesecstoxy', { SECS: 0.11, X: 10, Y: 20 }), { x: 10, y: 20 }],
  ['glide evenly', move('motion_glidemovesteps', { SECS: 0.35, STEPS: 70 }), { x: 35, y: 0 }],
  ['glide to a sprite', move('motion_glideto', { SECS: 0.1, TO: 'dog' }), { x: 30, y: 40 }],
  ['turn evenly', move('motion_glidedirection', { SECS: 0.35, DEGREES: 180 }), { direction: 90 }],
  [
    'turn back at the edge',
    [
      ...move('motion_gotoxy', { X: 470, Y: 0 }),
      ...move('motion_pointindirection', { DIRECTION: 30 }),
      ...move('motion_ifonedgebounce'),
    ],
    { x: 430, direction: 150 },
  ],
  [
    'turn back to a round direction',
    [
      ...move('motion_gotoxy', { X: -470, Y: 0 }),
      ...move('motion_pointindirection', { DIRECTION: 180 }),
      ...move('motion_ifonedgebounce'),
    ],
    { direction: 0 },
  ],
  [
    'rotation style',
    [
      ...move('motion_setrotationstyle', { STYLE: field('left-right') }),
      ...move('motion_setrotationstyle', { STYLE: field('upside down') }),
    ],
    { rotationStyle: 'left-right' },
  ],
  ['costume by number, wrapping', move('looks_switchcostumeto', { COSTUME: 4 }), { currentCostume: 1 }],
  ['costume by name', move('looks_switchcostumeto', { COSTUME: 'run' }), { currentCostume: 1 }],
  [
    'costume by its neighbour',
    move('looks_switchcostumeto', { COSTUME: 'previous costume' }),
    { currentCostume: 1 },
  ],
  ['unknown costume', move('looks_switchcostumeto', { COSTUME: 'fly' }), { currentCostume: 0 }],
  ['next costume wraps', [...move('looks_nextcostume'), ...move('looks_nextcostume')], { currentCostume: 0 }],
  [
    'size, width and height',
    [
      ...move('looks_setsizeto', { SIZE: 50 }),
      ...move('looks_changewhby', { WIDTHHEIGHT: field('WIDTH'), CHANGE: 10 }),
    ],
    { size: 50, width: 60, height: 50 },
  ],
  ['hide', move('looks_hide'), { visible: false }],
  ['drag mode', move('sensing_setdragmode', { DRAG_MODE: field('draggable') }), { draggable: true }],
  [
    'volume stays inside its limits',
    [...move('sound_setvolumeto', { VOLUME: 30 }), ...move('sound_changevolumeby', { VOLUME: -50 })],
    { volume: 0 },
  ],
  [
    'sound effects stay inside their limits',
    [
      ...move('sound_seteffectto', { EFFECT: field('PITCH'), VALUE: 500 }),
      ...move('sound_changeeffectby', { EFFECT: field('PAN'), VALUE: -30 }),
      ...move('sound_changeeffectby', { EFFECT: field('PAN'), VALUE: 10 }),
    ],
    { soundEffects: { pitch: 360, pan: -20 } },
  ],
  [
    'no sound effects',
    [...move('sound_seteffectto', { EFFECT: field('PAN'), VALUE: 50 }), ...move('sound_cleareffects')],
    { soundEffects: { pitch: 0, pan: 0 } },
  ],
  [
    'effects stay inside their limits',
    [
      ...move('looks_seteffectto', { EFFECT: field('GHOST'), VALUE: 120 }),
      ...move('looks_changeeffectby', { EFFECT: field('BRIGHTNESS'), CHANGE: -500 }),
    ],
    { effects: expect.objectContaining({ ghost: 100, brightness: -100 }) },
  ],
])('%s', ([, blocks, expected]) => {
  expect(run(blocks).cat).toMatchObject(expected)
})

test('a message reaches every hat with its name, whatever its id and letter case', () => {
  const { vm, cat, stage } = smallProject()
  addVariables(stage, { x: 0 })
  for (const [id, name] of [
    ['go', 'Go'],
    ['from elsewhere', 'Go'],
    ['other', 'go'],
    ['go', 'Gone'],
  ] as const) {
    addScript(cat, [['event_whenbroadcastreceived', { BROADCAST_OPTION: message(id, name) }], addTo('x')])
  }
  const menu = call('event_broadcast_menu', { BROADCAST_OPTION: message('go', 'Go') })
  addScript(stage, [['event_whenflagclicked'], ['event_broadcast', { BROADCAST_INPUT: menu }]])
  vm.greenFlag()
  vi.advanceTimersByTime(50)
  expect(stage.variables.x!.value).toBe(3)

  stage.createVariable('go', 'Go', 'broadcast_msg')
  for (const [action, marked] of [
    ['SHOW_SENDERS', [true, false]],
    ['SHOW_RECEIVERS', [false, true]],
    ['CLEAR', [false, false]],
  ] as const) {
    vm.handleBroadcastTarget(action, 'go')
    expect([stage.marked, cat.marked]).toEqual(marked)
  }
})

test('broadcast and wait goes on when the scripts that it started have ended', () => {
  const { vm, cat, stage } = smallProject()
  addVariables(stage, { x: 0 })
  stage.createVariable('go', 'Go', 'broadcast_msg')
  addScript(stage, [
    ['event_whenbroadcastreceived', { BROADCAST_OPTION: message('go', 'Go') }],
    ['control_wait', { DURATION: 0.1 }],
    addTo('x'),
  ])
  const menu = call('event_broadcast_menu', { BROADCAST_OPTION: message('go', 'Go') })
  addScript(cat, [
    ['event_whenflagclicked'],
    ['event_broadcastandwait', { BROADCAST_INPUT: menu }],
    addTo('x', read('x')),
    ['event_broadcast', { BROADCAST_INPUT: 'gO' }],
  ])
  vm.greenFlag()
  vi.advanceTimersByTime(75)
  expect(stage.variables.x!.value).toBe(0)
  vi.advanceTimersByTime(75)
  expect(stage.variables.x!.value).toBe(2)
  vi.advanceTimersByTime(200)
  expect(stage.variables.x!.value).toBe(3)
})

test('a backdrop starts the scripts that wait for it, and can wait for them', () => {
  const { vm, cat, stage } = smallProject()
  addVariables(stage, { x: 0 })
  addScript(cat, [
    ['event_whenbackdropswitchesto', { BACKDROP: field('night') }],
    ['control_wait', { DURATION: 0.1 }],
    addTo('x'),
  ])
  addScript(stage, [
    ['event_whenflagclicked'],
    ['looks_switchbackdroptoandwait', { BACKDROP: 'next backdrop' }],
    addTo('x', read('x')),
    ['looks_switchbackdropto', { BACKDROP: 'random backdrop' }],
  ])
  vm.greenFlag()
  vi.advanceTimersByTime(300)
  expect(stage.variables.x!.value).toBe(2)
  expect(stage.currentCostume).not.toBe(1)
})

test('speech bubbles follow their sprite, and a timed one goes unless a newer text stands there', () => {
  const { renderer, cat } = run(
    [
      ['looks_sayforsecs', { MESSAGE: 'hello', SECS: 0.1 }],
      ['looks_think', { MESSAGE: call('operator_divide', { NUM1: 10, NUM2: 3 }) }],
      ['looks_subtitleforsecs', { MESSAGE: 0.004, SECS: 0.1 }],
    ],
    50,
  )
  expect([...renderer.texts.values()]).toEqual(['hello'])
  vi.advanceTimersByTime(100)
  expect([...renderer.texts.values()]).toEqual(['3.33', '0.004'])
  const bubble = [...renderer.drawables.values()].find(({ group }) => group === 'subtitle')!
  cat.setXY(100, 0)
  expect(bubble.properties.position).toEqual([150, 150])
  cat.setXY(400, 0)
  expect(bubble.properties.position).toEqual([250, 150])
  // Of a text that is higher than the stage the beginning shows.
  renderer.getCurrentSkinSize = () => [150, 900]
  cat.setXY(400, -100)
  expect(bubble.properties.position).toEqual([200, 360])
  cat.setVisible(false)
  expect(bubble.properties.visible).toBe(false)
  vi.advanceTimersByTime(200)
  expect([...renderer.texts.values()]).toEqual(['3.33'])
})

test('a timed text goes when its script is ended early', () => {
  const { renderer, cat } = run(
    [
      ['control_wait', { DURATION: 0.05 }],
      call('control_stop', { STOP_OPTION: field('other scripts in sprite') }),
      ['control_wait', { DURATION: 1 }],
    ],
    25,
  )
  cat.runtime.toggleScript(addScript(cat, [['looks_sayforsecs', { MESSAGE: 'hello', SECS: 2 }]]))
  vi.advanceTimersByTime(25)
  expect([...renderer.texts.values()]).toEqual(['hello'])
  vi.advanceTimersByTime(100)
  expect([...renderer.texts.values()]).toEqual([])
})

test('a text that changes all the time stays in the box that is there: a new one would never be seen', () => {
  const count: Block[] = [
    ['looks_say', { MESSAGE: read('x') }],
    ['looks_subtitle', { MESSAGE: read('x') }],
    addTo('x'),
  ]
  const { renderer } = run([['control_forever', { SUBSTACK: count }]], 25)
  const boxes = () => [...renderer.drawables.keys()].slice(-2)
  const before = boxes()
  expect([...renderer.texts.values()]).toEqual(['0', '0'])
  vi.advanceTimersByTime(25)
  expect([...renderer.texts.values()]).toEqual(['1', '1'])
  expect(boxes()).toEqual(before)
})

test('what is left of a sum of fractions is said as 0, a small number as it is', () => {
  const rest = arith(arith(1, '-', 0.9), '-', 0.1)
  for (const [value, said] of [
    [rest, '0'],
    [0.001, '0.001'],
  ] as const) {
    const { renderer, stage } = run([set(value), ['looks_say', { MESSAGE: read('x') }]], 25)
    expect([...renderer.texts.values()]).toEqual([said])
    expect(stage.variables.x!.value).not.toBe(0)
  }
})

const definition = (body: Block[], warp = false): Block[] => {
  const attributes = `proccode="jump %s %b" argumentids="[&quot;h&quot;,&quot;high&quot;]" argumentnames="[&quot;height&quot;,&quot;is high&quot;]" warp="${warp}"`
  return [
    ['procedures_definition', { custom_block: ['procedures_prototype', {}, `<mutation ${attributes}/>`] }],
    ...body,
  ]
}
const jump = (args: Record<string, Argument>): Block => [
  'procedures_call',
  args,
  '<mutation proccode="jump %s %b" argumentids="[&quot;h&quot;,&quot;high&quot;]"/>',
]
const height: Block = call('argument_reporter_string_number', { VALUE: field('height') })

test('a custom block gets its arguments, calls itself, and its stop ends only that call', () => {
  const { vm, cat, stage } = smallProject()
  addVariables(stage, { x: 0 })
  addScript(
    cat,
    definition([
      addTo('x', height),
      [
        'control_if',
        {
          CONDITION: compares(height, '<', 1),
          SUBSTACK: [call('control_stop', { STOP_OPTION: field('this script') })],
        },
      ],
      jump({ h: arith(height, '-', 1) }),
      [
        'control_if',
        {
          CONDITION: call('argument_reporter_boolean', { VALUE: field('is high') }),
          SUBSTACK: [addTo('x', 100)],
        },
      ],
    ]),
  )
  addScript(cat, [['event_whenflagclicked'], jump({ h: 4 }), addTo('x', 1000)])
  vm.greenFlag()
  vi.advanceTimersByTime(50)
  expect(stage.variables.x!.value).toBe(1010)
})

test('a "%" among the words of a custom block is no argument', () => {
  const mutation =
    '<mutation proccode="100\\%big %s" argumentids="[&quot;a&quot;]" argumentnames="[&quot;a&quot;]"/>'
  const { vm, cat, stage } = smallProject()
  addVariables(stage, { x: 0 })
  const body = set(call('argument_reporter_string_number', { VALUE: field('a') }))
  addScript(cat, [['procedures_definition', { custom_block: ['procedures_prototype', {}, mutation] }], body])
  addScript(cat, [['event_whenflagclicked'], ['procedures_call', {}, mutation]])
  vm.greenFlag()
  vi.advanceTimersByTime(50)
  expect(stage.variables.x!.value).toBe('')
})

test('many scripts that run for ever without screen refresh leave the page its time', () => {
  vi.useRealTimers()
  const { vm, runtime, cat } = smallProject()
  addScript(cat, definition([['control_forever']], true))
  for (let count = 0; count < 20; count++) addScript(cat, [['event_whenflagclicked'], jump({})])
  vm.greenFlag()
  const start = performance.now()
  runtime._step()
  expect(performance.now() - start).toBeLessThan(3000)
  vm.stopAll()
  expect(runtime.threads).toEqual([])
})

test('a loop that only reads looks again as soon as another script has acted, and else once a step', () => {
  let now = 0
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 0.1))
  const { vm, runtime, cat, stage } = smallProject()
  addVariables(stage, { x: 0, y: 0 })
  const when = (condition: Block, then: Block[]) =>
    call('control_if', { CONDITION: condition, SUBSTACK: then })
  const isOne = compares(read('x'), '=', 1)
  const pressed = call('sensing_keypressed', { KEY_OPTION: 'any' })
  const wait = call('control_wait_until', { CONDITION: compares(read('x'), '=', 99) })
  const looks = vi.spyOn(runtime.ioDevices.keyboard!, 'getKeyIsDown')
  const heard = (id: string): Block => ['event_whenbroadcastreceived', { BROADCAST_OPTION: message(id) }]
  for (const id of ['count', 'begin']) stage.createVariable(id, id, 'broadcast_msg')
  const send = (id: string, how = 'event_broadcast') => call(how, { BROADCAST_INPUT: id })
  addScript(cat, [['event_whenflagclicked'], send('count'), send('begin'), wait])
  addScript(cat, [heard('count'), addTo('y'), wait])
  // They go over from one way of waiting to another.
  const answer = [set(0), send('count', 'event_broadcastandwait')]
  const loop = [when(pressed, []), when(isOne, answer)]
  addScript(cat, [heard('begin'), ['control_forever', { SUBSTACK: loop }]])
  const isTwo = compares(read('x'), '=', 2)
  addScript(cat, [heard('begin'), call('control_wait_until', { CONDITION: isTwo }), ...answer])
  vm.greenFlag()
  runtime._step()
  looks.mockClear()
  runtime._step()
  expect(looks).toHaveBeenCalledOnce()
  for (const [x, count] of [
    [1, 2],
    [2, 3],
  ] as const) {
    runtime.toggleScript(addScript(cat, [set(x)]), { target: cat })
    runtime._step()
    expect(stage.variables.y!.value).toBe(count)
  }
  vm.stopAll()
})

test('a number that is changed inside a custom block counts at once in the scripts that keep calling it', () => {
  const { vm, runtime, cat } = smallProject()
  addScript(cat, definition(move('motion_changexby', { DX: 1 })))
  addScript(cat, [['event_whenflagclicked'], ['control_forever', { SUBSTACK: [jump({})] }]])
  vm.greenFlag()
  vi.advanceTimersByTime(50)
  expect(cat.x).toBe(2)
  const typed = Object.values(cat.blocks._blocks).find(({ opcode }) => opcode === 'math_number')!
  cat.blocks.changeBlock({ id: typed.id, element: 'field', name: 'NUM', value: '100' }, runtime)
  vi.advanceTimersByTime(50)
  expect(cat.x).toBe(202)
})

test('a custom block that calls itself 100000 times comes back, and one that never does ends with a line in the log', () => {
  vi.useRealTimers()
  const count = (limit: number) => {
    const { runtime, cat, stage } = smallProject()
    addVariables(stage, { x: 0 })
    const again = [
      'control_if',
      { CONDITION: compares(read('x'), '<', limit), SUBSTACK: [jump({})] },
    ] as const
    addScript(cat, definition([addTo('x'), again, addTo('x', 0.5)], true))
    runtime.toggleScript(addScript(cat, [jump({})]), { target: cat })
    while (runtime.isRunningScripts()) runtime._step()
    const result = stage.variables.x!.value
    runtime.stopAll()
    return result
  }
  expect(count(99_000)).toBe(1.5 * 99_000)
  expect(console.warn).not.toHaveBeenCalled()
  expect(count(Number.POSITIVE_INFINITY)).toBeGreaterThan(99_000)
  expect(console.warn).toHaveBeenCalledOnce()
})

test.for([
  `it's "quoted"`,
  'two\nlines\u2028',
  '\\',
  '$'.concat('{alert(1)}'),
  '*/ }; //',
  '__proto__',
  'constructor',
])('a project full of the name %j runs like any other', name => {
  const { vm, cat, stage } = smallProject()
  cat.sprite.name = name
  for (const [id, type] of [
    ['score', ''],
    ['names', 'list'],
    ['go', 'broadcast_msg'],
  ] as const) {
    stage.createVariable(id, name, type)
  }
  const call = (opcode: string, args: Record<string, Argument>): Block => [opcode, args]
  const [text, score] = [list('names', name), variable('score', name)]
  const block = `<mutation proccode="${escapeXml(name)} %s" argumentids="${escapeXml(JSON.stringify([name]))}" argumentnames="${escapeXml(JSON.stringify([name]))}"/>`
  addScript(cat, [
    ['procedures_definition', { custom_block: ['procedures_prototype', {}, block] }],
    call('data_addtolist', {
      LIST: text,
      ITEM: call('argument_reporter_string_number', { VALUE: field(name) }),
    }),
  ])
  addScript(cat, [
    ['event_whenbroadcastreceived', { BROADCAST_OPTION: message('go', name) }],
    call('data_setvariableto', { VARIABLE: score, VALUE: name }),
    ['procedures_call', {}, block],
    call('data_addtolist', { LIST: text, ITEM: call('data_variable', { VARIABLE: score }) }),
    call('motion_goto', { TO: name }),
  ])
  const menu = call('event_broadcast_menu', { BROADCAST_OPTION: message('go', name) })
  addScript(stage, [
    ['event_whenflagclicked'],
    ['event_broadcastandwait', { BROADCAST_INPUT: menu }],
    call('data_addtolist', { LIST: text, ITEM: 1 }),
  ])
  vm.greenFlag()
  vi.advanceTimersByTime(100)
  expect(stage.variables.names!.value).toEqual(['', name, 1])
  expect(console.warn).not.toHaveBeenCalled()
})

test('without screen refresh a whole loop of moves runs within one step', () => {
  for (const [warp, x] of [
    [true, 100],
    [false, 10],
  ] as const) {
    const { vm, cat } = smallProject()
    addScript(
      cat,
      definition([['control_repeat', { TIMES: 10, SUBSTACK: move('motion_changexby', { DX: 10 }) }]], warp),
    )
    addScript(cat, [['event_whenflagclicked'], jump({})])
    vm.greenFlag()
    vi.advanceTimersByTime(25)
    expect(cat.x).toBe(x)
  }
})

test('a program without screen refresh is brief while the student is in another window', () => {
  const { vm, cat } = smallProject()
  addScript(cat, definition([['control_forever', { SUBSTACK: move('motion_changexby', { DX: 1 }) }]], true))
  addScript(cat, [['event_whenflagclicked'], jump({})])
  vm.runtime.isInFront = () => false
  vi.useRealTimers()
  vm.greenFlag()
  const start = performance.now()
  vm.runtime._step()
  const time = performance.now() - start
  vm.stopAll()
  expect(time).toBeLessThan(250)
})
