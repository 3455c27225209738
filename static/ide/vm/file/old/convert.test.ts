/*
 * Loads documents of the older form into empty machines and checks what comes out: targets,
 * assets, variables after a run, monitors and comments. `project` builds a stage with one sprite,
 * "Cat"; `run` packs it as an archive, loads it and steps it, and a table of small scripts states
 * what each leaves behind. Two tests also load the same input into a second machine and expect the
 * same JSON, since ids have to follow from the input.
 */
import { strToU8, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { emptyMachine, picture } from '../../test-kit/stored-project'

const costume = (baseLayerID: number, baseLayerMD5: string) => ({
  costumeName: baseLayerMD5,
  baseLayerID,
  baseLayerMD5,
  bitmapResolution: 1,
  rotationCenterX: 4,
  rotationCenterY: 6,
})

test('a sprite of the material library joins the project', async () => {
  const { vm, runtime } = emptyMachine()
  await vm.loadProject(project([]))
  const sprite = {
    objName: '小龙',
    variables: [{ name: '火', value: 3 }],
    scripts: [[5, 6, [['changeVar:by:', '火', 1]]]],
    costumes: [costume(-1, 'picture.svg')],
    sounds: [{ soundName: '嘀', soundID: -1, md5: 'beep.wav', sampleCount: 3, rate: 44100, format: '' }],
    currentCostumeIndex: 0,
    scratchX: 12,
    scratchY: -7,
    scale: 0.5,
    direction: 0,
    rotationStyle: 'leftRight',
    visible: true,
  }
  await vm.addSprite(JSON.stringify(sprite), 'dragon')
  const { name, x, y, size, direction, rotationStyle, costumes, sounds } = runtime
    .getTargetById('dragon')!
    .toJSON()
  // Scale 0.5 becomes size 50, a percentage, and the rotation style is respelled, while place and
  // direction pass unchanged.
  expect({ name, x, y, size, direction, rotationStyle }).toEqual({
    name: '小龙',
    x: 12,
    y: -7,
    size: 50,
    direction: 0,
    rotationStyle: 'left-right',
  })
  // The asset id is the file name up to its last dot: "picture.svg" gives "picture" and "beep.wav"
  // gives "beep".
  expect(costumes[0]).toMatchObject({ assetId: 'picture', rotationCenterX: 4, size: [100, 100] })
  expect(sounds[0]).toMatchObject({ name: '嘀', assetId: 'beep', md5: 'beep.wav' })

  // Another IDE that does the same has the same ids.
  const other = emptyMachine().vm
  await other.loadProject(project([]))
  await other.addSprite(JSON.stringify(sprite), 'dragon')
  expect(other.toJSON()).toBe(vm.toJSON())
  // The copy needs variable ids of its own, or it would share them with the first sprite, yet both
  // machines must still agree on the new ones.
  for (const machine of [vm, other]) await machine.duplicateSprite('dragon', 'copy')
  const [one, copy] = ['dragon', 'copy'].map(id => Object.keys(runtime.getTargetById(id)!.variables))
  expect(copy).not.toEqual(one)
  expect(Object.keys(other.runtime.getTargetById('copy')!.variables)).toEqual(copy)
})

/**
 * The second child has no `objName`, so it must not become a sprite. `given` is spread last and
 * can replace Cat's fields.
 */
function project(scripts: unknown[], given: object = {}) {
  return {
    objName: 'Stage',
    costumes: [costume(1, 'sky.svg')],
    variables: [{ name: 'total', value: 0 }],
    lists: [{ listName: 'list', contents: ['a'] }],
    children: [
      { objName: 'Cat', costumes: [costume(2, 'cat.svg')], scripts, ...given },
      { listName: 'list' },
    ],
  }
}

/** Runs one script of the older form in the sprite "Cat" until it ends. */
async function run(blocks: unknown[], others: unknown[] = []) {
  const { vm, runtime, storage } = emptyMachine()
  const document = project([[10, 20, [['whenGreenFlag'], ...blocks]], ...others])
  // The archive names pictures by number, so Cat's costume "cat.svg", number 2, has to be found as
  // "2.svg".
  await vm.loadProject(
    zipSync({
      'project.json': strToU8(JSON.stringify(document)),
      '1.svg': strToU8(picture),
      '2.svg': strToU8(picture),
    }),
  )
  expect(storage.get(runtime.targets[1]!.getCostumes()[0]!.assetId!)?.decodeText()).toBe(picture)
  vm.greenFlag()
  // A script has to finish within these twenty steps, or the values below are read too early.
  for (let step = 0; step < 20; step++) runtime._step()
  vm.pause()
  const variables = Object.values(runtime.getTargetForStage()!.variables)
  return {
    cat: runtime.getSpriteTargetByName('Cat')!,
    total: variables.find(({ name }) => name === 'total')!.value,
    list: variables.find(({ name }) => name === 'list')!.value,
  }
}

const addTo = (name: string, value: unknown) => ['changeVar:by:', name, value]

// A row gives the blocks under the green flag, further scripts of Cat, and the part of the result
// to check. Three rounds of 1 + 2 * 2 make 15; 2 < 1 is false, so the second branch adds 2. The
// message is sent as "Go" and received as "go". In the last row `motorOn` drops out, and the block
// after it must still run.
test.for<[string, unknown[], unknown[], object]>([
  ['values and loops', [['doRepeat', 3, [addTo('total', ['+', 1, ['*', 2, 2]])]]], [], { total: 15 }],
  ['conditions', [['doIfElse', ['<', 2, 1], [addTo('total', 1)], [addTo('total', 2)]]], [], { total: 2 }],
  [
    'lists',
    [
      ['append:toList:', 'b', 'list'],
      ['deleteLine:ofList:', 1, 'list'],
    ],
    [],
    { list: ['b'] },
  ],
  [
    'places and menus',
    [
      ['gotoX:y:', 3, 4],
      ['setGraphicEffect:to:', 'ghost', 30],
    ],
    [],
    { cat: { x: 3, y: 4, effects: { ghost: 30 } } },
  ],
  ['messages', [['broadcast:', 'Go']], [[0, 0, [['whenIReceive', 'go'], addTo('total', 7)]]], { total: 7 }],
  [
    'procedures',
    [['call', 'add %n if %b', 5, ['=', 1, 1]]],
    [
      [
        0,
        0,
        [
          ['procDef', 'add %n if %b', ['n', 'b'], [1, false], true],
          ['doIf', ['getParam', 'b', 'b'], [addTo('total', ['getParam', 'n', 'r'])]],
        ],
      ],
    ],
    { total: 5 },
  ],
  ['commands without a counterpart', [['motorOn'], addTo('total', 1)], [], { total: 1 }],
])('older scripts run: %s', async ([, script, others, expected]) => {
  expect(await run(script, others)).toMatchObject(expected)
})

test('older works keep their pen, music and camera, their monitors and their comments', async () => {
  const script = [
    ['whenGreenFlag'],
    ['motorOn', ['xpos']],
    ['penColor:', 255],
    ['playDrum', 3, ['+', 1, 1]],
    ['setVideoState', 'on-flipped'],
  ]
  const monitor = (target: string, cmd: string, param: string | null, mode = 1) => ({
    target,
    cmd,
    param,
    mode,
    x: 5,
    y: 9,
    sliderMin: -5,
    sliderMax: 5,
    visible: mode !== 3,
  })
  const document = project(
    [
      [0, 0, script],
      [0, 90, [['whenSensorGreaterThan', 'video motion', 30]]],
    ],
    {
      variables: [{ name: 'speed', value: 3 }],
      lists: [{ listName: 'own', contents: [1], x: 1, y: 2, width: 100, height: 200, visible: true }],
      scriptComments: [
        [10, 20, 150, 100, true, 5, 'how long'],
        [10, 20, 150, 100, false, -1, 'loose'],
      ],
    },
  )
  document.children.push(
    ...([
      monitor('Stage', 'getVar:', 'total', 3),
      monitor('Cat', 'getVar:', 'speed', 2),
      monitor('Cat', 'xpos', null),
      monitor('Stage', 'timeAndDate', 'minute'),
      monitor('Stage', 'tempo', null),
      monitor('Stage', 'motorPosition', null),
    ] as never[]),
  )
  const { vm, runtime } = emptyMachine()
  await vm.loadProject(document)
  const cat = runtime.getSpriteTargetByName('Cat')!
  const blocks = Object.values(cat.blocks._blocks)
  const fieldsOf = (opcode: string) =>
    Object.values(blocks.find(block => block.opcode === opcode)!.fields).map(({ name, value }) => [
      name,
      value,
    ])
  // The number 255 is 0x0000ff, so the colour needs its leading zeros.
  expect(['colour_picker', 'music_menu_DRUM', 'videoSensing_menu_VIDEO_STATE'].map(fieldsOf)).toEqual([
    [['COLOUR', '#0000ff']],
    [['DRUM', '3']],
    [['VIDEO_STATE', 'on-flipped']],
  ])
  expect(blocks.filter(({ topLevel }) => topLevel).map(({ opcode }) => opcode)).toEqual([
    'event_whenflagclicked',
    'videoSensing_whenMotionGreaterThan',
  ])
  // Number 5 counts from 0 through the old blocks, inner ones too: whenGreenFlag, motorOn, xpos,
  // penColor:, playDrum, then the sum. `motorOn` and its argument count although neither is
  // converted, so numbering the new blocks would put the comment elsewhere.
  const sum = blocks.find(({ opcode }) => opcode === 'operator_add')!
  expect(Object.values(cat.comments)).toMatchObject([
    { text: 'how long', blockId: sum.id, minimized: false },
    { text: 'loose', blockId: null, minimized: true },
  ])
  // List monitors come first because they are made while the targets are converted; the others
  // follow in the order of the children. What belongs to the stage or to all has no sprite name,
  // and `motorPosition` has no counterpart and is gone.
  const monitors = [...runtime.getMonitorState().values()]
  expect(monitors.map(({ opcode, spriteName, mode, params }) => [opcode, spriteName, mode, params])).toEqual([
    ['data_listcontents', null, 'list', { LIST: 'list' }],
    ['data_listcontents', 'Cat', 'list', { LIST: 'own' }],
    ['data_variable', null, 'slider', { VARIABLE: 'total' }],
    ['data_variable', 'Cat', 'large', { VARIABLE: 'speed' }],
    ['motion_xposition', 'Cat', 'default', {}],
    ['sensing_current', null, 'default', { CURRENTMENU: 'MINUTE' }],
    ['music_getTempo', null, 'default', {}],
  ])
  expect(monitors[2]).toMatchObject({ sliderMin: -5, sliderMax: 5, x: 5, y: 9, visible: false })
  expect(monitors[1]).toMatchObject({ width: 100, height: 200, visible: true })
  // Ids start from a checksum of the document, so another machine that loads it has to end with
  // the same JSON.
  const other = emptyMachine().vm
  await other.loadProject(document)
  expect(other.toJSON()).toBe(vm.toJSON())
})
