import type { DrawableTarget } from '#ide/vm/drawable-target'
import { compare, toListIndex, toNumber } from '#ide/vm/engine/values'
import { Runtime } from '#ide/vm/runtime'
import { type Argument, type Block, list, script, variable } from '#ide/vm/test-kit/script'
import { smallProject } from '#ide/vm/test-kit/stage-and-sprite'
import { type Scalar, Variable } from '#ide/vm/variable'

/** Block programs beside JavaScript that does the same by hand, with the same conversions and target operations. */

const rounds = 9
const turns = 1_000_000
const sieveSize = 100_000
const cloneCount = 300
/** One step is too short for the page's clock. */
const stepsAtATime = 50

const call = (opcode: string, args: Record<string, Argument> = {}): Block => [opcode, args]
const read = (id: string) => call('data_variable', { VARIABLE: variable(id) })
const set = (id: string, value: Argument) =>
  call('data_setvariableto', { VARIABLE: variable(id), VALUE: value })
const change = (id: string, by: Argument) =>
  call('data_changevariableby', { VARIABLE: variable(id), VALUE: by })
const arith = (opcode: string, one: Argument, two: Argument) => call(opcode, { NUM1: one, NUM2: two })
const repeat = (times: Argument, ...blocks: Block[]) =>
  call('control_repeat', { TIMES: times, SUBSTACK: blocks })

const mutation = '<mutation proccode="work" argumentids="[]" argumentnames="[]" warp="true"/>'

/** A project whose script runs the blocks without screen refresh. */
function program(blocks: Block[]) {
  const { runtime, stage, cat } = smallProject()
  for (const id of ['i', 'a', 'k']) stage.createVariable(id, id, '')
  stage.createVariable('numbers', 'numbers', 'list')
  add(cat, [
    call('procedures_definition', { custom_block: ['procedures_prototype', {}, mutation] }),
    ...blocks,
  ])
  const start = add(cat, [['procedures_call', {}, mutation]])
  const run = () => {
    runtime._pushThread(start, cat)
    while (runtime.isRunningScripts()) runtime._step()
  }
  return { run, value: (id: string) => stage.variables[id]!.value }
}

/** The baseline leaves its results in variables too. */
const variables = (...names: [string, string]) =>
  names.map(name => new Variable(name, name, '')) as [Variable, Variable]

function add(target: DrawableTarget, blocks: Block[]): string {
  const xml = script(blocks)
  const blockId = /id="([^"]+)"/.exec(xml)![1]!
  target.blocks.blocklyListen({ type: 'create', blockId, xml }, target.runtime)
  return blockId
}

function arithmetic() {
  const { run, value } = program([
    set('a', 0),
    set('i', 0),
    repeat(
      turns,
      change('i', 1),
      set('a', arith('operator_add', arith('operator_multiply', read('a'), 0.5), read('i'))),
    ),
  ])
  const [a, i] = variables('a', 'i')
  const byHand = () => {
    a.value = '0'
    i.value = '0'
    for (let left = Math.round(toNumber(turns)); left >= 1; left--) {
      i.value = toNumber(i.value) + toNumber(1)
      a.value = toNumber(toNumber(a.value) * toNumber(0.5)) + toNumber(i.value)
    }
    return a.value
  }
  return measure(run, byHand, () => value('a') === byHand())
}

