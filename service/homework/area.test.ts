/*
 * Starts the service with its real areas on a temporary folder and looks at homework from three
 * sides: what a student sees after a finished lesson, whether each task's project opens in the
 * block machine, and what a restart does to stored courses and tasks. Answers are read over HTTP
 * where a student would see them, and through control where a test has to look at or change the
 * records themselves.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { emptyMachine } from '#ide/vm/test-kit/stored-project'
import { account } from '../account/area'
import { startService } from '../core/service'
import { bringEarlierLesson } from '../earlier-lesson'
import { lessons } from '../lessons/area'
import { sampleAddress } from '../lessons/sample-project'
import { walkInKinds } from '../lessons/walk-in'
import { coverAddress } from '../media/covers'
import { stars } from '../stars/area'
import { works } from '../works/area'
import { homework } from './area'

test('the first student finds a lesson that is over, with its homework marked and its report', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-homework-'))
  const service = await startService({ folder, areas: [account, homework, lessons, stars, works] })
  const { areas, sessions } = service.control
  // Called twice on purpose: the second call must find the report of the first and leave
  // everything as it is. The two works counted further down would otherwise be four.
  await bringEarlierLesson(service)
  await bringEarlierLesson(service)

  const token = sessions.start(areas.account.first.id)
  // Another student's session, for asking after a correction that is not theirs.
  const stranger = sessions.start(2)
  const call = async (path: string, as = token) =>
    (await fetch(`${service.origin}/scratch-server/student/${path}`, { headers: { token: as } })).json()

  const { study_schedule: lesson } = await call('study_schedules:last')
  // An array must match in length as well, so the course has exactly these two homeworks, in this
  // order.
  expect(lesson.course.homeworks).toMatchObject([
    { id: 805, cover_url: service.origin + coverAddress('homework', 805, '小鱼唱歌') },
    { id: 806 },
  ])
  const [correction] = lesson.user_homework_corrections
  // The work's id ties the two lists together: the correction names as project_id the very work
  // that was handed in for homework 805.
  expect([lesson.user_homeworks, lesson.user_homework_corrections]).toMatchObject([
    [{ id: correction.project_id, homework_id: 805 }],
    [{ level: 'A', status: 'FINISHED' }],
  ])
  // Correction and report must both lead back to the lesson found above, so both are held against
  // the same title and time.
  const about = { course: { title: '海底音乐会' }, book_time: lesson.book_time }
  const corrections = `user_homework_corrections/${correction.id}`
  expect((await call(corrections)).user_homework_correction).toMatchObject({
    study_schedule: about,
    user_homework: { name: '小鱼唱歌' },
  })
  // The correction exists, but its owner is another student: the answer is an error, as for an id
  // that nobody has.
  expect(await call(corrections, stranger)).toHaveProperty('error')
  expect(
    (await call(`user_course_reports/${lesson.user_course_report.id}`)).user_course_report,
  ).toMatchObject({
    study_schedule: { ...about, user: { name: '王小米' } },
    project: {
      name: '会唱歌的小鱼',
      scratch_url: service.origin + sampleAddress('会唱歌的小鱼', 'singing-fish'),
    },
  })
  const task = (await call('homeworks/805')).homework
  expect(task.video_url).toBe(`${service.origin}/media/sea/lesson.mp4`)
  // One work made in the lesson and one handed in as homework.
  expect(areas.works.works).toHaveLength(2)
  expect(areas.stars[areas.account.first.id]).toEqual({ left: 2, all: 2 })

  await service.close()
  rmSync(folder, { recursive: true })
})

/** Every task of the block lessons, and who is on its stage, from the back to the front. */
const tasks: Record<string, string[]> = {
  小猫学走路: ['小猫'],
  送小猫回家: ['小猫'],
  小猫去散步: ['大树', '小猫'],
  飞船起飞: ['飞船'],
  躲开陨石: ['飞船', '陨石'],
  会唱歌的小鱼: ['小鱼'],
  小鱼唱歌: ['小鱼'],
  海底合唱: ['小鱼', '热带鱼', '河豚'],
  小猫走迷宫: ['星星', '小猫'],
  走出小迷宫: ['星星', '小猫'],
  我的新迷宫: ['星星', '小猫'],
  接苹果: ['篮子', '苹果'],
  接住苹果: ['苹果', '篮子'],
  一共接了几个: ['篮子', '苹果', '橘子', '梨'],
  画正方形: ['画笔'],
  画一朵花: ['画笔'],
  会转圈的花: ['画笔'],
  小猫和小狗接力: ['小狗', '小猫'],
  传递接力棒: ['小狗', '小猫'],
  三人接力赛: ['小狗', '小猫'],
  保护米优星: ['米优星', '小猫'],
  变出分身: ['小猫'],
  守护米优星: ['米优星', '小猫'],
}

