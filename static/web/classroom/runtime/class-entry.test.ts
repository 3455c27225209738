// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { ideAddress } from '../../class-window/block-ide'
import type { ClassRoute } from '../../shell/course-redirect'
import { paramsOf } from '../open-project'
import { classKey, entersClass } from './class-entry'

// Vitest hoists this above the imports, so the modules under test get an empty WebRouter instead
// of loading the real router.
vi.mock('../../shell/router', () => ({ WebRouter: {} }))

const blocks = { type: 10, classification: 101 }
const robot = { type: 10, classification: 102 }

// A row's state names only what differs from the defaults below: not near, no homework, page
// 'scratch'. The robot course therefore stays outside even when near, until its row sets 'rovik'.
test.each<[string, object | null, { near?: boolean; homework?: boolean; page?: ClassRoute }, boolean]>([
  ['no lesson', null, { near: true }, false],
  ['a lesson later today', blocks, {}, true],
  ['the same, in a window opened for a homework', blocks, { homework: true }, false],
  ['a homework, the lesson near', blocks, { homework: true, near: true }, true],
  ['a lesson that needs another page', robot, { near: true }, false],
  ['the page that it needs', robot, { near: true, page: 'rovik' }, true],
])('a page enters the class or stays outside: %s', (_name, course, state, enters) => {
  const lesson = course && { course: { id: 1, title: '', ...course } }
  expect(entersClass({ lesson, near: false, homework: false, page: 'scratch', ...state })).toBe(enters)
})

// The start in milliseconds, 1772618400000, is followed directly by the course id 1234567. These
// 20 digits exceed what a number holds exactly, so the key must stay a string.
test('the key of a class keeps all its digits', () => {
  const key = classKey({ book_time: '2026-03-04T18:00:00+08:00', course_id: 1_234_567 })
  expect(key).toBe('17726184000001234567')
})

// The homework draft keeps id 5 and takes relation_id 8 from homework_id. Once handed in, its id
// becomes null, so what follows is a separate draft.
test.each([
  ['a work', { type: 'NORMAL', status: 'DRAFT' }, { id: 5, type: 'NORMAL' }],
  ['the draft of a homework', { type: 'HOMEWORK', status: 'DRAFT' }, { id: 5, relation_id: 8 }],
  [
    'a homework that was handed in',
    { type: 'HOMEWORK', status: 'SUBMITTED' },
    { id: null, type: 'NORMAL', relation_id: null, status: 'DRAFT' },
  ],
] as const)('how %s goes on', (_name, project, params) => {
  const work = { id: 5, name: '', scratch_url: '', homework_id: 8, ...project }
  expect(paramsOf(work)).toMatchObject(params)
})

// Everything from the & on is cut off, while ?v=1 stays with the file.
test('a project’s address brings the IDE no parameters of its own', () => {
  expect(ideAddress('http://files/a.sb3?v=1&project_id=7')).toBe(
    '../ide/index.html?project_id=&projectId=http://files/a.sb3?v=1',
  )
  expect(ideAddress('')).toBe('../ide/index.html')
})
