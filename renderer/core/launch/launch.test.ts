// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { $Ajax } from '../api/ajax'
import { $iPad } from '../desktop/tablet-app'
import { cover } from '../feedback/loading-cover'
import { $msgBox } from '../feedback/msg-box'
import { $message, toast } from '../feedback/toast'
import { useRootStore } from '../stores/root'
import { $tracker } from '../tracker'
import { openBlocks } from './blocks'
import { openWorkspace } from './open-workspace'
import { openPython } from './python'
import { openRobot } from './rovik'

// Launches take the way of the desktop client and its windows here; the rest of the platform
// module stays real.
vi.mock(import('../platform'), async original => ({ ...(await original()), isWebBuild: false }))

const request = { params: 'x=1', type: 'attendClass', source: 'home' } as const
/**
 * Shared by all tests of the file, so their recorded calls are cleared before each one.
 */
const send = vi.fn()
const selfTest = vi.fn()
const events = vi.fn()

type Host = 'desktop' | 'tablet'
/**
 * The launchers are called directly, past `openWorkspace`: its lock outlasts a launch and would
 * hold up the next case.
 */
const actions = { openBlocks, openPython, openRobot }
type Action = keyof typeof actions

/**
 * Sets the scene for one launch and hands back the ways to look at its outcome. An Error given as
 * the lesson makes the request for it fail.
 */
function portal(host: Host, currentLesson: object | Error = {}) {
  $iPad.isIpad = host === 'tablet'
  vi.spyOn($Ajax, 'GetCurrentStudySchedules').mockImplementation(async () => {
    if (currentLesson instanceof Error) throw currentLesson
    return { study_schedule: currentLesson } as never
  })
  const root = useRootStore()
  root.token = 'a&b'
  return {
    root,
    open: (action: Action) => actions[action](request),
    // A refusal speaks through either a toast or a message box. Both are emptied before each test,
    // so the words belong to this launch.
    told: () => (toast.visible ? toast.msg : $msgBox.view.value.request?.msg),
    logged: () => $tracker.cacheLogs.map(log => log.event_id),
  }
}

beforeEach(() => {
  setActivePinia(createPinia())
  vi.stubGlobal('TDAPP', { onEvent: events })
  vi.stubGlobal('tavomiDesktop', { send, capabilities: { python: { selfTest } } })
  vi.clearAllMocks()
  // Nothing means a healthy interpreter. It is set anew because clearing the mocks forgets their
  // calls, but not the answer that a test has given them.
  selfTest.mockResolvedValue(undefined)
  // The toast, the message box and the log live in their modules and outlast a test, so they are
  // reset by hand.
  $message.close()
  $msgBox._confirm()
  $msgBox.view.value = { visible: false, request: undefined, countdown: 0 }
  $tracker.cacheLogs.splice(0)
})

/**
 * The "&" of the token is escaped, and the class client's page is found relative to the address of
 * the test page.
 */
const local = 'http://localhost:3000/static/web/index.html?token=a%26b&baseUrl='
test.each<[Action, string, string]>([
  ['openBlocks', 'open_scratch', '#/scratch?x=1'],
  ['openPython', 'open_python', '#/pythonClass?x=1'],
  ['openRobot', 'open_scratch', '#/rovik?x=1'],
])('%s opens its window', async (action, channel, route) => {
  const { open, logged } = portal('desktop')
  await open(action)
  // The arguments are channel, mode, online address, local address and guide. The online one is
  // skipped here.
  const [sent, mode, , address] = send.mock.calls[0]!
  expect([sent, mode]).toEqual([channel, 'local'])
  expect(address).toContain(local)
  expect(address).toContain(route)
  expect(logged()).toEqual(['open_teach_system'])
  // Only `openBlocks` counts its launch, with one event for the type and one for the source.
  expect(events).toHaveBeenCalledTimes(action === 'openBlocks' ? 2 : 0)
})

