// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import type { Question } from '#common/school/lesson'
import { $Ajax } from '../../shell/server-api'
import { box, boxQueue } from '../../shell/services/message-box'
import { openClassPage } from '../class-owners'
import {
  judgeGaps,
  judgeMatching,
  judgeMultipleChoice,
  judgeSingleChoice,
  link,
  type Verdict,
} from './answers'
import { withTextBoxes } from './gaps'

// Vitest lifts this above the imports, so whatever loads the router gets this bare object.
vi.mock('../../shell/router', () => ({ WebRouter: {} }))

const asked = (...choices: object[]): Question => ({ id: 1, answer: { choices } })
const second = asked({ which: 1 })
/**
 * A choice without `which` counts as option 0, so the right ones here are 0 and 2, told to the
 * teacher as A and C.
 */
const firstAndThird = asked({}, { which: 2 })
/**
 * The type of `text` decides the comparison: a string must match exactly once trimmed, a number by
 * value, so that "5.0" fits 5.
 */
const gaps = asked({ text: 'x' }, { text: 5 })

// The verdicts are computed while the table is built; toMatchObject then compares just the fields
// that a row names.
test.each<[string, Verdict, Partial<Verdict>]>([
  [
    'a wrong option',
    judgeSingleChoice(second, 2, 0),
    { right: false, title: '第2题,选择了A，回答错误', answer: 'A', questionType: 'DANXUAN' as never },
  ],
  [
    'the right option',
    judgeSingleChoice(second, 2, 1),
    { right: true, title: '第2题,回答正确', answer: 'B' },
  ],
  ['the first option, unnamed', judgeSingleChoice(asked({}), 1, 0), { right: true }],
  [
    'all right options in any order',
    judgeMultipleChoice(firstAndThird, 1, [2, 0]),
    { right: true, title: '第1题,回答正确', answer: ['A', 'C'] },
  ],
  [
    'one option too many',
    judgeMultipleChoice(firstAndThird, 1, [0, 1, 2]),
    { right: false, title: '第1题,选择了A,B,C，回答错误' },
  ],
  [
    'gaps with blanks, and a number in other figures',
    judgeGaps(gaps, 3, [' x ', '5.0']),
    { right: true, title: '第3题回答了x,5.0,回答正确', answer: ['x', '5.0'] },
  ],
  ['a number in wide figures', judgeGaps(asked({ text: 30 }), 1, ['３０']), { right: true }],
  ['a wrong gap', judgeGaps(gaps, 3, ['y', '5']), { right: false, title: '第3题,回答了y,5，回答错误' }],
  ['an empty gap where 0 is wanted', judgeGaps(asked({ text: 0 }), 1, [' ']), { right: false }],
  [
    'pairs',
    judgeMatching(4, [0, 1]),
    { right: true, title: '第4题,回答正确', questionType: 'DUOXUAN' as never },
  ],
  ['crossed pairs', judgeMatching(4, [1, 0]), { right: false, title: '第4题，回答错误' }],
])('the verdict on %s', (_name, verdict, expected) => expect(verdict).toMatchObject(expected))

test('a right picture has one left one, and a new line takes the place of the old', () => {
  const first = link([-1, -1, -1], 0, 1)
  // `first` is [1, -1, -1]. Left 2 takes right 1, so left 0 falls back to -1. As link returns a
  // new array, the next line can start from `first` again.
  expect(link(first, 2, 1)).toEqual([-1, -1, 1])
  expect(link(first, 0, 2)).toEqual([2, -1, -1])
})

test('gaps keep the elements around them whole, and nothing in the text can act', () => {
  const page = document.createElement('div')
  // Three gaps are written, but the one in the title is an attribute and not a text node, so two
  // boxes come of them.
  page.innerHTML = withTextBoxes('___是<b title="___">红___的</b><img src="x" onerror="alert(1)">')
  expect(page.querySelectorAll('input')).toHaveLength(2)
  expect(page.firstElementChild?.tagName).toBe('INPUT')
  expect(page.querySelector('b')?.textContent).toBe('红的')
  expect(page.querySelector('[onerror]')).toBeNull()
})

test('stars that could not be booked come by a press also when the teacher has led on', async () => {
  setActivePinia(createPinia())
  const { questions } = openClassPage('scratch')
  // Each booking fails until the second round of the loop sets a reply.
  const book = vi.spyOn($Ajax, 'GiveIntegrals').mockRejectedValue(new Error('away'))
  const orders = () => book.mock.calls.map(([order]) => order)
  const rewarded = vi.fn()
  questions.events.on('rewarded', rewarded)
  const praise = vi.fn()
  questions.ask({ id: 1 })
  // Not awaited here: the promise stays pending while the message box waits for a press, and the
  // loop below does the pressing.
  const answered = questions.answer(judgeSingleChoice(second, 1, 1), praise)
  // It fails once while the question is open, and once after that.
  for (const isOpen of [true, false]) {
    await vi.waitFor(() =>
      expect(box.value).toMatchObject({ visible: true, request: { title: '获取积分失败' } }),
    )
    if (isOpen) {
      // From here question 1 is no longer open, yet its booking goes on with the timer and error
      // count it was handed at the start.
      questions.close()
      questions.ask({ id: 2 })
      // A wrong answer books nothing, so the orders counted below all belong to question 1.
      await questions.answer(judgeSingleChoice(second, 2, 0), praise)
    } else book.mockResolvedValue({ data: { give_integrals_num: 2 } } as never)
    boxQueue.confirm()
  }
  await answered
  // The first try and one for each of the two presses.
  expect(orders()).toHaveLength(3)
  // Every try sends the same order, `request_id` included, by which a repeated one can be known.
  expect(new Set(orders().map(order => JSON.stringify(order))).size).toBe(1)
  expect(rewarded.mock.calls).toEqual([[1]])
  // No praise, and question 2 is still open: the late success neither shows stars over it nor
  // finishes it.
  expect([praise.mock.calls.length, questions.current?.id]).toEqual([0, 2])
})
