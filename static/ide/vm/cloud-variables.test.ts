/*
 * Checks what cloud variables send to their server and what they make of its answers, with a fake
 * socket in place of the browser's. Most tests build a project with connected(), open the socket
 * by calling onopen themselves, run scripts or call the manager, and compare the frames that were
 * recorded. Until onopen is called the frames wait in the manager's dataCache. The sockets are
 * collected in one static list, which is emptied before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { addScript, preparePage } from './test-kit/run'
import { type Argument, type Block, field } from './test-kit/script'
import { smallProject } from './test-kit/stage-and-sprite'

preparePage()

/** A server that is opened, and answers, by hand. */
class FakeSocket {
  /**
   * In order of creation, so made[1] is the socket of the first reconnection.
   */
  static made: FakeSocket[] = []
  frames: Record<string, unknown>[] = []
  /**
   * The client puts its own handlers in place of these, and a test then calls them to play the
   * server's part.
   */
  onopen = () => {}
  onclose = () => {}
  onmessage = (_: { data: string }) => {}

  constructor(readonly address: string) {
    FakeSocket.made.push(this)
  }

  send(frame: string) {
    this.frames.push(JSON.parse(frame))
  }

  /** The frames since the last look, as "operation value …". */
  sent() {
    // splice empties the record, so a second call gives only newer frames. Absent values are left
    // out: an insertion reads "list_insert_index 4 d", a login just "login".
    return this.frames.splice(0).map(frame => {
      const { opt_type, opt_value_first, opt_value_second } = frame
      return [opt_type, opt_value_first, opt_value_second].filter(part => part !== undefined).join(' ')
    })
  }

  answer(reply: object) {
    this.onmessage({ data: JSON.stringify(reply) })
  }
}

beforeEach(() => {
  FakeSocket.made = []
  // The client looks up WebSocket, projectInfo and userInfo on globalThis at each use, so stubs
  // work even after its module has loaded.
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.stubGlobal('projectInfo', { projectId: '5' })
  vi.stubGlobal('userInfo', { user_id: 7 })
})
afterEach(() => void vi.unstubAllGlobals())

/** A running project with a variable and a list, connected. */
function connected(...scripts: Block[][]) {
  const project = smallProject()
  const { vm, runtime, cat } = project
  runtime.setWebsocketHost('ws://cloud/websocket')
  const toasts: string[] = []
  runtime.on('SHOW_TOAST', text => toasts.push(text))
  const cloud = runtime.getCloudVarManager()
  // The first declaration finds no connection and opens the socket; the second finds that socket
  // there and only joins the queue. Without a project id neither opens one, and socket is
  // undefined.
  cloud.createCloudVariable('best', '最高分', 'cloud_variable', false)
  cloud.createCloudVariable('names', '名单', 'cloud_list', true)
  const [socket] = FakeSocket.made
  for (const blocks of scripts) addScript(cat, blocks)
  return { ...project, cloud, socket: socket!, toasts, vm }
}

const best = { CLOUD_VARIABLE: { id: 'best', text: '最高分', variableType: 'cloud_variable' } }
const names = { CLOUD_LIST: { id: 'names', text: '名单', variableType: 'cloud_list' } }
const flag: Block = ['event_whenflagclicked']

test('declarations wait for the connection, and go out after its first frame', () => {
  const { socket, cloud } = connected()
  expect(FakeSocket.made).toHaveLength(1)
  expect(socket.frames).toEqual([])
  // The client sends "connect" itself before it hands over to the manager, which then passes on
  // its waiting frames in order.
  socket.onopen()
  const identity = { project_id: '5', user_id: '7' }
  const create = { opt_type: 'var_create', variable_version: 0, ...identity }
  expect(socket.frames.splice(0)).toEqual([
    { opt_type: 'connect', ...identity },
    { ...create, variable_type: 'pub_variable', variable_id: 'best' },
    { ...create, variable_type: 'pri_list', variable_id: 'names' },
  ])
  // The answer to a declaration brings the stored value, and also makes the client ask for a
  // disconnect.
  socket.answer({ type: 'var_create', variable_id: 'best', value: 12 })
  expect([cloud.variables.best!.value, socket.sent()]).toEqual([12, ['disconnect']])
})

test('declarations wait until work and student are known', () => {
  vi.stubGlobal('projectInfo', { projectId: '' })
  const { cloud } = connected()
  expect(FakeSocket.made).toEqual([])
  vi.stubGlobal('projectInfo', { projectId: '9' })
  // The manager isn't told that the id has arrived; declareVariables has to be called again to
  // send what it held back.
  cloud.declareVariables()
  FakeSocket.made[0]!.onopen()
  expect(FakeSocket.made[0]!.sent()).toEqual(['connect', 'var_create', 'var_create'])
})

const INDEX = (value: Argument) => ({ ...names, INDEX: value })

