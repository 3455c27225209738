/*
 * Measures scripts that move many clones against loops that move the same number of clones by
 * hand. Each test makes two projects through `cloned`, one for the threads and one for the
 * baseline, with equal starting places. Positions carry on from round to round and are not reset,
 * so the final comparison holds only because `measure` runs both sides equally often and each run
 * makes the same number of steps.
 */
import type { DrawableTarget } from '#ide/vm/drawable-target'
import { compare, toListIndex, toNumber } from '#ide/vm/engine/values'
import { Runtime } from '#ide/vm/runtime'
import { field } from '#ide/vm/test-kit/script'
import { smallProject } from '#ide/vm/test-kit/stage-and-sprite'
import type { Scalar, Variable } from '#ide/vm/variable'
import {
  calculate,
  call,
  change,
  custom,
  forever,
  is,
  item,
  lengthOf,
  parameter,
  put,
  read,
  repeat,
  replace,
  set,
  when,
} from './blocks'
import { measure } from './measure'

/** One step is too short for the page's clock. */
const times = (count: number, work: () => void) => () => {
  for (let left = count; left > 0; left--) work()
}

/** Clones in a project of their own, at places that are the same each time. */
function cloned(count: number, variables: string[] = []) {
  const { runtime, stage, cat } = smallProject()
  // Created before the clones are made, so that each clone has variables of its own.
  for (const id of variables) cat.createVariable(id, id, '')
  const clones = Array.from({ length: count }, (_, index) => {
    const clone = cat.makeClone()!
    runtime.targets.push(clone)
    // Worked out from the index alone, so two calls give the same clones: the first is at -400,
    // -300 and the second at -327, -263 with direction 51.
    clone.setXY(((index * 73) % 800) - 400, ((index * 37) % 600) - 300)
    clone.setDirection((index * 51) % 360)
    return clone
  })
  return { runtime, stage, cat, clones }
}

/**
 * Compares clones by their index and allows a tiny distance, so rounding differences do not fail
 * the check.
 */
const areTogether = (some: DrawableTarget[], others: DrawableTarget[]) => () =>
  some.every(({ x, y }, index) => Math.hypot(x - others[index]!.x, y - others[index]!.y) < 1e-6)

function moveAhead(target: DrawableTarget, steps: number): void {
  // Direction 0 points right and 90 up, which is why turning right subtracts degrees in the
  // baselines.
  const angle = (target.direction * Math.PI) / 180
  target.setXY(target.x + steps * Math.cos(angle), target.y + steps * Math.sin(angle))
}

export function stepOfClones() {
  const [count, steps] = [300, 50]
  const { runtime, cat, clones } = cloned(count)
  const top = put(cat, [
    forever(
      call('motion_movesteps', { STEPS: 2 }),
      call('motion_turnright', { DEGREES: 5 }),
      call('looks_nextcostume'),
      when(is(call('motion_xposition'), '>', '100'), [call('motion_setx', { X: 0 })]),
    ),
  ])
  // One thread for each clone, all from the same script, so one step of the runtime moves all 300.
  for (const clone of clones) runtime._pushThread(top, clone)
  const { clones: others } = cloned(count)
  const byHand = () => {
    for (const target of others) {
      moveAhead(target, toNumber(2))
      target.setDirection(target.direction - toNumber(5))
      target.setCostume(target.currentCostume + 1)
      // Tested after the move and the turn, as in the script: a clone that went past 100 starts
      // again at 0 in the same round.
      if (compare(target.x, 100) > 0) target.setXY(toNumber(0), target.y)
    }
  }
  const { ratio, time } = measure(
    times(steps, () => runtime._step()),
    times(steps, byHand),
    areTogether(clones, others),
  )
  // Time for a single step as a part of the step interval: 100 ms for 50 steps are 2 ms each,
  // divided by that interval.
  return { ratio, ofStep: time / steps / Runtime.THREAD_STEP_INTERVAL_COMPATIBILITY }
}

