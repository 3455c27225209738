/*
 * Checks the pager and the checkbox state by tables, a row holding the arguments and what must
 * come out. 95 items at 10 a page make 10 pages.
 */
import { expect, test } from 'vitest'
import { type PagerItem, pageCount, pagerItems } from './page-numbers'
import { allState } from './selection'

test.for<[total: number, size: number, now: number, items: PagerItem[]]>([
  [95, 10, 1, [1, 2, 3, 4, 5, 'more', 10, 'next']],
  [95, 10, 5, ['previous', 1, 'more', 3, 4, 5, 6, 7, 'more', 10, 'next']],
  [95, 10, 10, ['previous', 1, 'more', 6, 7, 8, 9, 10]],
  [50, 10, 3, ['previous', 1, 2, 3, 4, 5, 'next']],
  [5, 10, 1, [1]],
  [0, 10, 1, []],
])('%i items, %i a page, page %i', ([total, size, now, items]) => {
  expect(pagerItems(pageCount(total, size), now)).toEqual(items)
})

// The last row pins the order of the checks: without members, "none selected" wins over "all
// selected".
test.for([
  [0, 3, 0],
  [2, 3, 2],
  [3, 3, 1],
  [0, 0, 0],
])('%i of %i selected', ([selected, members, state]) => {
  expect(allState(selected!, members!)).toBe(state)
})
