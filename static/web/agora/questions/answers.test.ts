/*
 * Judges answers and draws matching lines through the plain functions, without a page. Verdicts
 * are worked out while the first table is built and then compared whole; the second table compares
 * the text of a report. The last one replays clicks through `connect`, which needs the end left
 * over by one click handed on to the next.
 */
import { expect, test } from 'vitest'
import type { Question } from '#common/school/lesson'
import { type AnswerResult, answerReport, judgeChoice, judgeGaps } from './answers'
import { connect, judgeLines, type LineEnd, type Lines } from './matching'

const asked = (...choices: object[]): Question => ({ id: 1, answer: { choices } })

// With crossed lines, left place 0 shows pair 1 and its line leads to right place 0, which shows
// pair 0: that reads "2连1", counted from one, and is wrong.
test.each([
  ['the right option', judgeChoice(asked({ which: 1 }), [1]), true, '1-'],
  ['the first option, which the record does not name', judgeChoice(asked({}), [0]), true, '0-'],
  ['right options in any order', judgeChoice(asked({ which: 2 }, { which: 0 }), [0, 2]), true, '0-2-'],
  ['one option too many', judgeChoice(asked({ which: 2 }), [2, 0]), false, '0-2-'],
  ['no option', judgeChoice(asked({ which: 2 }), []), false, ''],
  ['no option where none is right', judgeChoice({ id: 1 }, []), true, ''],
  ['a number as a text', judgeGaps(asked({ text: 30 }, { text: '右' }), ['30', '右']), true, ['30', '右']],
  ['a blank too many', judgeGaps(asked({ text: 'cat' }), ['cat ']), false, ['cat ']],
  ['another capital', judgeGaps(asked({ text: 'cat' }), ['Cat']), false, ['Cat']],
  ['crossed lines', judgeLines([0, 1], [1, 0], [0, 1]), false, ['2连1', '1连2']],
  ['right lines', judgeLines([1, 0], [1, 0], [0, 1]), true, ['2连2', '1连1']],
])('%s', (_, judged, right, answers) => expect(judged).toEqual({ right, answers }))

// Each row overrides the defaults below, as it is spread last. Only choices turn numbers into
// letters, so the "0-1" of a gap stays as it is, and the place 0 becomes "A".
test.each<[Partial<AnswerResult>, string]>([
  [
    { type: 'DUOXUAN', right: true, answers: '0-2-', first: true },
    '类型：多选题，问题编号7：回答正确，学生答案：A C (第一次就答对)',
  ],
  [{ type: 'DANXUAN', answers: '' }, '类型：单选题，问题编号7：回答错误，学生答案：未选择'],
  [{ type: 'ZHUGUANDANXUAN', right: true, answers: 0 }, '类型：主观单选题，问题编号7：回答正确，学生答案：A'],
  [{ type: 'TIANKONG', answers: ['0-1', '右'] }, '类型：填空题，问题编号7：回答错误，学生答案：0-1,右'],
  [{ type: 'SIKAO', answers: [] }, '类型：，问题编号7：回答错误，学生答案：'],
])('the teacher reads %o', (result, text) =>
  expect(answerReport({ id: 7, type: '', right: false, answers: '', first: false, ...result })).toBe(text),
)

/** "a" to "d" are the left places, "1" to "4" the right ones. */
function afterClicks(clicks: string): Lines {
  // The places must be filled, even with undefined: `map` skips the holes of a bare `Array(4)`,
  // and no line would ever be drawn.
  let state: { lines: Lines; pending: LineEnd | undefined } = {
    lines: Array(4).fill(undefined),
    pending: undefined,
  }
  for (const click of clicks) {
    // Digits sort before letters, so "1" is a right end with place 0, and "b" a left end with
    // place 1.
    const isRight = click < 'a'
    state = connect(state.lines, state.pending, {
      isRight,
      place: isRight ? Number(click) - 1 : 'abcd'.indexOf(click),
    })
  }
  return state.lines
}

const none = undefined
// In "a1b2a2" the lines are [0, 1] before the last click; then a takes place 1, and b, which had
// it, gets a's former 0.
test.each<[string, string, Lines]>([
  ['a line from either side', 'a12b', [0, 1, none, none]],
  ['a left picture changes its mind', 'a1a2', [1, none, none, none]],
  ['a right picture is taken over', 'a1b1', [none, 0, none, none]],
  ['two lines swap their ends', 'a1b2a2', [1, 0, none, none]],
  ['the picture that was clicked last counts', 'ab1', [none, 0, none, none]],
])('lines: %s', (_, clicks, lines) => expect(afterClicks(clicks)).toEqual(lines))
