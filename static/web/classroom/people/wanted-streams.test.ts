/*
 * Runs wantedOf over a table of people and rooms, where each room's fields replace those of a
 * default with no round table and no group chat.
 */
import { expect, test } from 'vitest'
import { wantedOf } from './wanted-streams'

test.for([
  ['the teacher', 't-3', {}, 'all'],
  ['a classmate', 'u-2', {}, 'nothing'],
  ['a classmate at the round table', 'u-2', { rList: [1, 2] }, 'all'],
  ['a classmate in the group voice chat', 'u-4', { rList: [1, 2], isGroupChat: 1 }, 'voice'],
  ['the own stream', 'u-1', { rList: [1, 2] }, 'nothing'],
] as const)('receives of %s: %s %o', ([, person, room, wanted]) => {
  expect(wantedOf(person, { own: 'u-1', isGroupChat: 0, rList: [], ...room })).toBe(wanted)
})
