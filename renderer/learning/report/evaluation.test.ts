/*
 * Checks how a teacher's ticks and the knowledge scores turn into the bars and ability values of a
 * report. A bar averages the points of its row's fields, while an ability adds up the best ticked
 * option of each group and a share of the mean score.
 */
import { expect, test } from 'vitest'
import { abilityValues, behaviourRows, knowledgeRows } from './evaluation'

const tags = (name: string, ...own: string[]) => ({ name, tags: own })
const focus = ['没有打开其他网页', '未做与课堂无关的事', '明确任务内容', '不被其他事情所吸引']
const discipline = ['课前准备完善', '没有吃东西', '没有迟到早退']

// Start points count too: four ticks of 专注度 give (1 + 4 + 0) / 2 = 2.5, hence 80, and three of 纪律
// lift that to 8 / 2 = 4, hence 100.
test.each([
  [undefined, [40, 40, 40]],
  [null, [40, 40, 40]],
  [[tags('对电脑的操作', '能使用鼠标完成任务')], [40, 40, 80]],
  [[tags('对电脑的操作', '能使用鼠标完成任务', '通晓塔沃米优学习平台的操作')], [40, 40, 100]],
  [[tags('专注度', ...focus)], [80, 40, 40]],
  [
    [tags('专注度', ...focus), tags('纪律', ...discipline)],
    [100, 40, 40],
  ],
  [
    [tags('任务完成情况', '首次独立完成'), tags('互动', '没见过的评语')],
    [40, 80, 40],
  ],
])('behaviour %o fills the bars to %o', (fields, bars) => {
  expect(behaviourRows(fields).map(({ progress }) => progress)).toEqual(bars)
})

test('a bar tells what was ticked, known or not', () => {
  // Texts come in the order of the observations, not of the row's fields, and null tags add none.
  const fields = [
    tags('互动', '没见过的评语'),
    tags('任务完成情况', '首次独立完成'),
    { name: '互动', tags: null },
  ]
  expect(behaviourRows(fields)[1]!.content).toBe('没见过的评语，首次独立完成')
})

test('knowledge points carry their kind and fill their bars', () => {
  const points = [2, 3, 4].map(score => ({ name: '循环', type: 'logic', score }))
  expect(knowledgeRows(points).map(({ title, progress }) => [title, progress])).toEqual(
    [40, 80, 100].map(progress => ['逻辑知识点:循环', progress]),
  )
})

const thinking = [tags('任务完成情况', '首次独立完成'), tags('互动', '主动发现新问题，与老师交流')]
const scored = [2, 3].map(score => ({ name: '', type: 'math', score }))
// The scores' mean is 2.5, so the third ability gets 5 + 0.8 × 2.5 = 7 and the fourth 3 + 0.6 ×
// 2.5 = 4.5. Missing observations give no values, an empty list gives zeros.
test.each([
  [undefined, scored, []],
  [[{ name: '互动', tags: null }], null, [0, 0, 0, 0, 0]],
  [[], [], [0, 0, 0, 0, 0]],
  [thinking, undefined, [10, 5, 5, 3, 10]],
  [thinking, scored, [10, 5, 7, 4.5, 10]],
])('observations %o with points %o give the abilities %o', (fields, points, values) => {
  expect(abilityValues(fields, points)).toEqual(values)
})
