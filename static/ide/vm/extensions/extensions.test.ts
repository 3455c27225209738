/*
 * These tests run small scripts on a made-up project and check what reaches the renderer, the
 * sound bank and the camera, and they check the arithmetic of movement by itself. Most scripts go
 * the same way: the extension is loaded, the script is added below a green flag, the flag is
 * pressed and 200 ms of mocked time pass. What was recorded by then is compared, and some tests
 * let more time pass or stop the program to see what is put back. The last test covers a project
 * whose extension cannot be fetched at first.
 */
import { expect, test, vi } from 'vitest'
import { addScript, preparePage } from '../test-kit/run'
import type { Block } from '../test-kit/script'
import { smallProject } from '../test-kit/stage-and-sprite'
import { emptyMachine, storedProject, storedTarget } from '../test-kit/stored-project'
import { type GreyPicture, movementIn } from './movement'

preparePage()

/** A project in which "cat" runs a script; the extension is there. */
async function running(extension: string, ...blocks: Block[]) {
  const project = smallProject()
  // Loading is awaited before the script is added and started, so that the extension's blocks are
  // registered by the time they run.
  await project.vm.extensionManager.loadExtensionURL(extension)
  const playNote = vi.fn(async () => {})
  // The music blocks pass the target, the note and the script's top block, so the note is the
  // second argument of a recorded call.
  project.cat.sprite.soundBank = { playNote, stopAllSounds() {} } as never
  addScript(project.cat, [['event_whenflagclicked'], ...blocks])
  project.vm.greenFlag()
  vi.advanceTimersByTime(200)
  return { ...project, playNote }
}

/**
 * A point is recorded as [x, y], a line as [old x, old y, new x, new y] and a stamp as [drawable
 * id], so the length tells them apart.
 */
const marks = ({ renderer }: ReturnType<typeof smallProject>) => renderer.penMarks.map(({ at }) => at)
const move: Block = ['motion_movesteps', { STEPS: 10 }]

test('a sprite draws where it goes, until the pen is up; a hand that drags it draws nothing', async () => {
  const project = await running('pen', move, ['pen_penDown'], move, ['pen_stamp'], ['pen_penUp'], move)
  const { vm, cat } = project
  // The first move, to 10, comes before the pen is down and leaves nothing. Then follow the point
  // at 10, the line from 10 to 20 and the stamp; the move after pen up adds no line.
  expect(marks(project)).toEqual([[10, 0], [10, 0, 20, 0], [cat.drawableID]])
  vm.stopAll()
  expect(marks(project)).toEqual([])
  // The next run listens anew.
  vm.greenFlag()
  vi.advanceTimersByTime(200)
  // Point, line and stamp again. A lost listener would leave two marks, and one registered twice
  // would leave four.
  expect(marks(project)).toHaveLength(3)
  vm.stopAll()

  const dragged = await running('pen', ['pen_penDown'])
  dragged.vm.postSpriteInfo({ x: 50, force: true })
  // Only the point of pen down is there: the forced move to x = 50 adds no line.
  expect(marks(dragged)).toEqual([[0, 0]])
})

test('clones take the pen over', async () => {
  const project = await running('pen', ['pen_penDown'], ['pen_setPenSizeTo', { SIZE: 7 }])
  const clone = project.cat.makeClone()!
  clone.setXY(0, 5)
  // The clone runs no pen block itself. Its line from 0, 0 to 0, 5 shows that it listens to its
  // own moves, and the diameter shows that it has the size set after the pen went down.
  expect(project.renderer.penMarks.at(-1)).toMatchObject({ at: [0, 0, 0, 5], attributes: { diameter: 7 } })
  project.vm.stopAll()
})

const param = (opcode: string, name: string, VALUE: number): Block => [
  `pen_${opcode}`,
  { COLOR_PARAM: name, VALUE },
]

