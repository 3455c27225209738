/*
 * Checks how the layers of a page act on each other: which are held or hidden, and whether the
 * workspace can be reached or is covered. One list, lowest layer first, serves all the tests. A
 * case is a string of letters, which the layers search for their own to tell whether they show.
 */
import { expect, test } from 'vitest'
import { coversWorkspace, type Layer, layerStates, reachesWorkspace } from './layer'

type Page = { shown: string }

const component = {}
const named = (name: string, layer: Partial<Layer<Page>>): Layer<Page> => ({
  component,
  shows: ({ shown }) => shown.includes(name),
  ...layer,
})
/** By their first letters. */
const layers: Layer<Page>[] = [
  { component, is: 'workspace' },
  { component, is: 'film' },
  named('q', { is: 'question', holds: ['workspace'] }),
  named('f', { is: 'film', holds: ['film', 'question'], fills: ({ shown }) => shown.includes('F') }),
  named('s', { holds: ['film', 'question', 'workspace'], revealsWorkspace: true }),
  { component },
  { component, makesWay: true, covers: ({ shown }) => shown.includes('c'), holds: ['film'] },
  named('t', { holds: ['workspace'] }),
]

/**
 * Gives one mark per layer, lowest first: "h" is held, "x" hidden, "X" both, a dot neither. With
 * "s" the workspace is held yet stays in sight, while the three layers between get "X".
 */
const marks = (shown: string, ideHasDialog = false) =>
  layerStates(layers, { shown }, ideHasDialog)
    .map(({ held, hidden }) => (hidden ? (held ? 'X' : 'x') : held ? 'h' : '.'))
    .join('')

test.each([
  ['', '........'],
  ['q', 'h.......'],
  ['qf', 'hhh.....'],
  ['f', '.hh.....'],
  ['fF', '.hh..x..'],
  ['s', 'hXXX....'],
  ['qfs', 'hXXX....'],
  ['c', '.h.h....'],
])('with "%s" on the page: %s', (shown, expected) => {
  expect(marks(shown)).toBe(expected)
})

test('what makes way is gone while the student has a dialog of the IDE', () => {
  expect(marks('', true)).toBe('......x.')
})

test.each([
  ['', true],
  ['f', true],
  ['q', false],
  ['qs', true],
])('with "%s" on the page the workspace is reached: %s', (shown, expected) => {
  expect(reachesWorkspace(layers, { shown })).toBe(expected)
})

// The highest visible holder decides: in "qs" that is s, which reveals the workspace; in "qst" t
// lies above it and covers the workspace again.
test.each([
  ['', false],
  ['f', false],
  ['q', true],
  ['qs', false],
  ['qst', true],
])('with "%s" on the page the workspace is covered: %s', (shown, expected) => {
  expect(coversWorkspace(layers, { shown })).toBe(expected)
})