/** Each clone looks for its neighbours in lists of all places. */
export function flock() {
  const [count, steps] = [150, 10]
  const variables = ['me', 'i', 'dx', 'dy', 'near', 'sum']
  const { runtime, stage, cat, clones } = cloned(count, variables)
  for (const id of ['xs', 'ys']) stage.createVariable(id, id, 'list')
  const look = custom('look around %s', 'radius')
  const square = (id: string) => calculate(read(id), '*', read(id))
  // One block tree that is computed anew wherever it runs, so it uses the `dx` and `dy` set just
  // before it.
  const distance = call('operator_mathop', {
    OPERATOR: field('sqrt'),
    NUM: calculate(square('dx'), '+', square('dy')),
  })
  put(
    cat,
    look.define(
      set('near', '0'),
      set('sum', '0'),
      set('i', '1'),
      repeat(
        lengthOf('xs'),
        set('dx', calculate(item('xs', read('i')), '-', call('motion_xposition'))),
        set('dy', calculate(item('ys', read('i')), '-', call('motion_yposition'))),
        when(is(distance, '<', parameter('radius')), [change('near', 1), change('sum', read('dx'))]),
        change('i', 1),
      ),
    ),
  )
  const top = put(cat, [
    forever(
      look.call('60'),
      when(is(read('near'), '>', '1'), [
        call('motion_turnright', { DEGREES: calculate(read('sum'), '/', read('near')) }),
      ]),
      call('motion_movesteps', { STEPS: 3 }),
      when(is(call('motion_xposition'), '>', '400'), [call('motion_setx', { X: -400 })]),
      replace('xs', read('me'), call('motion_xposition')),
      replace('ys', read('me'), call('motion_yposition')),
    ),
  ])
  // Threads are pushed in the order of the clones. That order matters, because each clone writes
  // its new place into the lists and the later ones read it in the same step; the baseline goes
  // through its targets in the same order.
  clones.forEach((clone, index) => {
    clone.variables.me!.value = index + 1
    runtime._pushThread(top, clone)
  })
  const { clones: others } = cloned(count, variables)
  const [xs, ys] = [others.map(({ x }): Scalar => x), others.map(({ y }): Scalar => y)]
  // Copies, so that the script and the baseline do not write into the same arrays.
  stage.variables.xs!.value = [...xs]
  stage.variables.ys!.value = [...ys]

  const itemAt = (items: Scalar[], index: unknown) => {
    const place = toListIndex(index, items.length)
    return typeof place === 'number' ? items[place - 1]! : ''
  }
  const byHand = () => {
    others.forEach((target, me) => {
      const { i, dx, dy, near, sum } = target.variables as Record<string, Variable>
      near!.value = '0'
      sum!.value = '0'
      i!.value = '1'
      for (let left = xs.length; left >= 1; left--) {
        dx!.value = toNumber(itemAt(xs, i!.value)) - target.x
        dy!.value = toNumber(itemAt(ys, i!.value)) - target.y
        const [across, up] = [toNumber(dx!.value), toNumber(dy!.value)]
        // A clone also finds itself, at distance 0, so `near` is at least 1 and only more than 1
        // means a neighbour.
        if (compare(Math.sqrt(across * across + up * up), 60) < 0) {
          near!.value = toNumber(near!.value) + 1
          sum!.value = toNumber(sum!.value) + toNumber(dx!.value)
        }
        i!.value = toNumber(i!.value) + 1
      }
      if (compare(near!.value, 1) > 0) {
        // Turns right by the average `dx`, itself included: one neighbour 30 to the right gives 30
        // / 2, so 15 degrees.
        target.setDirection(target.direction - toNumber(sum!.value) / toNumber(near!.value))
      }
      moveAhead(target, 3)
      if (compare(target.x, 400) > 0) target.setXY(-400, target.y)
      // Written after the move and the jump back to -400, so the lists hold the place where the
      // clone ends its turn.
      xs[me] = target.x
      ys[me] = target.y
    })
  }
  return measure(
    times(steps, () => runtime._step()),
    times(steps, byHand),
    areTogether(clones, others),
  )
}