// Each row has a name, the blocks to run, the expected red, green, blue and alpha, and the
// diameter. Shade 75, for example, gives saturation 200 - 150 = 50 and full brightness, a pale
// blue; changed by -50 it is 25, which gives full saturation and brightness 50, a dark blue.
test.for<[string, Block[], number[], number]>([
  ['at first', [], [0, 0, 1, 1], 1],
  ['a picked colour', [['pen_setPenColorToColor', { COLOR: '#ff00ff' }]], [1, 0, 1, 1], 1],
  ['once round', [param('changePenColorParamBy', 'color', 100)], [0, 0, 1, 1], 1],
  ['red', [param('setPenColorParamTo', 'color', 0)], [1, 0, 0, 1], 1],
  ['paler', [param('changePenColorParamBy', 'saturation', -50)], [0.5, 0.5, 1, 1], 1],
  ['darkest', [param('changePenColorParamBy', 'brightness', -500)], [0, 0, 0, 1], 1],
  ['half transparent', [param('setPenColorParamTo', 'transparency', 50)], [0, 0, 1, 0.5], 1],
  ['an older colour', [['pen_setPenHueToNumber', { HUE: 200 }]], [1, 0, 0, 1], 1],
  ['an older shade', [['pen_setPenShadeToNumber', { SHADE: 75 }]], [0.5, 0.5, 1, 1], 1],
  [
    'an older shade, changed',
    [
      ['pen_setPenShadeToNumber', { SHADE: 75 }],
      ['pen_changePenShadeBy', { SHADE: -50 }],
    ],
    [0, 0, 0.5, 1],
    1,
  ],
  ['the largest', [['pen_changePenSizeBy', { SIZE: 5000 }]], [0, 0, 1, 1], 1200],
])('the pen: %s', async ([, blocks, colour, diameter]) => {
  // Pen down comes last, so that its point, the first mark, carries what the blocks before it have
  // set.
  const { vm, renderer } = await running('pen', ...blocks, ['pen_penDown'])
  const { color4f, ...rest } = renderer.penMarks[0]!.attributes!
  expect(rest).toEqual({ diameter })
  // The hue is kept as a fraction, 200 / 3 for blue, so the parts are rounded to thousandths
  // before they are compared.
  expect(Array.from(color4f!, part => Math.round(part * 1000) / 1000)).toEqual(colour)
  vm.stopAll()
})

test('notes and drums follow each other in time', async () => {
  const note = (NOTE: number, BEATS: number): Block => ['music_playNoteForBeats', { NOTE, BEATS }]
  const { vm, stage, playNote } = await running(
    'music',
    ['music_setTempo', { TEMPO: 600 }],
    ['music_changeTempo', { TEMPO: -380 }],
    ['music_setInstrument', { INSTRUMENT: 12 }],
    note(60, 1),
    ['music_restForBeats', { BEATS: 1 }],
    ['music_playDrumForBeats', { DRUM: 19, BEATS: 0.5 }],
    note(500, 1),
  )
  // 600 is held at 500 before 380 is taken off, which leaves 120: a beat lasts half a second.
  expect(stage.tempo).toBe(120)
  const played = () => playNote.mock.calls.map(([, note]: unknown[]) => note)
  // Instrument 12 is the flute, program 73. The rest after it is still going on, so there is one
  // note so far.
  expect(played()).toEqual([{ program: 73, key: 60, seconds: 0.5 }])
  // Note and rest take 500 ms each, so the drum is due 1000 ms after the first note: not yet at
  // 970 ms, but by 1050 ms.
  vi.advanceTimersByTime(770)
  expect(played()).toHaveLength(1)
  vi.advanceTimersByTime(80)
  expect(played()).toHaveLength(2)
  // The pauses between the steps do not add up.
  vi.advanceTimersByTime(250)
  // Drum 19 goes round the list of 18 to the first, key 38, and note 500 is held at 127. The drum
  // takes 250 ms, so the last note is due at 1250 ms and is there at 1300 ms.
  expect(played().slice(1)).toEqual([
    { program: 'drums', key: 38, seconds: 0.25 },
    { program: 73, key: 127, seconds: 0.5 },
  ])
  vm.stopAll()
  expect(stage.tempo).toBe(60)
})

/** Waves in both directions, shifted. */
function waves(right: number, down: number): GreyPicture {
  const [width, height] = [96, 72]
  const pixels = Float32Array.from({ length: width * height }, (_, index) => {
    // The pattern is read at the place before the shift, so positive numbers move it to the right
    // and down. It varies both across and downwards, as movementIn answers 0, 0 when one direction
    // has no edges.
    const [x, y] = [(index % width) - right, Math.floor(index / width) - down]
    return 128 + 60 * Math.sin(x / 5) + 60 * Math.cos(y / 6)
  })
  return { width, height, pixels }
}

