/*
 * Loads projects into an empty machine and checks what comes out: the live targets, the written
 * document and the saved archive. The large document called everything is the yardstick, since the
 * round trip, the refused loads and the load that breaks late all return to it. Smaller documents
 * come from the test kit and change just what a case is about. Two tables hold inputs beside their
 * outcomes, and the body below each table does the loading. Every test makes its own machine; only
 * the constant documents are shared, so loading must leave the object it is given unchanged.
 */
import { createHash } from 'node:crypto'
import { gzipSync, strToU8, unzipSync, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { emptyMachine, picture, storedProject, storedTarget } from '../test-kit/stored-project'
import type { ProjectDocument, StoredTarget } from './document'

/**
 * The stage and both costumes of the cat are built on this record, the second under another name,
 * so three costumes refer to one asset.
 */
const costume = {
  assetId: 'picture',
  name: 'one',
  bitmapResolution: 1,
  md5ext: 'picture.svg',
  dataFormat: 'svg',
  rotationCenterX: 10,
  rotationCenterY: 5,
}
/**
 * Spread first, so that a block's own entries win: hat ends up with topLevel true although this
 * says false. The round trip compares whole blocks, so even the empty links and inputs have to be
 * spelled out.
 */
const plain = { next: null, parent: null, inputs: {}, fields: {}, topLevel: false, shadow: false }

/** One of everything, exactly as it is written. */
const everything = {
  name: '我的作品',
  stageSize: [960, 720],
  ideVersion: '3.37.1.472',
  isStageSizeLock: true,
  isHideLockBlocks: true,
  selectedTarget: 'cat',
  targets: [
    {
      id: 'stage',
      isStage: true,
      name: 'Stage',
      variables: { score: ['score', 7], endless: ['endless', 'Infinity'], old: ['☁ old', 1, true] },
      lists: { names: ['names', ['a', 2, true]] },
      broadcasts: { go: 'go!' },
      blocks: {},
      comments: {},
      currentCostume: 0,
      costumes: [costume],
      sounds: [],
      isLock: false,
      volume: 100,
      layerOrder: 0,
      tempo: 90,
      videoTransparency: 50,
      videoState: 'off',
    },
    {
      id: 'cat',
      isStage: false,
      name: '小猫',
      variables: { own: ['own', '0'] },
      lists: {},
      broadcasts: {},
      blocks: {
        hat: {
          ...plain,
          opcode: 'event_whenflagclicked',
          next: 'move',
          topLevel: true,
          x: 10,
          y: 0,
          isLock: true,
          comment: 'note',
        },
        move: {
          ...plain,
          opcode: 'motion_gotoxy',
          next: 'turn',
          parent: 'hat',
          inputs: { X: [1, [4, '10']], Y: [3, [12, 'score', 'score'], [4, '']] },
        },
        turn: {
          ...plain,
          opcode: 'pen_everything',
          next: 'call',
          parent: 'move',
          inputs: {
            A: [1, [5, '1']],
            B: [1, [6, '2']],
            C: [1, [7, '3']],
            D: [1, [8, '90']],
            E: [1, [9, '#ff0000']],
            F: [1, [10, '文字']],
            G: [1, [11, 'go!', 'go']],
            H: [2, [13, 'names', 'names']],
            I: [1, 'menu'],
          },
        },
        menu: {
          ...plain,
          opcode: 'looks_costume',
          parent: 'turn',
          fields: { COSTUME: ['one'] },
          shadow: true,
        },
        call: {
          ...plain,
          opcode: 'procedures_call',
          parent: 'turn',
          fields: { CLOUD_VARIABLE: ['best', 'best'] },
          mutation: { tagName: 'mutation', children: [], proccode: 'jump %s', argumentids: '["a"]' },
        },
        loose: [12, 'score', 'score', 13, -12],
      },
      comments: {
        note: { blockId: 'hat', x: 1, y: 2, width: 200, height: 100, minimized: true, text: '提示' },
        about: { blockId: 'loose', x: 3, y: 4, width: 200, height: 100, minimized: false, text: '分数' },
        free: { blockId: null, x: 0, y: 0, width: 20, height: 20, minimized: false, text: '' },
      },
      currentCostume: 1,
      costumes: [costume, { ...costume, name: 'two' }],
      sounds: [
        {
          assetId: 'beep',
          name: '嘀',
          dataFormat: 'wav',
          format: '',
          rate: 44100,
          sampleCount: 3,
          md5ext: 'beep.wav',
        },
      ],
      isLock: true,
      volume: 50,
      layerOrder: 1,
      visible: false,
      x: -3.5,
      y: 20,
      size: 80,
      direction: 45,
      draggable: false,
      rotationStyle: 'left-right',
    },
  ],
  cloudVariable: {
    pri_variable: { best: ['best', 0] },
    pub_variable: { all: ['all', 0] },
    pri_list: { mine: ['mine', []] },
    pub_list: { ours: ['ours', []] },
  },
  recordMonitors: [
    monitor('score', 'data_variable', { VARIABLE: 'score' }, 7, { mode: 'slider', min: -5, max: 5 }),
    monitor('own', 'data_variable', { VARIABLE: 'own' }, '0', { mode: 'large', spriteName: '小猫' }),
    monitor('cat_xposition', 'motion_xposition', {}, -3.5, { spriteName: '小猫', visible: false }),
    monitor('names', 'data_listcontents', { LIST: 'names' }, ['a', 2, true], { mode: 'list', width: 120 }),
  ],
  extensions: ['pen'],
  workspaceMetrics: { cat: { scrollX: 5, scrollY: 6, scale: 0.8 } },
  meta: { semver: '3.0.0', vm: '0.2.0', agent: globalThis.navigator?.userAgent ?? null },
}

/**
 * A function declaration, because the document above calls it while it is being built. What is
 * given comes last and wins: the score monitor gets -5 to 5 in place of 0 to 100. A list monitor
 * has no range at all, so names ends up with neither min nor max.
 */
function monitor(id: string, opcode: string, params: object, value: unknown, given: Record<string, unknown>) {
  const range = given.mode === 'list' ? {} : { min: 0, max: 100 }
  const usual = { spriteName: null, value, width: 0, height: 0, x: 5, y: 5, visible: true, ...range }
  return { id, mode: 'default', opcode, params, ...usual, ...given }
}

// There are two passes because they can lose different things: the first goes through the live
// targets alone, the second through the packed archive as well.
test('a project with everything in it is the same document after reading and writing', async () => {
  const { vm } = emptyMachine()
  await vm.loadProject(everything)
  // Comparing parsed documents leaves the order of keys open, but the order of targets, costumes
  // and monitors has to be kept.
  expect(JSON.parse(vm.toJSON())).toEqual(everything)
  const file = await (await vm.saveProjectSb3()).arrayBuffer()
  // A fresh machine, so that nothing left in the first one can stand in for what the file lacks.
  const other = emptyMachine().vm
  await other.loadProject(file)
  expect(JSON.parse(other.toJSON())).toEqual(everything)
  expect(other.editingTarget?.id).toBe('cat')
})

test('the comment of a block that is gone is not written, but stays for an undo', async () => {
  const { vm } = emptyMachine()
  await vm.loadProject(everything)
  // The block called loose is a reporter of this variable, so it goes together with score, and the
  // comment called about loses the block it was attached to.
  vm.blockListener({ type: 'var_delete', varId: 'score', varType: '' })
  const { targets } = JSON.parse(vm.toJSON()) as ProjectDocument
  expect(Object.keys(targets[1]!.comments!)).toEqual(['note', 'free'])
  // The target still holds all three comments. Were about dropped here too, an undo would bring
  // back the block without its text.
  expect(Object.keys(vm.editingTarget!.comments)).toEqual(['note', 'about', 'free'])
})

test('an archive supplies the assets, also from inside a folder', async () => {
  const cat = storedTarget('cat', { costumes: [{ assetId: 'new', name: 'new', dataFormat: 'svg' }] })
  // The document names the costume file new.svg, and both members lie under work/, so the lookup
  // has to work relative to the folder in which project.json was found.
  const members = {
    'work/project.json': strToU8(JSON.stringify(storedProject(cat))),
    'work/new.svg': strToU8(picture),
  }
  const { vm, storage } = emptyMachine()
  await vm.loadProject(zipSync(members))
  // Read only after loading, because a file from the archive gets a name made from its content,
  // and the id new from the document no longer leads to it.
  const { assetId } = vm.editingTarget!.getCostumes()[0]!
  expect(storage.get(assetId!)?.decodeText()).toBe(picture)
  const file = unzipSync(new Uint8Array(await (await vm.saveProjectSb3()).arrayBuffer()))
  // The archive held no picture.svg, so that costume kept its name and its bytes came from the
  // store. The unpacked costume is written under its new name, and the folder is gone.
  expect(Object.keys(file).sort()).toEqual([`${assetId}.svg`, 'picture.svg', 'project.json'])
  // A document without an archive may also come packed with gzip. It replaces the open project, so
  // the cat is gone and the stage alone remains.
  await vm.loadProject(gzipSync(strToU8(JSON.stringify(storedProject()))))
  expect(vm.runtime.targets.map(target => target.getName())).toEqual(['Stage'])
})

type Blocks = StoredTarget['blocks']

/**
 * The blocks are the only thing a case varies, so a refusal can be put down to them.
 */
const withBlocks = (blocks: Blocks) => storedProject(storedTarget('cat', { blocks }))

/** So many blocks, each in or below the one before, as `link` says. */
const row = (count: number, link: (next: string) => object): Blocks =>
  Object.fromEntries(
    Array.from({ length: count }, (_, at) => [
      `b${at}`,
      { opcode: 'control_forever', topLevel: at === 0, ...(at < count - 1 ? link(`b${at + 1}`) : {}) },
    ]),
  )

/**
 * Two levels give {"children":[{"children":[]}]}. It is put together as text because a real object
 * of this depth would first have to pass through JSON.stringify, which descends level by level.
 */
const bottomless = (levels: number) => '{"children":['.repeat(levels) + ']}'.repeat(levels)

// Each row holds a title, an input and a piece of the expected message. The loops differ in how
// they can be reached: from a top block, by next alone, or from a definition that is not a top
// block. The row of 40 has no loop, but each block names the following one twice, so walking it
// would meet the last block 2 to the power of 39 times. The row of 30,000 branches nowhere and is
// refused for its depth alone.
test.for<[string, unknown, string]>([
  ['neither text nor bytes', 5, 'Input must be a Buffer or a string.'],
  ['an SB1 file', strToU8('ScratchV02'), 'Parser only supports Scratch 2.X and above'],
  ['an archive without a document', zipSync({ a: strToU8('') }), 'missing project or sprite json'],
  ['half an archive', zipSync({ 'project.json': strToU8('{}') }).slice(0, 30), 'Failed to unzip and extract'],
  ['a document of another kind', { targets: [{ name: 'x' }] }, 'validationError'],
  ['a project without a stage', { targets: [storedTarget('cat')] }, 'should hold one stage'],
  [
    'an extension that is not ours',
    storedProject(storedTarget('cat', { blocks: { a: { opcode: 'https_x', topLevel: true } } })),
    'install target error: Error: Unknown extension: https',
  ],
  [
    'a block that contains itself',
    withBlocks({ a: { opcode: 'control_forever', topLevel: true, inputs: { SUBSTACK: [2, 'a'] } } }),
    'blocks contain themselves',
  ],
  [
    'a script without an end',
    withBlocks({ ...row(3, next => ({ next })), b2: { opcode: 'control_wait', next: 'b0' } }),
    'blocks contain themselves',
  ],
  [
    'a definition without an end, which stands nowhere',
    withBlocks({
      a: { opcode: 'procedures_definition', next: 'b' },
      b: { opcode: 'control_wait', next: 'c' },
      c: { opcode: 'control_wait', next: 'b' },
    }),
    'blocks contain themselves',
  ],
  [
    'blocks that become ever more',
    withBlocks(row(40, next => ({ inputs: { SUBSTACK: [2, next], SUBSTACK2: [2, next] } }))),
    'blocks contain themselves',
  ],
  [
    'blocks that are their own parents',
    withBlocks({ a: { opcode: 'control_wait', parent: 'b' }, b: { opcode: 'control_wait', parent: 'a' } }),
    'blocks are their own parents',
  ],
  [
    '30,000 blocks in each other',
    withBlocks(row(30_000, next => ({ inputs: { SUBSTACK: [2, next] } }))),
    'lie in each other',
  ],
  [
    'a bottomless mutation',
    JSON.stringify(
      withBlocks({ a: { opcode: 'procedures_call', topLevel: true, mutation: { x: 'bottomless' } } }),
    ).replace('"bottomless"', bottomless(100_000)),
    'should end',
  ],
])('%s is refused, and the open project stays as it is', async ([, input, reason]) => {
  const { vm, runtime } = emptyMachine()
  await vm.loadProject(everything)
  // Moves the open project away from the document it was loaded from. Without this, a refused load
  // that quietly went back to the stored state would look the same as one that changed nothing.
  vm.postSpriteInfo({ x: 77 })
  const before = vm.toJSON()
  // The error becomes text so that one check fits every kind of it. A load that succeeded would
  // give undefined and fail here too.
  await expect(vm.loadProject(input as object).catch(error => `${error}`)).resolves.toContain(reason)
  // The text itself is compared, so not even the order of keys may change.
  expect(vm.toJSON()).toBe(before)
  // Monitor blocks and the undo stack are not part of the written document, so the comparison
  // above would not notice if the refused load had cleared them.
  expect(runtime.monitorBlocks.getBlock('score')?.isMonitored).toBe(true)
  expect(vm.hasUndoStack()).toBe(true)
  // A refused input must not become what a reset goes back to: the document of the last good load
  // returns, without the move to 77.
  await vm.resetProject()
  expect(JSON.parse(vm.toJSON())).toEqual(everything)
})

test('what cannot be shown goes again, and the work before it is back', async () => {
  const { vm, runtime, renderer } = emptyMachine()
  await vm.loadProject(everything)
  // Work done after loading: putting back has to restore the project with this name, not the
  // document as it was opened.
  vm.renameSprite('cat', '花猫')
  const before = JSON.parse(vm.toJSON())
  const drawables = renderer.drawables.size
  // Stays true until a load reports that it has finished. The listener below therefore breaks the
  // new project after it was read, while the old one can be shown again.
  let isBroken = true
  vm.on('workspaceUpdate', () => {
    if (isBroken) throw new Error('broken')
  })
  const loads: object[] = []
  vm.on('PROJECT_LOAD_Finished', load => {
    isBroken = false
    loads.push(load)
  })
  // toContain searches the rejected value itself, so the load has to reject with text here, not
  // with an Error object.
  await expect(vm.loadProject(storedProject(storedTarget('dog')))).rejects.toContain('broken')
  expect(JSON.parse(vm.toJSON())).toEqual(before)
  // Listeners can tell from isPutBack that the project now shown is the earlier one and not the
  // one that was asked for.
  expect(loads.at(-1)).toEqual({ wholeProject: true, isPutBack: true })
  // The same number of drawables shows that those of the dog were disposed of and those of the old
  // targets are not there twice. The four monitors are the recordMonitors of the document.
  expect([renderer.drawables.size, runtime.getMonitorState().size]).toEqual([drawables, 4])
  // Saving does not move the point a reset goes back to: the cat has its first name again
  // afterwards, although the file was written with the new one.
  await vm.saveProjectSb3()
  await vm.resetProject()
  expect(JSON.parse(vm.toJSON())).toEqual(everything)
})

test('files of one name in two projects stay apart, and what only a closed one used is forgotten', async () => {
  const { vm, storage } = emptyMachine()
  const open = async (colour: string) => {
    // Both projects name their file 0.svg, and the fill colour is all that tells the contents
    // apart.
    const svg = picture.replace('/>', ` fill="${colour}"/>`)
    const cat = storedTarget('cat', { costumes: [{ assetId: '0', name: 'one', dataFormat: 'svg' }] })
    await vm.loadProject(
      zipSync({ 'project.json': strToU8(JSON.stringify(storedProject(cat))), '0.svg': strToU8(svg) }),
    )
    const { assetId, md5 } = vm.editingTarget!.getCostumes()[0]!
    // The text shows that the costume leads to the bytes of its own project, and md5 that the name
    // is the MD5 hash of these bytes with the extension added.
    expect([storage.get(assetId!)?.decodeText(), md5]).toEqual([
      svg,
      `${createHash('md5').update(svg).digest('hex')}.svg`,
    ])
    return assetId!
  }
  const [red, blue] = [await open('red'), await open('blue')]
  // The red picture belonged to the closed project alone, so opening the blue one has to drop it
  // from the store.
  expect(storage.get(red)).toBeUndefined()
  const file = unzipSync(new Uint8Array(await (await vm.saveProjectSb3()).arrayBuffer()))
  expect(Object.keys(file).sort()).toEqual([`${blue}.svg`, 'picture.svg', 'project.json'].sort())
})

test.for<[string, Partial<ProjectDocument>, (target: StoredTarget[]) => StoredTarget[], object]>([
  ['targets come in drawing order', {}, all => all.toReversed(), { names: ['Stage', 'low', 'high'] }],
  [
    'a target without a name is left out',
    {},
    all => [...all, storedTarget('')],
    { names: ['Stage', 'low', 'high'] },
  ],
  [
    'the lowest sprite is edited when none is selected',
    { selectedTarget: 'x' },
    all => all,
    { editing: 'low' },
  ],
  [
    'locks count only when they are true',
    { isStageSizeLock: 'true' as never },
    all => all,
    { isLocked: false },
  ],
  [
    'what was no number when it was written counts as missing',
    {},
    ([stage, low, high]) => [
      stage!,
      {
        ...low!,
        x: null as never,
        size: null as never,
        volume: null as never,
        currentCostume: null as never,
      },
      high!,
    ],
    { low: { x: 0, size: 100, volume: 100, currentCostume: 0 } },
  ],
  ['monitors of the published form are not read', { monitors: [{}] } as object, all => all, { monitors: 0 }],
])('%s', async ([, given, arrange, expected]) => {
  const { vm, runtime } = emptyMachine()
  const targets = [
    storedTarget('Stage', { layerOrder: 0 }),
    storedTarget('low', { layerOrder: 1 }),
    storedTarget('high', { layerOrder: 2 }),
  ]
  await vm.loadProject({ ...given, targets: arrange(targets) })
  // toMatchObject looks only at the keys a row names, so one summary serves every row and the
  // other entries may be anything.
  expect({
    names: runtime.targets.map(target => target.getName()),
    editing: vm.editingTarget?.getName(),
    isLocked: runtime.isStageSizeLock,
    monitors: runtime.getMonitorState().size,
    low: runtime.getSpriteTargetByName('low'),
  }).toMatchObject(expected)
})

test('a value that covered the signature of a custom block lies beside the hat', async () => {
  const { vm, runtime } = emptyMachine()
  // In custom_block the 3 stands before a block and the shadow it covers: name lies on top,
  // signature beneath. Read as it stands, the definition would show the reporter where its
  // signature belongs.
  const blocks = {
    hat: {
      ...{ ...plain, opcode: 'procedures_definition', topLevel: true, x: 10, y: 20 },
      inputs: { custom_block: [3, 'name', 'signature'] },
    },
    signature: {
      ...{ ...plain, opcode: 'procedures_prototype', parent: 'hat', shadow: true },
      mutation: { tagName: 'mutation', children: [], proccode: '跳 %s' },
    },
    name: { ...plain, opcode: 'argument_reporter_string_number', parent: 'hat' },
  } as StoredTarget['blocks']
  await vm.loadProject({ targets: [storedTarget('Stage'), storedTarget('cat', { blocks })] })
  const read = runtime.getSpriteTargetByName('cat')!.blocks
  expect(read.getProcedureDefinition('跳 %s')).toBe('hat')
  expect(read.getScripts()).toEqual(['hat', 'name'])
  // The signature text has 4 characters, so the reporter moves right by 120 + 16 * 4 = 184: from
  // the hat's x of 10 to 194, at the same height.
  expect(read.getBlock('name')).toMatchObject({ parent: null, x: 194, y: 20 })
})