test('outside the desktop client a picture opens again at once', async () => {
  const { logged } = portal('tablet')
  // Without the desktop client no window is awaited, so the lock falls after 0 ms and not after
  // 5000.
  vi.stubGlobal('tavomiDesktop', undefined)
  for (const _press of ['first', 'second']) {
    await openWorkspace('scratch', request)
    // The lock is lifted by a timer that was set before this one, so it is gone when this one
    // fires.
    await new Promise(done => setTimeout(done))
  }
  // Two entries prove that the second press started a launch of its own and wasn't handed the
  // first one's promise.
  expect(logged()).toEqual(['open_teach_system', 'open_teach_system'])
})

test('who presses two pictures in a hurry gets one window', async () => {
  vi.useFakeTimers()
  portal('desktop')
  // The second call comes while the first is pending and gets the same promise: both answer true,
  // but only Python is launched.
  const both = [openWorkspace('python', request), openWorkspace('scratch', request)]
  expect(await Promise.all(both)).toEqual([true, true])
  const opened = () => send.mock.calls.map(([channel]) => channel)
  expect(opened()).toEqual(['open_python'])
  // That window did not come.
  vi.advanceTimersByTime(5000)
  await openWorkspace('scratch', request)
  expect(opened()).toEqual(['open_python', 'open_scratch'])
  vi.useRealTimers()
})

const waiting = '检测更新中，请稍后再试'
const unable = '系统检测到您的设备无法正常上课，为了有更好的上课体验，请及时更换电脑客户端(塔沃米优)上课'
// The order of the checks shows in the tablet rows with `updating`: blocks look at the update
// first, while Python and robots turn the tablet away before that.
test.each<[string, Host, Action, { updating?: boolean; lesson?: object | Error }, string]>([
  ['during the update check', 'desktop', 'openBlocks', { updating: true }, waiting],
  ['during the update check', 'desktop', 'openPython', { updating: true }, waiting],
  ['during the update check', 'desktop', 'openRobot', { updating: true }, waiting],
  ['in the tablet app', 'tablet', 'openBlocks', { updating: true }, waiting],
  ['in the tablet app', 'tablet', 'openPython', { updating: true }, 'iPad端暂不支持python,请使用电脑客户端'],
  ['in the tablet app', 'tablet', 'openRobot', { updating: true }, 'iPad端暂不支持Rovik,请使用电脑客户端'],
  [
    'with a robot lesson in the tablet app',
    'tablet',
    'openBlocks',
    { lesson: { course: { type: 10, classification: 102 } } },
    unable,
  ],
  [
    'without an answer in the tablet app',
    'tablet',
    'openBlocks',
    { lesson: new Error('silence') },
    '请查看您的电脑时间是否正确或网络是否正常',
  ],
])('a launch %s is refused (%s, %s)', async (_when, host, action, { updating = false, lesson }, words) => {
  const { root, open, told, logged } = portal(host, lesson)
  root.checkUpdateStatus = updating
  await open(action)
  expect(told()).toBe(words)
  // Each refusal here comes before the launch is logged.
  expect(logged()).toEqual([])
  // The cover over the page must go even when the request for the lesson has failed.
  expect(cover.visible).toBe(false)
})

// The empty lesson stands for a student without a current one. Type 10 with classification 101
// passes, where 102 is refused above.
test.each([{}, { course: { type: 13 } }, { course: { type: 10, classification: 101 } }])(
  'the tablet app may attend %o',
  async lesson => {
    const { open, logged } = portal('tablet', lesson)
    await open('openBlocks')
    expect(logged()).toEqual(['open_teach_system'])
  },
)

test('a broken interpreter opens no window and says why', async () => {
  selfTest.mockResolvedValue({ errorInfo: '2', showInfo: 'python环境异常，请联系您的服务老师' })
  const { open, told, logged } = portal('desktop')
  await open('openPython')
  expect(told()).toBe('python环境异常，请联系您的服务老师')
  // The launch is logged before the self-test, so a failed one leaves both entries.
  expect(logged()).toEqual(['open_teach_system', 'python_check'])
  expect(send).not.toHaveBeenCalled()
})