function sieve() {
  const item = (index: Argument) => call('data_itemoflist', { LIST: list('numbers'), INDEX: index })
  const { run, value } = program([
    call('data_deletealloflist', { LIST: list('numbers') }),
    repeat(sieveSize, call('data_addtolist', { LIST: list('numbers'), ITEM: 1 })),
    set('i', 2),
    call('control_repeat_until', {
      CONDITION: call('operator_gt', { OPERAND1: read('i'), OPERAND2: Math.sqrt(sieveSize) }),
      SUBSTACK: [
        call('control_if', {
          CONDITION: call('operator_equals', { OPERAND1: item(read('i')), OPERAND2: 1 }),
          SUBSTACK: [
            set('k', arith('operator_multiply', read('i'), read('i'))),
            call('control_repeat_until', {
              CONDITION: call('operator_gt', { OPERAND1: read('k'), OPERAND2: sieveSize }),
              SUBSTACK: [
                call('data_replaceitemoflist', { LIST: list('numbers'), INDEX: read('k'), ITEM: 0 }),
                change('k', read('i')),
              ],
            }),
          ],
        }),
        change('i', 1),
      ],
    }),
  ])
  const [i, k] = variables('i', 'k')
  const byHand = () => {
    const numbers: Scalar[] = []
    i.value = 2
    for (let left = sieveSize; left >= 1; left--) if (numbers.length < 200_000) numbers.push(1)
    while (!(compare(i.value, Math.sqrt(sieveSize)) > 0)) {
      const place = toListIndex(i.value, numbers.length)
      if (compare(typeof place === 'number' ? numbers[place - 1] : '', 1) === 0) {
        k.value = toNumber(i.value) * toNumber(i.value)
        while (!(compare(k.value, sieveSize) > 0)) {
          const index = toListIndex(k.value, numbers.length)
          if (typeof index === 'number') numbers[index - 1] = 0
          k.value = toNumber(k.value) + toNumber(i.value)
        }
      }
      i.value = toNumber(i.value) + 1
    }
    return numbers
  }
  return measure(run, byHand, () => String(value('numbers')) === String(byHand()))
}

function clones() {
  const { runtime, cat } = smallProject()
  const top = add(cat, [
    call('control_forever', {
      SUBSTACK: [
        call('motion_movesteps', { STEPS: 2 }),
        call('motion_turnright', { DEGREES: 5 }),
        call('looks_nextcostume'),
        call('control_if', {
          CONDITION: call('operator_gt', { OPERAND1: call('motion_xposition'), OPERAND2: 100 }),
          SUBSTACK: [call('motion_setx', { X: 0 })],
        }),
      ],
    }),
  ])
  for (let count = 0; count < cloneCount; count++) {
    const clone = cat.makeClone()!
    runtime.targets.push(clone)
    runtime._pushThread(top, clone)
  }
  const targets = runtime.targets.slice(2)
  const byHand = () => {
    for (const target of targets) {
      const angle = (target.direction * Math.PI) / 180
      target.setXY(target.x + toNumber(2) * Math.cos(angle), target.y + toNumber(2) * Math.sin(angle))
      target.setDirection(target.direction - toNumber(5))
      target.setCostume(target.currentCostume + 1)
      if (compare(target.x, 100) > 0) target.setXY(toNumber(0), target.y)
    }
  }
  const again = (work: () => void) => () => {
    for (let step = 0; step < stepsAtATime; step++) work()
  }
  const { ratio, time } = measure(
    again(() => runtime._step()),
    again(byHand),
    () => targets.every(({ x }) => x !== 0),
  )
  return { ratio, ofStep: time / stepsAtATime / Runtime.THREAD_STEP_INTERVAL_COMPATIBILITY }
}

/** Medians of both, in turns. Both must do the same work. */
function measure(run: () => void, byHand: () => unknown, isRight: () => boolean) {
  const times: number[] = []
  const bases: number[] = []
  for (let round = 0; round < rounds; round++) {
    times.push(timeOf(run))
    bases.push(timeOf(byHand))
  }
  if (!isRight()) throw new Error('The program and its baseline differ')
  return { ratio: median(times) / median(bases), time: median(times) }
}

function timeOf(work: () => void): number {
  const start = performance.now()
  work()
  return performance.now() - start
}

function median(times: number[]): number {
  return times.toSorted((one, other) => one - other)[Math.floor(times.length / 2)]!
}

Object.assign(globalThis, {
  speedOfPrograms: () => ({ arithmetic: arithmetic(), sieve: sieve(), clones: clones() }),
})
