/*
 * Compares the wall colour of the mazes with the fill colour in a fresh paint state, so changing
 * only one of them fails here.
 */
import { expect, test } from 'vitest'
import { addPaintState, paintStateOf } from '#ide/gui/paint/paint-state'
import { modals } from '#ide/gui/store/modals'
import { createIdeStore } from '#ide/gui/store/store'
import { wallColour } from './stage-pictures'

test('a child who takes up the brush draws walls like those of the mazes', () => {
  const store = createIdeStore({ modals }, { locales: {} as never, api: {} as never })
  addPaintState(store)
  expect(paintStateOf(store).settings.fillColor).toBe(wallColour)
})
