import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { areas } from './areas'
import { startService } from './core/service'
import { startTeacher } from './teacher'

afterEach(() => vi.useRealTimers())

test('a lesson ends some time after its video, with questions, stars and goodbye', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-teacher-'))
  const service = await startService({ folder, areas })
  const { account, lessons, liveClass, messaging, stars } = service.control.areas
  const { id } = account.first
  const [lesson] = lessons.set(id, [{ startsIn: -60_000 }])
  startTeacher(service)

  vi.useFakeTimers({ toFake: ['setTimeout'] })
  // A page that is loaded anew reports the end once more.
  for (let times = 0; times < 2; times++) liveClass.onVideo?.(id, { end: true })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(messaging.records(`u-${id}`)).toEqual([])
  await vi.advanceTimersByTimeAsync(600_000)
  vi.useRealTimers()
  expect(messaging.records(`u-${id}`).map(({ type }) => type)).toEqual(['QUESTION_NAIRE', 'CLASS_OVER'])
  expect(stars[id]).toEqual({ left: 10, all: 10 })
  expect(lesson!.finished).toBeGreaterThan(0)
  await service.close()
  rmSync(folder, { recursive: true, force: true })
})
