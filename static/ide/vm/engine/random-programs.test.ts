import { expect, test, vi } from 'vitest'
import { randomProgram } from '../test-kit/random-program'
import { preparePage } from '../test-kit/run'
import type { VirtualMachine } from '../virtual-machine'

preparePage()

const programCount = 250
const stepCount = 12

/** All variables and positions. */
function stateOf({ runtime }: VirtualMachine): string {
  const text = (value: unknown) =>
    typeof value === 'number' ? `${Object.is(value, -0) ? '-0' : value}` : value
  return JSON.stringify(
    runtime.targets.map(({ x, y, direction, currentCostume, variables }) => [
      text(x),
      text(y),
      direction,
      currentCostume,
      Object.values(variables).map(({ value }) => (Array.isArray(value) ? value.map(text) : text(value))),
    ]),
  )
}

/** Four letters that stand for a text. */
function shortOf(text: string): string {
  let hash = 0
  for (let place = 0; place < text.length; place++) hash = (Math.imul(hash, 31) + text.charCodeAt(place)) | 0
  return (hash >>> 0).toString(36).padStart(7, '0').slice(-4)
}

// Where a result has to change, `vitest run -u` with this file writes the list anew.
test('random programs have the same variables and positions after each step as ever', async () => {
  const lines: string[] = []
  for (let seed = 0; seed < programCount; seed++) {
    const { vm, edit } = randomProgram(seed)
    vm.greenFlag()
    const states: string[] = []
    for (let step = 0; step < stepCount; step++) {
      await vi.advanceTimersByTimeAsync(25)
      states.push(stateOf(vm))
      if (step % 4 === 3) edit()
    }
    vm.stopAll()
    lines.push(`${seed} ${states.map(shortOf).join(' ')}`)
  }
  await expect(lines.join('\n')).toMatchFileSnapshot('random-programs.txt')
}, 60_000)