// The list holds three items when the script runs. So "last" becomes 3, an insertion may go to 4,
// right behind the end, and deleting at 4 or inserting at 5 sends nothing.
test.for<[string, Block, string[]]>([
  ['set', ['data_setvariableto_cloud', { ...best, VALUE: 7 }], ['var_set 7']],
  ['change', ['data_changevariableby_cloud', { ...best, VALUE: 5 }], ['var_add 5']],
  ['append', ['data_addtolist_cloud', { ...names, ITEM: 'x' }], ['list_append x']],
  ['delete all', ['data_deletealloflist_cloud', names], ['list_delete_all']],
  ['delete "all"', ['data_deleteoflist_cloud', INDEX('all')], ['list_delete_all']],
  ['delete "last"', ['data_deleteoflist_cloud', INDEX('last')], ['list_delete_index 3']],
  ['delete nothing', ['data_deleteoflist_cloud', INDEX(4)], []],
  ['insert at the end', ['data_insertatlist_cloud', { ...INDEX(4), ITEM: 'd' }], ['list_insert_index 4 d']],
  ['insert behind it', ['data_insertatlist_cloud', { ...INDEX(5), ITEM: 'd' }], []],
  ['replace', ['data_replaceitemoflist_cloud', { ...INDEX('2'), ITEM: 0 }], ['list_replace_index 2 0']],
  ['ranking', ['data_show_ranking_list', { ...best, TYPE: field('true') }], ['ranking_list true']],
])('%s: leaves as a frame, and changes nothing here', ([, block, frames]) => {
  const { vm, socket, cloud, toasts, runtime } = connected([flag, block])
  socket.onopen()
  // A var_update fills the list without the disconnect that a var_create answer would cause.
  socket.answer({ type: 'var_update', variable_id: 'names', value: ['a', 'b', 'c'] })
  // Drops the connect and declaration frames, so that the next look starts with the run.
  socket.sent()
  vm.greenFlag()
  vi.advanceTimersByTime(100)
  expect(socket.sent()).toEqual(['login', ...frames])
  // The fake server hasn't answered the change, so the old values must still be there.
  expect([cloud.variables.best!.value, cloud.variables.names!.value]).toEqual([0, ['a', 'b', 'c']])
  vm.stopAll()
  expect(socket.sent()).toEqual(['logout', 'disconnect'])
  // A click on the same script sends nothing.
  runtime.toggleScript(vm.editingTarget!.blocks.getScripts()[0]!, { stackClick: true })
  vi.advanceTimersByTime(100)
  // The fake socket still counts as open after "disconnect"; it is the ended run that holds the
  // frames back. Each refused frame gives one toast, so rows without frames expect none.
  expect(socket.sent()).toEqual([])
  expect(toasts).toEqual(frames.map(() => '调试模式下无法修改云变量或者云列表'))
})

// Single letters are joined without spaces, longer words and numbers with them. Items are compared
// regardless of case, and as numbers where they can be: "B" finds "b", and "02" equals "2".
test.for<[string, Block, unknown[], unknown]>([
  ['letters', ['data_listcontents_cloud', names], ['a', 'b', 'c'], 'abc'],
  ['words', ['data_listcontents_cloud', names], ['ab', 'c'], 'ab c'],
  ['numbers', ['data_listcontents_cloud', names], [1, 2], '1 2'],
  ['place of a letter', ['data_itemnumoflist_cloud', { ...names, ITEM: 'B' }], ['a', 'b'], '2'],
  ['no place', ['data_itemnumoflist_cloud', { ...names, ITEM: 'x' }], ['a', 'b'], '0'],
  ['equal numbers', ['data_listcontainsitem_cloud', { ...names, ITEM: '02' }], ['2'], 'true'],
  ['the last item', ['data_itemoflist_cloud', INDEX('last')], ['a', 'b'], 'b'],
  ['no item', ['data_itemoflist_cloud', INDEX('all')], ['a', 'b'], ''],
  ['length', ['data_lengthoflist_cloud', names], ['a', 'b'], '2'],
])('a list is read: %s', ([, MESSAGE, value, said]) => {
  const { vm, socket, renderer } = connected([flag, ['looks_say', { MESSAGE }]])
  // The socket is never opened here: reading uses the local copy and needs no connection.
  socket.answer({ type: 'var_update', variable_id: 'names', value })
  vm.greenFlag()
  vi.advanceTimersByTime(100)
  expect([...renderer.texts.values()].join()).toBe(said)
  vm.stopAll()
})

// Undefined, null and an empty text don't count as values, whereas 0 and false do. The id
// "constructor" must not find an inherited property.
test.for<[string, object, unknown]>([
  ['a value', { type: 'var_update', variable_id: 'best', value: 3 }, 3],
  ['back to 0', { type: 'var_update', variable_id: 'best', value: 0 }, 0],
  ['false', { type: 'var_update', variable_id: 'best', value: false }, false],
  ['an empty value', { type: 'var_update', variable_id: 'best', value: '' }, 1],
  ['no value', { type: 'var_update', variable_id: 'best' }, 1],
  ['null', { type: 'var_update', variable_id: 'best', value: null }, 1],
  ['another variable', { type: 'var_update', variable_id: 'constructor', value: 3 }, 1],
  ['no type', { variable_id: 'best', value: 3 }, 1],
])('an answer with %s', ([, reply, value]) => {
  const { socket, cloud } = connected()
  // Differs from the initial 0, so that the row "back to 0" shows a real change.
  cloud.variables.best!.value = 1
  socket.answer(reply)
  expect(cloud.variables.best!.value).toBe(value)
})

