/*
 * Checks both limits of EditHistory, steps and memory, and the way states move between undoing and
 * redoing.
 */
import { expect, test } from 'vitest'
import { EditHistory } from './edit-history'

/** How far one can go back after so many edits of a sound with so many bytes. */
test.for([
  { edits: 100, bytes: 1_000_000, back: 99 },
  { edits: 20, bytes: 34_000_000, back: 5 },
])('$edits edits of $bytes bytes can be undone $back times', ({ edits, bytes, back }) => {
  // Five states of 34 million bytes make 170 million; a sixth would pass the limit of 200 million.
  const history = new EditHistory<number>(() => bytes)
  for (let state = 0; state < edits; state++) history.remember(state)
  let present = edits
  let steps = 0
  while (history.canUndo) {
    present = history.undo(present)!
    steps++
  }
  expect([steps, present]).toEqual([back, edits - back])
})

test('what was undone comes back in its order, until there is another edit', () => {
  const history = new EditHistory<string>(() => 1)
  history.remember('a')
  history.remember('b')
  // The third undo finds nothing, so it must not put 'a' up for redoing.
  expect([history.undo('c'), history.undo('b'), history.undo('a')]).toEqual(['b', 'a', undefined])
  expect([history.redo('a'), history.canUndo, history.canRedo]).toEqual(['b', true, true])
  // A new edit drops the 'c' that could still be redone.
  history.remember('b')
  expect([history.canRedo, history.undo('d')]).toEqual([false, 'b'])
})