test('every task opens a project under its own name, with the sprites that it speaks of', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-tasks-'))
  const service = await startService({ folder, areas: [homework, lessons] })
  const { areas } = service.control
  onTestFinished(() => void vi.restoreAllMocks())
  // Both kinds of output are silenced, but only the warnings are kept for the check at the end;
  // the spy on log is dropped from the list.
  const [warned] = (['warn', 'log'] as const).map(kind => vi.spyOn(console, kind).mockReturnValue())
  const inClass = areas.lessons.tables.courses.flatMap(({ samples }) => samples ?? [])
  const addresses = [
    ...inClass.map(({ name, project_url }) => [name, project_url!] as const),
    ...areas.homework.tables.tasks.map(({ name, scratch_url }) => [name, scratch_url] as const),
  ].filter(([, address]) => /samples\/.+\/.+\.sb3$/.test(address))
  const opened: Record<string, string[]> = {}
  // The files are fetched from the running service, so a wrong address fails here as surely as a
  // broken project.
  for (const [name, address] of addresses) {
    const { vm, runtime } = emptyMachine()
    await vm.loadProject(await (await fetch(service.origin + address)).arrayBuffer())
    // The name is read from the loaded machine, not from the address, which shows that the file
    // itself carries it.
    expect(JSON.parse(vm.toJSON()).name).toBe(name)
    // The order of targets is the order of layers, from back to front, and the stage is left out
    // because it is no sprite.
    opened[name!] = runtime.targets.filter(({ isStage }) => !isStage).map(target => target.getName())
  }
  // The order of the keys does not matter, but that of the sprites does. A new task with a project
  // of its own needs an entry in the table above.
  expect(opened).toEqual(tasks)
  const warnings = warned!.mock.calls.map(([text]) => String(text))
  // Sounds are not heard here.
  expect(warnings.filter(text => !text.startsWith('No audio engine'))).toEqual([])
  await service.close()
  rmSync(folder, { recursive: true })
})

// The old title and name stand for records of an earlier start. The task given with id 41 and the
// walk-in course stand for what was added since, which must outlive the restart.
test('each start brings the present courses and tasks, beside what was added', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-earlier-'))
  const start = () => startService({ folder, areas: [account, homework, lessons] })
  let service = await start()
  let { areas } = service.control
  areas.lessons.tables.courses[0]!.title = areas.homework.tables.tasks[0]!.name = '从前的'
  const own = areas.homework.give({ id: 41, course: 101, name: '我们班的', scratch_url: '' })
  const { course } = areas.lessons.walkIn(areas.account.first.id, walkInKinds.blocks!)
  // A copy, since the tables are live objects that could still change before the comparison.
  const booked = structuredClone(areas.lessons.tables.lessons)
  // Closing writes the records, so the second start reads them from the folder.
  await service.close()

  service = await start()
  areas = service.control.areas
  expect(areas.lessons.course(101)!.title).toBe('小猫学走路')
  expect(areas.lessons.course(course)).toBeDefined()
  expect(areas.lessons.tables.lessons).toEqual(booked)
  // Seventeen tasks come with the service and one was given above. The empty objects in the next
  // check match whatever task stands there, so it pins down only the first and the last.
  expect(areas.homework.tables.tasks).toHaveLength(18)
  expect(areas.homework.tables.tasks).toMatchObject([{ name: '送小猫回家' }, ...Array(16).fill({}), own])
  await service.close()
  rmSync(folder, { recursive: true })
})
