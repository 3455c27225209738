/*
 * Times how long it takes to compile forty scripts again after a single number in one of them has
 * changed. The scripts differ in the numbers they contain and are put on one sprite; they are
 * compiled but not run.
 */
import { compileScript } from '#ide/vm/engine/compile'
import { Runtime } from '#ide/vm/runtime'
import { smallProject } from '#ide/vm/test-kit/stage-and-sprite'
import { calculate, call, change, forever, is, put, read, repeat, set, when } from './blocks'

/** What 1000 blocks cost after an edit of one of them, as a part of the time between two steps. */
export function compiling() {
  const { runtime, stage, cat } = smallProject()
  for (const id of ['i', 'a']) stage.createVariable(id, id, '')
  const tops = Array.from({ length: 40 }, (_, number) =>
    put(cat, [
      forever(
        set('a', calculate(calculate(read('a'), '*', 0.5), '+', read('i'))),
        when(is(read('a'), '>', String(number)), [call('motion_gotoxy', { X: read('i'), Y: number })]),
        repeat(number, change('i', read('a'))),
        call('looks_say', { MESSAGE: call('operator_join', { STRING1: 'a', STRING2: read('a') }) }),
      ),
    ]),
  )
  const typed = Object.values(cat.blocks._blocks).find(({ opcode }) => opcode === 'math_number')!
  const times = Array.from({ length: 25 }, (_, round) => {
    // Each round types a new number, 0 to 24, before the clock starts, so only compiling is timed.
    cat.blocks.changeBlock({ id: typed.id, element: 'field', name: 'NUM', value: round }, runtime)
    const start = performance.now()
    for (const top of tops) compileScript(cat.blocks, top, runtime)
    return performance.now() - start
  })
  // The fastest round counts; a ratio of 1 would fill the whole interval between two steps.
  return { ratio: Math.min(...times) / Runtime.THREAD_STEP_INTERVAL_COMPATIBILITY }
}
