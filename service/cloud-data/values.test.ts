/*
 * Runs each list and variable operation through a table of cases, then checks ranking and deletion
 * on one `CloudValues`.
 */
import { expect, test } from 'vitest'
import { type CloudValue, CloudValues, changes } from './values'

// '007' stays text because `String(Number('007'))` is '7'. In a list of one item, inserting at 2
// appends, while 3 leaves the list as it was.
test.for<[string, CloudValue, string[], CloudValue]>([
  ['var_set', 3, ['0'], 0],
  ['var_set', 3, ['007'], '007'],
  ['var_add', '2', ['5'], 7],
  ['list_append', ['a'], ['b'], ['a', 'b']],
  ['list_insert_index', ['a'], ['2', 'b'], ['a', 'b']],
  ['list_insert_index', ['a'], ['3', 'b'], ['a']],
  ['list_replace_index', ['a'], ['1', '4'], [4]],
  ['list_delete_index', ['a', 'b'], ['1'], ['b']],
  ['list_delete_all', ['a', 'b'], [], []],
])('%s on %j', ([operation, before, [first, second], after]) => {
  expect(changes[operation]!(before, first, second)).toEqual(after)
})

test('students are ranked by what each of them has, and go with the variable', () => {
  const values = new CloudValues({})
  for (const [student, value] of [
    ['7', 5],
    ['8', 12],
    ['9', '1'],
  ] as const)
    values.set({ work: '5', variable: 'mine', student }, value)
  // Has no student and another variable, so it must neither show up in the ranking of `mine` nor
  // go when `mine` is deleted.
  values.set({ work: '5', variable: 'best' }, 12)
  const order = (lowestFirst: boolean) =>
    values.ranking('5', 'mine', lowestFirst).map(({ student }) => student)
  expect([order(false), order(true)]).toEqual([
    ['8', '7', '9'],
    ['9', '7', '8'],
  ])
  values.delete('5', 'mine')
  expect([order(false), values.get({ work: '5', variable: 'best' })]).toEqual([[], 12])
})
