/*
 * Asks a service that runs the stars area alone for rewards over HTTP, and checks that a repeated
 * request id brings its stars once while requests without an id are each rewarded.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startService } from '../core/service'
import { stars } from './area'

test('who asks again for the same stars gets the answer, and the stars once', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-stars-'))
  const service = await startService({ folder, areas: [stars] })
  const ask = async (student: number, role_type: number, request_id?: string) => {
    const reply = await fetch(`${service.origin}/integrals/student/giveIntegrals`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', token: service.control.sessions.start(student) },
      body: JSON.stringify({ role_type, course_id: 5, request_id }),
    })
    return (await reply.json()).data.give_integrals_num
  }
  // Kind 1 brings 3 stars; the second call repeats the id and gets that 3 back although it names
  // kind 2; the new id b brings 2, so 5 in all.
  expect([await ask(7, 1, 'a'), await ask(7, 2, 'a'), await ask(7, 2, 'b')]).toEqual([3, 3, 2])
  // Ids count per student, so a is new for student 8, and 3 + 3 + 3 makes 9.
  expect([await ask(8, 1, 'a'), await ask(8, 1), await ask(8, 1)]).toEqual([3, 3, 3])
  expect(service.control.areas.stars).toEqual({ 7: { left: 5, all: 5 }, 8: { left: 9, all: 9 } })
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})
