/*
 * Checks how the five star levels are filled from a question that names only some of them, in any
 * order. Gaps take the level below, and where there is none they stay empty.
 */
import { expect, test } from 'vitest'
import { levelsOf } from './star-levels'

test('levels that the question leaves out are like the one below', () => {
  const stars = [
    { star_num: 5, desc: '很好', tags: ['有趣'] },
    { star_num: 1, desc: '不好', tags: ['太快', '太难'] },
    { star_num: 3, desc: '还行' },
  ]
  // Levels 2 and 4 repeat 1 and 3. Level 3 has no tags, so its text ends in a space.
  expect(levelsOf({ stars }).map(({ desc, tags }) => `${desc} ${tags}`)).toEqual([
    '不好 太快,太难',
    '不好 太快,太难',
    '还行 ',
    '还行 ',
    '很好 有趣',
  ])
  expect(levelsOf({ stars: stars.slice(2) }).map(({ desc }) => desc)).toEqual([
    '',
    '',
    '还行',
    '还行',
    '还行',
  ])
})
