/*
 * Checks homework cards and the parameters that a homework opens with, on one made-up lesson of
 * four homeworks. The first table turns saved works and corrections into cards, which are
 * flattened to short strings so that badge, draft mark, level and buttons compare at once. The
 * second feeds the first card of such a lesson into homeworkParams and compares the whole string,
 * order included.
 */
import { expect, test } from 'vitest'
import type { HomeworkCorrection } from '#common/school/after-class'
import type { StudySchedule } from '#common/school/lesson'
import type { SavedWork } from '#common/school/work'
import { homeworkCards, homeworkParams } from './homework-state'

const scratch = { type: 10, classification: 101 }
const python = { type: 12 }

/** A lesson with four homeworks, 1 to 4. */
const lesson = (
  kind: object,
  works: Partial<SavedWork>[] = [],
  corrections: Partial<HomeworkCorrection>[] = [],
) =>
  ({
    id: 9,
    course: { ...kind, homeworks: [1, 2, 3, 4].map(id => ({ id, scratch_url: `start${id}` })) },
    user_homeworks: works,
    user_homework_corrections: corrections,
  }) as StudySchedule

/** Badge, level and buttons; what cannot be pressed stands in brackets. */
const cards = (own: StudySchedule) =>
  homeworkCards(own).map(({ badge, draft, level, buttons }) =>
    [
      badge,
      draft && 'draft',
      level,
      ...buttons.map(({ label, disabled }) => (disabled ? `(${label})` : label)),
    ]
      .filter(Boolean)
      .join(' '),
  )

/**
 * Belongs to homework 1 unless the fields say otherwise. The id is part of the project's address,
 * so own5 in a result tells that the saved work was taken and start1 that the homework's own was.
 */
const work = (id: number, status: SavedWork['status'], fields: Partial<SavedWork> = {}) => ({
  id,
  homework_id: 1,
  status,
  scratch_url: `own${id}`,
  ...fields,
})
const locked = 'lock (做作业)'
const open = 'new 做作业'

// Locking starts two places after the homework of the last counted work in the list. With no work
// that place is -1, so index 1 and up are locked; a work for homework 1 moves the lock to index 2,
// one for homework 2 to index 3. The card itself goes by create_time instead, which is why the
// newer draft listed first hides the mark of work 5.
test.each<[string, StudySchedule, string[]]>([
  ['nothing done', lesson(scratch), [open, locked, locked, locked]],
  [
    'no lists',
    { ...lesson(scratch), user_homeworks: null, user_homework_corrections: null },
    [open, locked, locked, locked],
  ],
  ['a draft', lesson(scratch, [work(5, 'DRAFT')]), ['draft 继续做作业', open, locked, locked]],
  ['handed in', lesson(scratch, [work(5, 'SUBMITTED')]), ['marking (批改中)', open, locked, locked]],
  ['Python, handed in', lesson(python, [work(5, 'SUBMITTED')]), ['marking 继续做作业', open, locked, locked]],
  [
    'marked',
    lesson(scratch, [work(5, 'SUBMITTED')], [{ project_id: 5, status: 1, level: 'A' }]),
    ['A 作业批改结果 重做作业 查看项目', open, locked, locked],
  ],
  [
    'to be done again, without a grade',
    lesson(scratch, [work(5, 'SUBMITTED')], [{ project_id: 5, status: 0 }]),
    ['作业批改结果', open, locked, locked],
  ],
  [
    'the newest work decides, also when it comes first in the list',
    lesson(
      scratch,
      [
        work(6, 'DRAFT', { create_time: '2026-02-02T10:00:00+08:00' }),
        work(5, 'SUBMITTED', { create_time: '2026-02-01T10:00:00+08:00' }),
      ],
      [{ project_id: 5, status: 1, level: 'A' }],
    ),
    ['draft 继续做作业', open, locked, locked],
  ],
  [
    'the last work of the list unlocks',
    lesson(scratch, [work(5, 'SUBMITTED'), work(6, 'SUBMITTED', { homework_id: 2 })]),
    ['marking (批改中)', 'marking (批改中)', open, locked],
  ],
])('%s', (_, own, shown) => {
  expect(cards(own)).toEqual(shown)
})

// project_id stands only where the saved work is to be carried on. A Python redo still starts from
// own5 but leaves the id out, while a redo of the other kind goes back to start1.
test.each<[string, object, SavedWork['status'] | undefined, boolean, string]>([
  ['a new homework', scratch, undefined, false, 'projectId=start1&project_url=start1'],
  ['a draft', scratch, 'DRAFT', false, 'project_id=5&projectId=own5&project_url=own5'],
  ['a redo', scratch, 'SUBMITTED', true, 'projectId=start1&project_url=start1'],
  ['Python, to be continued', python, 'SUBMITTED', false, 'project_id=5&projectId=own5&project_url=own5'],
  ['Python, a redo', python, 'SUBMITTED', true, 'projectId=own5&project_url=own5'],
])('%s opens with its project', (_, kind, status, redo, project) => {
  // Without a status this passes undefined, and the default of an empty list of works applies.
  const own = lesson(kind, status && [work(5, status)])
  expect(homeworkParams(own, homeworkCards(own)[0]!, redo)).toBe(
    `homeworkId=1&study_schedule_id=9&${project}`,
  )
})
