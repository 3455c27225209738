/*
 * Lets a random hand work on the block editor and on its robot variant for a set time, and expects
 * no fault between blocks and program. The project is the default one with more scripts and two
 * sprites, so there is plenty to pull at. The run is steered by a seed and a number of seconds
 * from the environment.
 */
import { defaultProjectDocument } from '#ide/gui/assets/default-project'
import { consoleText } from '#test/harness/browser'
import { projectOpen } from '#test/harness/class-ide'
import { playAtRandom, withoutFrames } from '#test/harness/random-hand'
import { scriptsToPull } from '#test/harness/scripts-to-pull'
import { expect, test } from '#test/harness/test'

const [stage, sprite] = defaultProjectDocument.targets
/**
 * A value block lying alone: on the top level, with neither parent nor follower.
 */
const reporter = (opcode: string, y: number) => ({
  ...{ opcode, inputs: {}, fields: {}, next: null, parent: null },
  ...{ topLevel: true, shadow: false, x: 500, y },
})
const blocks = {
  ...sprite!.blocks,
  ...scriptsToPull,
  across: reporter('motion_xposition', 100),
  up: reporter('motion_yposition', 200),
  time: reporter('sensing_timer', 300),
}
/**
 * Both sprites share one object of blocks here, but writing the project as JSON gives each its own
 * copy.
 */
const project = {
  ...defaultProjectDocument,
  targets: [stage, { ...sprite!, name: '小狗', blocks }, { ...sprite!, name: '小猫', blocks }],
}

/** Other seeds, and more time, find more faults. */
const { SEED = 1, SECONDS = 20 } = process.env

test.for(['ide', 'ide_rovik'])(
  'whatever a hand does in %s, blocks and program stay the same',
  async (ide, { service, open }) => {
    // The robot has a program of its own.
    const file = service.control.areas.assets.put('dogs.sb3', JSON.stringify(project))
    const opened = ide === 'ide' ? `&projectId=${service.origin}${file}` : ''
    // Some gestures save the work.
    const token = service.control.sessions.start(service.control.areas.account.first.id)
    const page = await open(`static/${ide}/index.html?token=${token}${opened}`, {
      screen: [1920, 1080],
      before: withoutFrames,
    })
    await projectOpen(page)
    await page.waitForSelector('.blocklyDraggable')
    // Warnings are gathered during the whole run and printed, without repeats, only when a fault
    // was found.
    const warnings: string[] = []
    page.on('console', message => {
      if (message.type() === 'warn') warnings.push(consoleText(message))
    })
    // Values from the environment are strings, hence the conversion.
    const { gestures, faults } = await playAtRandom(page, Number(SEED), Number(SECONDS))
    if (faults.length) console.log([...new Set(warnings)].join('\n'))
    expect(faults, `after ${gestures.length} gestures: ${gestures.slice(-10).join(' | ')}`).toEqual([])
  },
)
