import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { strFromU8, unzipSync } from 'fflate'
import { expect, test } from 'vitest'
import { account } from '../account/area'
import { startService } from '../core/service'
import { bringEarlierLesson } from '../earlier-lesson'
import { lessons } from '../lessons/area'
import { sampleAddress } from '../lessons/sample-project'
import { coverAddress } from '../media/covers'
import { stars } from '../stars/area'
import { works } from '../works/area'
import { homework } from './area'

test('the first student finds a lesson that is over, with its homework marked and its report', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-homework-'))
  const service = await startService({ folder, areas: [account, homework, lessons, stars, works] })
  const { areas, sessions } = service.control
  await bringEarlierLesson(service)
  await bringEarlierLesson(service)

  const token = sessions.start(areas.account.first.id)
  const stranger = sessions.start(2)
  const call = async (path: string, as = token) =>
    (await fetch(`${service.origin}/scratch-server/student/${path}`, { headers: { token: as } })).json()

  const { study_schedule: lesson } = await call('study_schedules:last')
  expect(lesson.course.homeworks).toMatchObject([
    { id: 805, cover_url: service.origin + coverAddress('homework', 805, '小鱼唱歌') },
    { id: 806 },
  ])
  const [correction] = lesson.user_homework_corrections
  expect([lesson.user_homeworks, lesson.user_homework_corrections]).toMatchObject([
    [{ id: correction.project_id, homework_id: 805 }],
    [{ level: 'A', status: 'FINISHED' }],
  ])
  const about = { course: { title: '海底音乐会' }, book_time: lesson.book_time }
  const corrections = `user_homework_corrections/${correction.id}`
  expect((await call(corrections)).user_homework_correction).toMatchObject({
    study_schedule: about,
    user_homework: { name: '小鱼唱歌' },
  })
  expect(await call(corrections, stranger)).toHaveProperty('error')
  expect(
    (await call(`user_course_reports/${lesson.user_course_report.id}`)).user_course_report,
  ).toMatchObject({
    study_schedule: { ...about, user: { name: '王小米' } },
    project: { name: '带小猫回家', scratch_url: service.origin + sampleAddress('带小猫回家', 'walked') },
  })
  const task = (await call('homeworks/805')).homework
  expect(task.video_url).toBe(`${service.origin}/media/sea/lesson.mp4`)
  // What a student makes of it is saved under this name.
  const template = unzipSync(new Uint8Array(await (await fetch(task.scratch_url)).arrayBuffer()))
  expect(JSON.parse(strFromU8(template['project.json']!)).name).toBe('小鱼唱歌')
  expect(areas.works.works).toHaveLength(2)
  expect(areas.stars[areas.account.first.id]).toEqual({ left: 2, all: 2 })

  await service.close()
  rmSync(folder, { recursive: true })
})
