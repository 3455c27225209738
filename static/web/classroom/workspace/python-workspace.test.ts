// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getBrowserInfo } from '#common/browser-info'
import { $EventBus, type ClassEvents } from '../../shell/services/event-bus'
import { openClassPage } from '../class-owners'
import type { CustomMessageData } from '../connection/custom-message'
import type { ClassOwners } from '../use-class'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))
vi.mock('#common/browser-info', async original => ({
  ...(await original<typeof import('#common/browser-info')>()),
  getBrowserInfo: vi.fn(() => ({ system: 'win' })),
}))

const names = ['break-point', 'work-passed', 'video-end-python'] as const satisfies (keyof ClassEvents)[]

let page: ClassOwners
/** What the editor is asked for, and hears: the operation or event, and its record. */
let heard: unknown[][] = []
let stops: (() => void)[] = []
/** What the editor is asked to open, it does. */
let opens: boolean

const maze = { id: 3, name: '迷宫', project_url: 'http://h/maze.csp', project_file_name: 'maze.csp' }
const faces = { ...maze, id: 4, name: '人脸识别' }

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  page = openClassPage('pythonClass')
  page.connection.setTeacher({ id: 3, name: '小鹿老师' })
  page.room.commands.lessonIsBack()
  vi.spyOn(page.connection.reports.customMessageCtrl!, 'responseMessage').mockReturnValue()
  page.connection.lesson = {
    course: {
      homeworks: [{ id: 8 }],
      python_sample_pythons: [maze, faces],
      questions: [{ id: 70, location: 'MAIN', type: 'FREESTYLE', content: { sample_id: 3 } }],
    },
  } as never
  heard = []
  const ask = (name: string) => async (record: unknown) => {
    heard.push([name, record])
    return opens
  }
  opens = false
  page.work.pythonProjects = {
    openSample: ask('openSample'),
    openHomework: ask('openHomework'),
    finishHomework: async () => void heard.push(['finishHomework']),
    save: async () => {},
    write: async () => {},
    mayLeave: async () => true,
    isUnsaved: () => false,
    letGo() {},
  }
  page.media.events.on('cameraNeeded', () => heard.push(['cameraNeeded']))
  stops = names.map(name =>
    $EventBus.on(name, (...args: unknown[]) => {
      const [record] = args
      heard.push([name, ...(record === undefined ? [] : [record])])
    }),
  )
})
afterEach(() => {
  for (const stop of stops) stop()
  page.room.release()
})

const state = () => [page.work.pythonMode, page.work.homeWorkId, page.work.hasTask]
const sample = (fields: object) => ({ type: 'SAMPLES', ...fields })
const task = (sample_id: number, location: string) => () => {
  page.questions.ask({ id: 70, type: 'FREESTYLE', location, content: { sample_id } })
  page.work.workspace.startTask(false)
}

test.each<[string, CustomMessageData | (() => void), unknown[][], unknown[]]>([
  [
    'a sample',
    sample(maze),
    [
      ['openSample', sample(maze)],
      ['break-point', sample(maze)],
    ],
    ['classRoom', '', true],
  ],
  [
    'a sample that needs the camera',
    sample(faces),
    [['cameraNeeded'], ['openSample', sample(faces)], ['break-point', sample(faces)]],
    ['classRoom', '', true],
  ],
  ['a sample without a file', sample({ id: 3, name: '迷宫' }), [], ['classRoom', '', true]],
  [
    'a homework',
    sample({ id: 8, workType: 'afterHomeWork' }),
    [['openHomework', 8]],
    ['afterClass', 8, false],
  ],
  [
    'the homework that was open before the page was loaded anew',
    () => {
      localStorage.setItem('homeworkId', '8')
      // It had come while a question was open.
      localStorage.setItem('mainQuestionId', '70')
      page.film.restore()
      expect(localStorage.getItem('homeworkId')).toBe('8')
    },
    [['openHomework', '8']],
    ['afterClass', '8', false],
  ],
  ['the homework of another course', sample({ id: 9, workType: 'afterHomeWork' }), [], ['', '', true]],
  [
    'that the task has passed',
    { type: 'CHECK_WORK', value: 1 },
    [['work-passed', { type: 'CHECK_WORK', value: 1 }]],
    ['', '', false],
  ],
  [
    'that the homework has passed',
    { type: 'CHECK_WORK', workType: 'afterHomeWork' },
    [['work-passed', { type: 'CHECK_WORK', workType: 'afterHomeWork' }], ['finishHomework']],
    ['', '', true],
  ],
  [
    'the video’s task',
    task(3, 'VIDEO'),
    [
      ['openSample', maze],
      ['break-point', { ...maze, isMainQuestion: false }],
    ],
    ['classRoom', '', true],
  ],
  [
    'the main task, with the camera',
    task(4, 'MAIN'),
    [['cameraNeeded'], ['openSample', faces], ['break-point', { ...faces, isMainQuestion: true }]],
    ['classRoom', '', true],
  ],
  ['a task without a project', task(99, 'VIDEO'), [], ['', '', true]],
  ['the end of the video', () => page.work.workspace.videoEnded!(), [['video-end-python']], ['', '', true]],
  ['the class', () => page.work.workspace.classEntered!({} as never), [], ['classRoom', '', false]],
])('the Python editor hears of %s', (_name, cause, events, after) => {
  page.work.hasTask = true
  if (typeof cause === 'function') cause()
  else page.room.commands.receive(cause)
  expect(heard).toEqual(events)
  expect(state()).toEqual(after)
})

test('only Windows has one camera for two', () => {
  vi.mocked(getBrowserInfo).mockReturnValueOnce({ system: 'mac' } as never)
  task(4, 'VIDEO')()
  expect(heard.map(([name]) => name)).toEqual(['openSample', 'break-point'])
})

test('a page that is loaded anew leaves the open task as the child has made it', async () => {
  opens = true
  task(3, 'VIDEO')()
  await Promise.resolve()
  task(3, 'VIDEO')()
  expect(heard.map(([name]) => name)).toEqual(['openSample', 'break-point', 'break-point'])
  page.room.commands.receive(sample(faces))
  task(3, 'VIDEO')()
  expect(heard.filter(([name]) => name === 'openSample')).toHaveLength(3)
})

test.each([
  ['classRoom', ''],
  ['afterClass', 'afterClass'],
] as const)('after the class, the mode "%s" becomes "%s"', (mode, after) => {
  page.work.setPythonMode({ mode })
  localStorage.setItem('classVideoInfo', '{}')
  void page.work.workspace.classLeft!()
  expect([page.work.pythonMode, localStorage.getItem('classVideoInfo')]).toEqual([after, '{}'])
})
