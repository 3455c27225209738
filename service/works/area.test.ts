/*
 * Checks the works area through HTTP requests to a running service. Each test starts with a folder
 * and a service of its own and a session of student 1, saves or publishes works, then looks at the
 * replies or straight at the tables behind service.control.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SaveRecord } from '#common/school/work'
import { type Service, startService } from '../core/service'
import { works } from './area'

let service: Service
let folder = ''
let token = ''

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'tavomi-works-'))
  service = await startService({ folder, areas: [works] })
  token = service.control.sessions.start(1)
})
// Closing comes first, so that the folder is not removed under a running service.
afterEach(async () => {
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})

/**
 * `body` is spread after `token`, so a test acts as another student by passing that student's
 * token.
 */
async function post(path: string, body: object) {
  const reply = await fetch(service.origin + path, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ token, ...body }),
  })
  return { status: reply.status, body: await reply.json() }
}

const save = (project: Partial<SaveRecord['project']>, op_type: number, more = {}) =>
  post('/works/saved', { project, op_type, ...more })

test('a save changes the work it names, but never that of another student or of another kind', async () => {
  const homework = await save({ name: 'a', type: 'HOMEWORK', status: 'SUBMITTED' }, 1)
  const { id } = homework.body.project
  const redone = await save({ id, type: 'HOMEWORK', status: 'SUBMITTED' }, 2, { scratch_url: 'new' })
  expect(redone.body.project).toMatchObject({ id, name: 'a', scratch_url: 'new' })
  // The id names a HOMEWORK while the save says NORMAL, so the area makes a new work with the next
  // id.
  const own = await save({ id, type: 'NORMAL' }, 2)
  expect(own.body.project.id).not.toBe(id)
  const stranger = service.control.sessions.start(2)
  expect((await save({ id, type: 'HOMEWORK' }, 2, { token: stranger })).status).toBe(403)
  // Newest first: the NORMAL work stands before the homework, which is still SUBMITTED. The match
  // also fixes the length, so the refused save must have added nothing.
  expect(service.control.areas.works.works).toMatchObject([{ type: 'NORMAL' }, { id, status: 'SUBMITTED' }])
})

test('sharing publishes a work with the texts that it has', async () => {
  const { body } = await save({ name: '%E8%88%B9', description: 'a%20b', operation_guide: '' }, 1)
  const project_id = body.project.id
  // Null counts as no text here, so the decoded texts of the save have to survive.
  await post('/student/programs', {
    program: { project_id, name: null, description: null, operation_guide: null },
  })
  expect(service.control.areas.works.works[0]).toMatchObject({
    name: '船',
    description: 'a b',
    program: { name: '船', summary: 'a b' },
  })
})

test('a published work has the name and the spoken idea of its publication, and both of its numbers lead to it', async () => {
  const { body } = await save({ name: 'a' }, 1)
  const { id } = body.project
  const detail = async (id: number) => (await fetch(`${service.origin}/works/workDetail?id=${id}`)).status
  expect(await detail(id)).toBe(404)
  const program = { project_id: id, name: '我的飞船', audio_url: '/idea.mp3' }
  const published = await post('/student/programs', { program })
  const reply = await fetch(`${service.origin}/student/projects/${id}?token=${token}`)
  expect((await reply.json()).project).toMatchObject({ name: '我的飞船', audio_url: '/idea.mp3' })
  // Work and publication draw their ids from one counter, so these are two different numbers.
  expect([await detail(id), await detail(published.body.program.id)]).toEqual([200, 200])
})

test.each([
  ['inside its record', { name: 'x', project_subordinate: 1 }, {}, '1'],
  ['beside it', { name: 'x' }, { project_subordinate: 2 }, '2'],
])('a work that says its kind %s is listed among its kind', async (_place, project, beside, kind) => {
  // Saved without a kind, this one counts as 0 and must stay out of both lists.
  await save({ name: 'blocks' }, 1)
  const { body } = await save(project, 1, beside)
  const reply = await fetch(`${service.origin}/student/projects?token=${token}&project_subordinate=${kind}`)
  expect((await reply.json()).projects).toMatchObject([{ id: body.project.id }])
})
