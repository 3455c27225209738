// @vitest-environment jsdom
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { createBlockLibrary } from '#ide/blocks/library'
import { Compiler } from '#service/arduino/compiler'
import { calculate, type Outcome, Unsure } from '#test/harness/robot-calculation'
import { memoryOf, runProgram } from '#test/harness/robot-program'
import { randomProgram, randomVariables } from '#test/harness/robot-random'
import { b, compare, get, type RobotProgram, robotWorkspace, say } from '#test/harness/robot-script'
import { robotMessages } from '../blocks/messages'
import { robotRows } from '../blocks/rows'
import { makeSketch } from './make-sketch'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-random-'))
const compiler = new Compiler(folder)
afterAll(() => rmSync(folder, { recursive: true }))
// The result is not used; the call is made for its effect, before the first workspace.
createBlockLibrary({ rows: robotRows, messages: robotMessages, media: '/' })

/**
 * SEED is the first program and SECONDS how long new ones are begun. From the environment both
 * come as text, hence Number() below.
 */
const { SEED = 1, SECONDS = 20 } = process.env
/** How often each program goes through its main loop. */
const passes = 2

/** Tells when that has happened, and does nothing more. */
const end = [
  b('data_changevariableby', { VARIABLE: '圈', VALUE: 1 }),
  b('control_if', {
    CONDITION: compare(get('圈'), '==', passes),
    SUBSTACK: [say('完'), b('control_forever')],
  }),
]

/** Nothing for programs that can't be compared. */
function outcomeOf(program: RobotProgram): Outcome | undefined {
  try {
    return calculate(program, passes)
  } catch (error) {
    // Only Unsure means that a program can't be compared; any other error is a real one and fails
    // the test.
    if (!(error instanceof Unsure)) throw error
  }
}

async function check(seed: number, { start, loop }: RobotProgram, outcome: Outcome) {
  // The counting comes last in the loop: after the second pass 完 is sent, and the endless loop
  // keeps a third from starting.
  const workspace = robotWorkspace({ start, loop: [...(loop ?? []), ...end] }, { ...randomVariables, 圈: '' })
  const sketch = makeSketch(workspace)
  workspace.dispose()
  // Most of the time would go by with sending.
  const memory = memoryOf(await compiler.compile(sketch.replace('begin(9600)', 'begin(1000000)')))
  // A program that hangs is stopped half a second after its calculated end and then lacks the
  // mark.
  const longest = outcome.seconds + 0.5
  const { sent, buzzerEdges, seconds } = runProgram(memory, longest, { until: '完\r\n' })
  // Names the seed, with which a failure can be repeated, and shows the sketch without the helpers
  // before setup.
  const context = `program ${seed}\n${sketch.slice(sketch.indexOf('void setup'))}`
  // The empty last entry stands for the line break after the mark.
  expect(sent, context).toBe([...outcome.sent, '完', ''].join('\r\n'))
  expect(seconds, context).toBeGreaterThan(outcome.seconds - 0.005)
  // Each sound may end a little early or late.
  const difference = Math.abs(buzzerEdges.length - outcome.buzzerEdges)
  // Five edges are allowed for each sound, so a program without sounds must match exactly.
  expect(difference, context).toBeLessThanOrEqual(outcome.sounds * 5)
}

test(
  'random programs do what their blocks say',
  async () => {
    const last = performance.now() + Number(SECONDS) * 1000
    let seed = Number(SEED)
    let count = 0
    const work = async () => {
      while (performance.now() < last) {
        // Taken and raised before anything is awaited, so no two workers get the same program.
        const number = seed++
        const program = randomProgram(number)
        const outcome = outcomeOf(program)
        if (!outcome) continue
        await check(number, program, outcome)
        count++
      }
    }
    // Four workers share the seed and the count. Each finishes the program it has begun, for which
    // the test's time limit leaves another minute.
    await Promise.all(Array.from({ length: 4 }, work))
    console.log(`${count} random programs do what their blocks say`)
    // Fails if no program could be compared, as the test would then have shown nothing.
    expect(count).toBeGreaterThan(0)
  },
  Number(SECONDS) * 1000 + 60_000,
)
