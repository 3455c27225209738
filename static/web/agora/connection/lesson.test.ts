// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import type { Student } from '#common/school/student'
import { Connection } from './connection'
import { lessonOf, startTimeOf, studentRecord, teacherRecord } from './lesson'

// Only type 10 looks at the classification: 10 and 101 become the key '10 101', while 103 has no
// entry and gives an empty kind. Other types are looked up alone, so 12 is found and 11 is not.
test.each([
  [10, 101, 'scratch'],
  [10, 102, 'rovik'],
  [10, 103, ''],
  [12, undefined, 'python'],
  [13, undefined, 'thirdParty'],
  [11, undefined, ''],
])('a course of type %s and classification %s is of the kind "%s"', (type, classification, kind) => {
  const course = { id: 5, title: '小猫捉迷藏', type, ...(classification && { classification }) }
  const schedule = { id: 8, class_id: 20, course_id: 5, book_time: '', status: 1, course }
  expect(lessonOf(schedule)).toMatchObject({ kind, classId: 20, id: 8 })
})

test.for([
  ['Asia/Shanghai', '2024-05-01 18:00:00'],
  ['Asia/Tokyo', '2024-05-01 19:00:00'],
  ['America/New_York', '2024-05-01 06:00:00'],
])('in %s the lesson begins at %s', ([zone, start]) => {
  // 18:00 at +08:00 is 10:00 UTC, hence 19:00 in Tokyo and 06:00 in New York, which has summer
  // time in May.
  vi.stubEnv('TZ', zone)
  expect(startTimeOf({ book_time: '2024-05-01T18:00:00+08:00' })).toBe(start)
  // A time without an offset counts as local already and stays the same in each zone.
  expect(startTimeOf({ book_time: '2024-05-01 18:00:00' })).toBe('2024-05-01 18:00:00')
  vi.unstubAllEnvs()
})

test('people get the ids under which they are seen, heard and written to', () => {
  expect(teacherRecord({ id: 3, name: '鹿老师' })).toMatchObject({
    id: 't-3',
    shareId: 't-s-3',
    name: '鹿老师',
  })
  expect(studentRecord({ id: 7, name: '小明', avatar_url: 'a.png' })).toMatchObject({
    id: 'u-7',
    shareId: 'u-s-7',
    name: '小明',
    avatar: 'a.png',
    star: 0,
    onlineStatus: true,
  })
})

test.each([
  ['a list without the student', { users: [{ id: 8 }] }, ['u-8', 'u-7']],
  ['no list and no teacher', { users: null }, ['u-7']],
])('the student belongs to the class, whose record has %s', (_, { users }, ids) => {
  // Nothing is opened here, since take only fills in the records. Student 7 is missing from both
  // lists and is added at the end; a null list counts as empty.
  const connection = new Connection()
  const course = { id: 5, title: '小猫捉迷藏' }
  const schedule = { id: 8, course_id: 5, book_time: '', status: 1, course, teacher: null as never }
  const student = { id: 7 } as Student
  connection.take(schedule, { study_schedule: schedule, users: users as Student[] | null }, student)
  expect(connection.students.map(({ id }) => id)).toEqual(ids)
})
