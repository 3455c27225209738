/*
 * Tests how presses on options become handed-in answers, and how those are scored. Questions are
 * made by a small helper, and presses are folded one after the other through choose, starting from
 * no answers. The resulting items then feed the scoring and the lettering.
 */
import { expect, test } from 'vitest'
import type { ExamItem, ExamQuestion } from '#common/school/exam'
import { choose, letters, scoreOf } from './answers'

const question = (sort_num: number, type: ExamQuestion['type'], ...answer: number[]): ExamQuestion => ({
  sort_num,
  type,
  title: { rich_text: [] },
  options: [],
  answer,
})

test('presses on options make the answers that are handed in', () => {
  const one = question(7, 'danxuan', 1)
  const several = question(3, 'duoxuan', 0, 2)
  const press = (presses: [ExamQuestion, number][]) =>
    presses.reduce<ExamItem[]>((items, [asked, option]) => choose(asked, option, items), [])

  expect(
    press([
      [one, 0],
      [one, 1],
      [one, 1],
    ]),
  ).toEqual([{ seq_num: 7, correct_answer: [1], answer: [1], type: 1 }])
  const both = press([
    [several, 2],
    [one, 0],
    [several, 0],
  ])
  // The second press on this question changes its item in place, so it stays ahead of the one
  // answered later.
  expect(both.map(({ seq_num, answer, type }) => [seq_num, answer, type])).toEqual([
    [3, [2, 0], 2],
    [7, [0], 1],
  ])
  expect([letters(both[0]!.answer, false), letters(both[0]!.answer)]).toEqual(['C、A', 'A、C'])
  // Taken back, it counts as missing.
  expect(
    press([
      [several, 2],
      [several, 2],
    ]),
  ).toEqual([])
  // Chosen as 2, 0 it still matches 0, 2: order does not count.
  expect(scoreOf([one, several], both)).toEqual({ right: 1, wrong: 1, score: 50 })
})

// Rounding to whole points: 7 of 9 is 77.8, so 78; 1 of 8 is 12.5, so 13.
test.for([
  [9, 7, 78],
  [8, 1, 13],
  [3, 3, 100],
  [4, 0, 0],
])('of %i questions %i are right: %i points', ([count, right, score]) => {
  const questions = Array.from({ length: count }, (_, index) => question(index, 'danxuan', 0))
  const items = questions.flatMap(asked => choose(asked, asked.sort_num < right ? 0 : 1, []))
  expect(scoreOf(questions, items)).toEqual({ right, wrong: count - right, score })
})