test.for([
  [1, 0],
  [-2, 0],
  [0, 3],
  [2, -2],
  [0, 0],
])('movement by %d, %d is seen', ([right, down]) => {
  const whole = { left: 0, top: 0, right: 96, bottom: 72 }
  const [x, y] = movementIn(waves(0, 0), waves(right!, down!), whole)
  // Sizes are compared here and directions below, both after rounding to whole pixels.
  expect([Math.round(x), Math.round(y)].map(Math.abs)).toEqual([right, down].map(value => Math.abs(value!)))
  expect([Math.sign(Math.round(x)), Math.sign(Math.round(y))]).toEqual(
    [right, down].map(value => Math.sign(value!)),
  )
})

const motion: Block = ['videoSensing_videoOn', { ATTRIBUTE: 'motion', SUBJECT: 'Stage' }]
const toggle = (state: string): Block => ['videoSensing_videoToggle', { VIDEO_STATE: state }]

/** Runs the script, and stops it. A camera that is on has pictures to give. */
async function withCamera(blocks: Block[], isOn = false) {
  const { vm, cat } = smallProject()
  // The camera's state is fixed by isOn: enableVideo only counts its calls and does not set
  // enabled, and getFrame counts how often a picture is asked for but gives none.
  const provider = {
    enabled: isOn,
    videoReady: isOn,
    enableVideo: vi.fn(async () => {}),
    disableVideo() {},
    getFrame: vi.fn(() => null),
  }
  vm.setVideoProvider(provider)
  await vm.extensionManager.loadExtensionURL('videoSensing')
  addScript(cat, [['event_whenflagclicked'], ...blocks])
  vm.greenFlag()
  vi.advanceTimersByTime(200)
  vm.stopAll()
  return provider
}

test('the first question for motion turns the camera on, unless the program has turned it off', async () => {
  for (const [blocks, count] of [
    [[['looks_say', { MESSAGE: motion }]], 1],
    [[toggle('off'), ['looks_say', { MESSAGE: motion }]], 0],
    [[toggle('on-flipped'), ['looks_say', { MESSAGE: motion }]], 1],
  ] as [Block[], number][]) {
    // A question with no toggle before it turns the camera on once, a question after "off" does
    // not, and one after "on-flipped" adds no second call.
    const { enableVideo } = await withCamera(blocks)
    expect(enableVideo).toHaveBeenCalledTimes(count)
  }
})

test('pictures are taken for programs that ask for motion, also before they do', async () => {
  const wait: Block = ['control_wait', { DURATION: 5 }]
  const { getFrame } = await withCamera([toggle('on'), wait, ['looks_say', { MESSAGE: motion }]], true)
  // The wait of 5 seconds outlasts the 200 ms of the run, so the question is never reached: the
  // four pictures are taken because the script contains it. The same script without it takes none.
  expect(getFrame).toHaveBeenCalledTimes(4)
  const other = await withCamera([toggle('on'), wait], true)
  expect(other.getFrame).not.toHaveBeenCalled()
})

test('a project waits for its extensions; without them the open one stays', async () => {
  const { vm, runtime } = emptyMachine()
  await vm.loadProject(storedProject(storedTarget('Cat')))
  const clear = { opcode: 'pen_clear', topLevel: true }
  const drawing = storedProject(storedTarget('Painter', { blocks: { clear } }))
  // Only the first call fails. Later ones go to the real method, so the second loadProject below
  // can succeed with the same stored project.
  const load = vi.spyOn(vm.extensionManager, 'loadExtensionURL').mockRejectedValueOnce(new Error('offline'))
  await expect(vm.loadProject(drawing)).rejects.toMatch('install target error: Error: offline')
  expect(runtime.getSpriteTargetByName('Cat')).toBeDefined()
  await vm.loadProject(drawing)
  expect(load).toHaveBeenCalledWith('pen')
  expect([runtime.knowsBlock('pen_clear'), runtime.getSpriteTargetByName('Painter')]).toMatchObject([
    true,
    {},
  ])
})