test('ranking and count follow the server as long as they are wanted', () => {
  const { vm, runtime, socket, cloud } = connected()
  const shown = vi.fn()
  runtime.on('UPDATE_RANKING_LIST', shown)
  const ranking = { type: 'ranking_list', extend_data: [{ rank: 1, user_id: 7 }] }
  socket.onopen()
  vm.greenFlag()
  // The start of a run counts the student as 1 until the server sends a number.
  expect(cloud.getOnlineCount()).toBe(1)
  socket.answer({ type: 'online_count', extend_data: '12' })
  cloud.getRankingList('best', 'false')
  socket.answer(ranking)
  expect([cloud.getOnlineCount(), cloud.isRankingShowing(), shown.mock.calls.length]).toEqual([12, true, 1])
  vm.stopAll()
  // The same ranking arrives after the stop and must not be emitted: the count of calls stays at
  // 1.
  socket.answer(ranking)
  expect([cloud.getOnlineCount(), cloud.isRankingShowing(), shown.mock.calls.length]).toEqual([0, false, 1])
  // Text that isn't JSON must be dropped without an exception, which would fail the test here.
  socket.onmessage({ data: 'nonsense' })
})

test('without a connection the newest changes wait, and go only while their run lasts', () => {
  const { vm, socket, cloud, toasts } = connected()
  vm.greenFlag()
  for (let turn = 0; turn < 1500; turn++) cloud.synSetCloudVariable('best', turn)
  // The limit of 1000 covers changes only, and the two declarations come on top. The login counts
  // as a change and goes first, followed by the values 0 to 499.
  expect(cloud.dataCache).toHaveLength(1002)
  socket.onclose()
  // Closing made the client forget its socket, so this change opens a second one. It also pushes
  // out value 500, which leaves 501 as the oldest.
  cloud.synSetCloudVariable('best', 'last')
  expect(FakeSocket.made).toHaveLength(2)
  FakeSocket.made[1]!.onopen()
  const frames = FakeSocket.made[1]!.sent()
  expect([frames.slice(0, 4), frames.at(-1)]).toEqual([
    ['connect', 'var_create', 'var_create', 'var_set 501'],
    'var_set last',
  ])
  FakeSocket.made[1]!.onclose()
  cloud.synSetCloudVariable('best', 1)
  // The change is still waiting when its run ends. On opening it is checked again and ends as a
  // toast instead of a frame.
  vm.stopAll()
  FakeSocket.made[2]!.onopen()
  expect([FakeSocket.made[2]!.sent(), toasts]).toEqual([['connect'], ['调试模式下无法修改云变量或者云列表']])
})

test('a loop that changes a cloud variable pauses at each step', () => {
  const change: Block = ['data_changevariableby_cloud', { ...best, VALUE: 1 }]
  const { vm, socket } = connected([flag, ['control_forever', { SUBSTACK: [change] }]])
  socket.onopen()
  socket.sent()
  vm.greenFlag()
  vi.advanceTimersByTime(1000)
  // Each change requests a redraw, which ends the loop's turn for that step. Without it a single
  // step could send far more than this bound.
  expect(socket.frames.length).toBeLessThan(45)
  vm.stopAll()
})

test('renamed and deleted variables change in scripts and monitors', () => {
  const { runtime, cat, socket } = connected([['data_showvariable_cloud', best]])
  socket.onopen()
  runtime.toggleScript(cat.blocks.getScripts()[0]!, { stackClick: true })
  // One step is enough to run the clicked block, which shows the monitor that the rename must
  // reach.
  runtime._step()
  const event = { varId: 'best', varType: 'cloud_variable', oldName: '最高分', newName: '纪录' }
  cat.blocks.blocklyListen({ type: 'var_rename', ...event }, runtime)
  expect(runtime.getMonitorState().get('best')!.params).toEqual({ CLOUD_VARIABLE: '纪录' })
  expect(Object.values(cat.blocks._blocks)[0]!.fields.CLOUD_VARIABLE!.value).toBe('纪录')
  socket.sent()
  cat.blocks.blocklyListen({ type: 'var_delete', ...event }, runtime)
  expect([runtime.getMonitorState().size, Object.keys(cat.blocks._blocks)]).toEqual([0, []])
  // The deletion goes out although no program runs, as it is among the operations that are always
  // sent. Its type is the workspace's "cloud_variable", not the "pub_variable" of the declaration.
  expect(socket.frames).toMatchObject([{ opt_type: 'var_delete', variable_type: 'cloud_variable' }])
})
