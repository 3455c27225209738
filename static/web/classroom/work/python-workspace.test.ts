// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getBrowserInfo } from '#common/browser-info'
import { $EventBus, type ClassEvents } from '../../shell/services/event-bus'
import { useScratchStore } from '../../shell/stores/scratch'
import type { CustomMessageData } from '../chat/chat-message'
import { ClassFlow } from '../connection/class-flow'
import { PythonController } from '../room/python-controller'
import { pythonWorkspace } from './python-workspace'

vi.mock('../../shell/router', () => ({ WebRouter: {} }))
vi.mock('#common/browser-info', async original => ({
  ...(await original<typeof import('#common/browser-info')>()),
  getBrowserInfo: vi.fn(() => ({ system: 'win' })),
}))

const names = [
  'load-project',
  'break-point',
  'load-homeWork',
  'work-passed',
  'submit-homework',
  'video-end-python',
  'destroy-local-stream',
] as const satisfies (keyof ClassEvents)[]

let controller: PythonController
/** What the editor hears: the event, its record, and the class's mode at that moment. */
let heard: unknown[][] = []
let stops: (() => void)[] = []

const maze = { id: 3, name: '迷宫', project_url: 'http://h/maze.csp', project_file_name: 'maze.csp' }
const faces = { ...maze, id: 4, name: '人脸识别' }

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  controller = new PythonController()
  controller.workspace = pythonWorkspace
  controller.webim = new ClassFlow(controller, 't-3')
  controller.webim.entered()
  vi.spyOn(controller.webim.customMessageCtrl, 'responseMessage').mockReturnValue()
  const scratch = useScratchStore()
  scratch.SET_SCRATCH_CONTROLLER(controller)
  scratch.study_schedule = {
    course: {
      homeworks: [{ id: 8 }],
      python_sample_pythons: [maze, faces],
      questions: [{ id: 70, location: 'MAIN', type: 'FREESTYLE', content: { sample_id: 3 } }],
    },
  } as never
  heard = []
  stops = names.map(name =>
    $EventBus.on(name, (...args: unknown[]) => {
      const [record] = args
      heard.push([name, ...(record === undefined ? [] : [record])])
    }),
  )
})
afterEach(() => {
  for (const stop of stops) stop()
  controller.release()
})

const state = () => [controller.switchPatterne, controller.homeWorkId, controller.submitHomeworkButton]
const sample = (fields: object) => ({ type: 'SAMPLES', ...fields })
const task = (sample_id: number, location: string) => () => {
  controller.setNowQuestion({ id: 70, type: 'FREESTYLE', location, content: { sample_id } })
  pythonWorkspace.startTask(false)
}

test.each<[string, CustomMessageData | (() => void), unknown[][], unknown[]]>([
  [
    'a sample',
    sample(maze),
    [
      ['load-project', sample(maze)],
      ['break-point', sample(maze)],
    ],
    ['classRoom', '', true],
  ],
  [
    'a sample that needs the camera',
    sample(faces),
    [['destroy-local-stream'], ['load-project', sample(faces)], ['break-point', sample(faces)]],
    ['classRoom', '', true],
  ],
  ['a sample without a file', sample({ id: 3, name: '迷宫' }), [], ['classRoom', '', true]],
  [
    'a homework',
    sample({ id: 8, workType: 'afterHomeWork' }),
    [['load-homeWork', 8]],
    ['afterClass', 8, false],
  ],
  [
    'the homework that was open before the page was loaded anew',
    () => {
      localStorage.setItem('homeworkId', '8')
      // It had come while a question was open.
      localStorage.setItem('mainQuestionId', '70')
      controller.lessonVideo = {
        hide() {},
        freestyleQuestion: () => pythonWorkspace.startTask(false),
      } as never
      controller.getLocalClassVideoData()
      expect(localStorage.getItem('homeworkId')).toBe('8')
    },
    [['load-homeWork', '8']],
    ['afterClass', '8', false],
  ],
  ['the homework of another course', sample({ id: 9, workType: 'afterHomeWork' }), [], ['', '', true]],
  [
    'that the task has passed',
    { type: 'CHECK_WORK', value: 1 },
    [['work-passed', { type: 'CHECK_WORK', value: 1 }]],
    ['', '', true],
  ],
  [
    'that the homework has passed',
    { type: 'CHECK_WORK', workType: 'afterHomeWork' },
    [
      ['work-passed', { type: 'CHECK_WORK', workType: 'afterHomeWork' }],
      ['submit-homework', true],
    ],
    ['', '', true],
  ],
  [
    'the video’s task',
    task(3, 'VIDEO'),
    [
      ['load-project', maze],
      ['break-point', { ...maze, isMainQuesiton: false }],
    ],
    ['classRoom', '', true],
  ],
  [
    'the main task, with the camera',
    task(4, 'MAIN'),
    [['destroy-local-stream'], ['load-project', faces], ['break-point', { ...faces, isMainQuesiton: true }]],
    ['classRoom', '', true],
  ],
  ['a task without a project', task(99, 'VIDEO'), [], ['', '', true]],
  ['the end of the video', () => pythonWorkspace.videoEnded(), [['video-end-python']], ['', '', true]],
  ['the class', () => pythonWorkspace.classEntered!({} as never), [], ['classRoom', '', false]],
])('the Python editor hears of %s', (_name, cause, events, after) => {
  controller.setSubmitHomeworkButton(true)
  if (typeof cause === 'function') cause()
  else controller.webim!.receive(cause)
  expect(heard).toEqual(events)
  expect(state()).toEqual(after)
})

test('only Windows has one camera for two', () => {
  vi.mocked(getBrowserInfo).mockReturnValueOnce({ system: 'mac' } as never)
  task(4, 'VIDEO')()
  expect(heard.map(([name]) => name)).toEqual(['load-project', 'break-point'])
})

test('a page that is loaded anew leaves the open task as the child has made it', async () => {
  const editor = $EventBus.on('load-project', (_sample, opened) => opened?.())
  task(3, 'VIDEO')()
  await Promise.resolve()
  task(3, 'VIDEO')()
  expect(heard.map(([name]) => name)).toEqual(['load-project', 'break-point', 'break-point'])
  controller.webim!.receive(sample(faces))
  task(3, 'VIDEO')()
  expect(heard.filter(([name]) => name === 'load-project')).toHaveLength(3)
  editor()
})

test.each([
  ['classRoom', ''],
  ['afterClass', 'afterClass'],
] as const)('after the class, the mode "%s" becomes "%s"', (mode, after) => {
  controller.setSwitchPatterne({ mode })
  localStorage.setItem('classVideoInfo', '{}')
  void pythonWorkspace.classLeft!()
  expect([controller.switchPatterne, localStorage.getItem('classVideoInfo')]).toEqual([after, '{}'])
})
