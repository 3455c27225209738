/*
 * Checks what a work's state decides: caption, question and parameters when it opens, and the
 * texts that the publish dialog begins with. Each case lays a few fields over one unpublished work
 * of type NORMAL.
 */
import { expect, test } from 'vitest'
import type { SavedWork } from '#common/school/work'
import type { CourseKind } from '../../core/course-kind'
import { openingOf, publishFormOf } from './work-rules'

const work: SavedWork = {
  id: 7,
  name: '船',
  type: 'NORMAL',
  status: 'DRAFT',
  scratch_url: 'http://s/a.sb3',
  homework_id: 5,
}
const program = { id: 9, name: '大船' }
/**
 * The address goes in twice and unescaped. With `copy_of` in place of `project_id`, a save doesn't
 * change work 7 itself.
 */
const copy = 'project_url=http://s/a.sb3&projectId=http://s/a.sb3&copy_of=7'

// Handed in goes before published, so a published homework is still only viewed. Any type but
// NORMAL counts as handed in, and the kind of course matters only there: python sends the
// homework's id instead of `copy_of`.
test.each<[string, CourseKind, Partial<SavedWork>, string, string | undefined, string]>([
  ['free', 'scratch', {}, '修改', undefined, 'project_id=7&project_url=http://s/a.sb3'],
  ['free', 'python', {}, '修改', undefined, 'project_id=7&project_url=http://s/a.sb3'],
  ['published', 'scratch', { program }, '修改', '进入修改', copy],
  ['homework', 'scratch', { type: 'HOMEWORK' }, '查看项目', '进入查看', copy],
  ['published homework', 'scratch', { type: 'HOMEWORK', program }, '查看项目', '进入查看', copy],
  ['class', 'rovik', { type: 'COURSE_SUBMIT' }, '查看项目', '进入查看', copy],
  [
    'homework',
    'python',
    { type: 'HOMEWORK' },
    '查看项目',
    '进入查看',
    'project_url=http://s/a.sb3&homework_id=5',
  ],
])('a %s work opens in %s', (_name, kind, fields, caption, agreement, params) => {
  const opening = openingOf({ ...work, ...fields }, kind)
  expect([opening.caption, opening.question?.confirmButtonText, opening.params]).toEqual([
    caption,
    agreement,
    params,
  ])
})

test('a homework is published with the texts of its task, and a published work under its public name', () => {
  const homework = { op_intro: '按空格', description: '会动的船' }
  // The task's 按空格 wins over the work's own 'old', and the program's name over 船.
  expect(publishFormOf({ ...work, operation_guide: 'old', program, homework })).toEqual({
    name: '大船',
    operation_guide: '按空格',
    description: '会动的船',
  })
})
