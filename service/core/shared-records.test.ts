/*
 * Runs the lessons and works areas in one service and checks that each fills in fields of the
 * other's records. Works are saved over HTTP, then read back once through the lessons and once
 * through the list of projects.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { lessons } from '../lessons/area'
import { works } from '../works/area'
import { startService } from './service'

test('a lesson tells which homework was saved for it, and a work from which lesson it is', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-records-'))
  const service = await startService({ folder, areas: [lessons, works] })
  const { areas, sessions } = service.control
  const own = { startsIn: 0, title: '飞船', courseFields: { homeworks: [{ id: 7 }], samples: [{ id: 8 }] } }
  const [lesson] = areas.lessons.set(1, [own])
  // Another student gets the same homework and sample ids, so the lesson found for a work has to
  // be the one of student 1.
  areas.lessons.set(2, [own])
  const token = sessions.start(1)
  const call = async (path: string, body?: object) => {
    const headers = { token, ...(body && { 'content-type': 'application/json' }) }
    const reply = await fetch(service.origin + path, {
      headers,
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
    })
    return reply.json()
  }
  const save = async (project: object) =>
    (await call('/works/saved', { token, op_type: 1, project })).project.id as number

  const free = await save({ type: 'NORMAL' })
  // The relation goes in as the text '7' and is expected back as the number 7.
  const first = await save({ type: 'HOMEWORK', relation_id: '7' })
  const second = await save({ type: 'HOMEWORK', relation_id: '7', status: 'SUBMITTED' })
  const inClass = await save({ type: 'COURSE_SUBMIT', relation_id: '8' })

  const { study_schedules } = await call('/scratch-server/student/study_schedules')
  // Arrays must match in length too, so the work saved for sample 8 may not appear among the
  // homeworks.
  expect(study_schedules).toMatchObject([{ user_homeworks: [{ id: first, homework_id: 7 }, { id: second }] }])
  const { projects } = await call('/student/projects')
  const from = { study_schedule_id: lesson!.id, study_schedule: { course: { title: '飞船' } } }
  // Newest first, the reverse of the order in which they were saved.
  expect(projects).toMatchObject([
    { id: inClass, ...from },
    { id: second, ...from },
    { id: first, ...from },
    { id: free },
  ])
  // `toMatchObject` overlooks additional fields, so the missing lesson needs a check of its own.
  expect(projects[3]).not.toHaveProperty('study_schedule')

  await service.close()
  rmSync(folder, { recursive: true })
})
