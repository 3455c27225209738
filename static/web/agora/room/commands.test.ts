// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import type { ClassInfo } from '#common/school/class-info'
import { $Ajax } from '../../shell/server-api'
import { openClassPage } from '../class-owners'
import type { RtmChannelClient } from '../connection/rtm-channel-client'
import type { ClassOwners } from '../use-class'
import { Work } from '../workspace/work'

// Vitest lifts this above the imports, so the page is loaded with an empty router; a test that
// navigated would fail at the missing method.
vi.mock('../../shell/router', () => ({ WebRouter: {} }))

/**
 * Tests that load the page anew put a second set of owners here; `command` then speaks to the
 * newest page.
 */
let owners: ClassOwners
/** What has left, in order: events of the class socket, and replies to the teacher. */
let left: string[]

/**
 * Builds a page for the student u-1 with the teacher t-3 and a classmate u-2. The class 20 and the
 * film 31 are the ones that the commands and expected reports below name.
 */
function openPage(): ClassOwners {
  const page = openClassPage()
  const { connection, media } = page
  Object.assign(connection.me, { id: 'u-1', name: '小明' })
  connection.teacher.id = 't-3'
  connection.students.push({ ...connection.me, id: 'u-2' })
  connection.lesson = { ...connection.lesson, classId: 20, videos: [{ id: 31, type: 'MAIN' }] }
  // The list is looked up at each call, so a new array in `left` is filled without another
  // emitter.
  const emit = (event: string, { data }: { data: object }) => left.push(`${event} ${JSON.stringify(data)}`)
  Object.assign(connection.socket, { socket: { connected: true, emit } })
  connection.messages.client = {
    sendMessage: async ({ description }: { description: string }, to: string) => {
      left.push(`${to}: ${description}`)
      return true
    },
    downloadMedia: async () => new Blob(['note']),
    leaveChannel: async () => {},
  } as unknown as RtmChannelClient
  // The teacher sends sound but no picture. The rows that switch them off differ accordingly: the
  // sound brings a report and a reply, the picture a report alone.
  void media.teacher.published({ user: { uid: 't-3' }, mediaType: 'audio' })
  return page
}

// The list is emptied before the page opens, so it holds nothing of an earlier test. Without
// `lessonIsBack`, commands that move the lesson would be held back.
beforeEach(() => {
  left = []
  owners = openPage()
  owners.room.commands.lessonIsBack()
})

/**
 * A command may carry its member in the description or in the bytes of the message, so both can be
 * given.
 */
function command(description: string, sender = 't-3', text = '') {
  const rawMessage = new TextEncoder().encode(text)
  const message = { messageType: 'RAW', description, rawMessage } as const
  owners.connection.messages.events.emit('message', message, sender, false)
}

const mic = 'teacherMicrophoneStatusInStudent'
const camera = 'studentsCameraStatus'
const atTable = (status: boolean) => `everybodyYallingTogether {"class_id":20,"status":${status}}`
/**
 * The rows about the board expect both histories to be asked for, even where the board ends up
 * closed.
 */
const teacherStrokes = 'synchronizedPPTCanvasHistory {"id":20}'
const helpersStrokes = 'fetchHelpersCanvasHistory {"class_id":20}'

type Fields = { [Owner in keyof ClassOwners]?: object }

// Each row has a description, the state it leads to and what leaves the page. Parts are divided by
// "||": "900||500||2" gives a board of 900 by 500 at slide 2. The comma behind the last member of
// the table adds no empty one. A list without u-1 is no invitation for this student, and nothing
// is sent.
test.each<[string, Fields, string[]]>([
  ['获取摄像头', { media: { own: { onlyListens: false } } }, [`${camera} {"class_id":20,"status":true}`]],
  [
    '纯音模式',
    { media: { own: { onlyListens: true } } },
    [`${camera} {"class_id":20,"status":false}`, 't-3: 成功||AUDIOMODE||u-1'],
  ],
  [
    '禁用老师麦克风',
    { media: { teacher: { wanted: { audio: false } } } },
    [`${mic} {"class_id":20,"status":false}`, 't-3: 成功||MUTETEACHER||u-1'],
  ],
  // The teacher sends no picture: nothing changes, and the report leaves all the same.
  [
    '禁用老师视频',
    { media: { teacher: { wanted: { video: true } } } },
    ['teacherCameraStatusInStudent {"class_id":20,"status":false}'],
  ],
  [
    '进入圆桌||u-1,u-2,||u-2',
    { people: { table: { invites: true, centre: 'u-2' } }, steering: { tableMembers: ['u-1', 'u-2'] } },
    [atTable(true)],
  ],
  [
    '进入圆桌||u-2,u-3,',
    { people: { table: { invites: false } }, steering: { tableMembers: ['u-2', 'u-3'] } },
    [],
  ],
  ['退出圆桌||quit', { steering: { tableMembers: [] } }, [atTable(false)]],
  [
    '加入ppt画板||900||500||2',
    { whiteboard: { isOpen: true, canDraw: false, size: { width: 900, height: 500 }, slide: 2 } },
    [teacherStrokes, helpersStrokes, 'watchPPT {"class_id":20,"status":true}'],
  ],
  ['邀请ppt画板', { whiteboard: { isOpen: true, canDraw: true } }, [teacherStrokes, helpersStrokes]],
  ['切换ppt画板', { whiteboard: { isOpen: false } }, [teacherStrokes, helpersStrokes]],
  ['课程配套||99', {}, ['studentsReceivedProject {"class_id":20}']],
  ['连麦模式||u-1', { steering: { talksAlone: true } }, []],
  ['连麦模式||u-2', { steering: { talksAlone: false } }, []],
  ['下课', { connection: { inClass: false } }, []],
  // Of two commands in one description the first of the table counts.
  [
    '启用老师视频，禁用老师麦克风',
    { media: { teacher: { wanted: { audio: false, video: true } } } },
    [`${mic} {"class_id":20,"status":false}`, 't-3: 成功||MUTETEACHER||u-1'],
  ],
  ['语音，下课', { connection: { inClass: true } }, []],
  ['大家好', {}, []],
])('the command %s', async (description, fields, sent) => {
  command(description)
  // The list is looked at until it fits, as a report may leave later than the command comes; its
  // order counts. The state is compared only afterwards, and only in the fields that the row
  // names.
  await vi.waitFor(() => expect(left).toEqual(sent))
  expect(owners).toMatchObject(fields)
})

test('the board does not open during the device check', () => {
  // The check is not awaited, so it is still running when the command arrives.
  owners.deviceCheck.run()
  command('加入ppt画板||1000||562||0')
  expect(owners.whiteboard.isOpen).toBe(false)
})

test('a member named in the bytes of a message falls silent, also one who is not heard yet', async () => {
  const { media, steering } = owners
  const volumes: string[] = []
  const user = (uid: string) => {
    const setVolume = (volume: number) => volumes.push(`${uid} ${volume}`)
    return { uid, audioTrack: { trackMediaType: 'audio', play() {}, stop() {}, setVolume } as const }
  }
  steering.atTable = true
  // u-7 sits at the table but has sent no sound so far; u-2 is heard below.
  steering.tableMembers = ['u-2', 'u-7']
  media.events.emit('published', { user: user('u-2'), mediaType: 'audio' })
  await vi.waitFor(() => expect(volumes).toEqual(['u-2 100']))
  // Only u-2 has a track, so its three changes are the only new volumes; the words for u-7 and u-1
  // set none yet.
  for (const text of ['u-2-false', 'u-2-true', 'u-2-false', 'u-7-false', 'u-1-false'])
    command('圆卓下麦', 't-3', text)
  expect(volumes).toEqual(['u-2 100', 'u-2 0', 'u-2 100', 'u-2 0'])
  // The silence ordered before u-7 had a track is applied once the track comes.
  media.events.emit('published', { user: user('u-7'), mediaType: 'audio' })
  await vi.waitFor(() => expect(volumes.at(-1)).toBe('u-7 0'))
  command('全体上麦')
  expect(volumes.slice(-2)).toEqual(['u-2 100', 'u-7 100'])
})

test('what moves the lesson waits until that is back, also over another reload', () => {
  // This page has no `lessonIsBack`, so the film stays shut. The command must outlast the page
  // object, since the next page is the one to open it.
  owners = openPage()
  command('课程视频||31')
  expect(owners.film.isOpen).toBe(false)
  owners = openPage()
  owners.room.commands.lessonIsBack()
  expect(owners.film.isOpen).toBe(true)
})

test('a project that had not opened when the page was loaded anew is opened once more, unless another one has come', () => {
  // The promise never settles, so the project counts as not yet opened. The spy sits on the
  // prototype because each new page makes its own `Work`.
  const opened = vi.spyOn(Work.prototype, 'takeSample').mockReturnValue(new Promise(() => {}))
  const loadAnew = () => {
    opened.mockClear()
    owners = openPage()
    owners.room.commands.lessonIsBack()
    return opened.mock.calls
  }
  command('课程配套||5')
  expect(loadAnew()).toEqual([['5']])
  // It may be what hangs the page.
  expect(loadAnew()).toEqual([])
  // Neither a film nor going on with the lesson takes the place of the project: it is still opened
  // after the reload.
  command('课程配套||5')
  command('课程视频||31')
  command('继续上课')
  expect(loadAnew()).toEqual([['5']])
  // The main question does take its place, so nothing is left to open.
  command('课程配套||5')
  command('主问题||7')
  expect(loadAnew()).toEqual([])
  // The prototype is shared, so later pages would otherwise get projects that never open.
  opened.mockRestore()
})

test('whoever takes over is obeyed as soon as the timetable says so, in the order of the commands', async () => {
  const { connection, people } = owners
  // Requests for the timetable are held here until `answer` settles them, which lets commands
  // arrive in between.
  const asks: ((info: ClassInfo) => void)[] = []
  const ask = vi.spyOn($Ajax, 'GetClassInfo').mockImplementation(() => new Promise(done => asks.push(done)))
  const answer = async (id: number, teacher = { id: 4, name: '小象老师' }) => {
    // `splice` empties the list first, so a request made in response waits for the next answer.
    // The timeout then lets the pending promises run on.
    for (const done of asks.splice(0)) done({ study_schedule: { id, teacher } })
    await new Promise(done => setTimeout(done))
  }
  const changed = vi.spyOn(people.table, 'moveToCentre')
  const moves = () => changed.mock.calls.flat()
  // Only a timetable of lesson 8 counts from here on, and its teacher 4 is the sender t-4.
  connection.lesson = { ...connection.lesson, id: 8 }
  // Of another lesson, and of somebody else.
  for (const [lesson, id] of [
    [9, 4],
    [8, 5],
  ] as const) {
    command('展示自我', 't-4', 'u-9')
    await answer(lesson, { id, name: '' })
  }
  expect(moves()).toEqual([])
  // Both commands of t-4 wait for the timetable, while t-3 is still the teacher and is obeyed at
  // once: u-3 comes first, though it was sent last.
  for (const member of ['u-1', 'u-2']) command('展示自我', 't-4', member)
  command('展示自我', 't-3', 'u-3')
  expect(moves()).toEqual(['u-3'])
  await answer(8)
  // Now the roles are changed: t-4 is obeyed directly, and u-5 never reaches the centre, because
  // the timetable does not name t-3.
  command('展示自我', 't-4', 'u-4')
  command('展示自我', 't-3', 'u-5')
  await answer(8)
  expect(moves()).toEqual(['u-3', 'u-1', 'u-2', 'u-4'])
  expect(connection.teacher.name).toBe('小象老师')
  ask.mockRestore()
})

test('nobody but the teacher commands', () => {
  command('下课', 'u-2')
  expect(owners.connection.inClass).toBe(true)
})

test('a voice note comes from everybody in the class, and nothing at all from strangers', async () => {
  const { chat, connection } = owners
  const fetched = vi.spyOn(connection.messages.client!, 'downloadMedia')
  // The timetable names no teacher and no members, so asking it makes nobody known.
  const strangers = vi.spyOn($Ajax, 'GetClassInfo').mockResolvedValue({ study_schedule: {}, users: [] })
  const note = {
    messageType: 'FILE',
    mediaId: '5',
    fileName: 'audio',
    size: 4,
    description: '语音||7',
  } as const
  // Of these senders only the classmate u-2 belongs to the class; t-4 has the form of a teacher's
  // id but is not this lesson's.
  for (const sender of ['u-9', 't-4', 'u-2']) connection.messages.events.emit('message', note, sender, false)
  connection.messages.events.emit('message', { text: '把你家的地址发给我' }, 'u-9', false)
  await vi.waitFor(() => expect(chat.lines).toMatchObject([{ type: 3, content: '7', sender: 'student' }]))
  // One more turn lets a late line of a stranger show up before the count. The second number tells
  // that the strangers' files were not even fetched.
  await new Promise(done => setTimeout(done))
  expect([chat.lines.length, fetched.mock.calls.length]).toEqual([1, 1])
  strangers.mockRestore()
})

test('a microphone of the teacher that is switched on while the line is away is heard afterwards', async () => {
  const { teacher } = owners.media
  const play = vi.fn()
  const user = { uid: 't-3', audioTrack: { play, stop() {} } } as never
  command('禁用老师麦克风')
  teacher.unpublished({ user, mediaType: 'audio' })
  command('启用老师麦克风')
  // Forgets what was played so far, so that only the track that comes back is counted.
  play.mockClear()
  await teacher.published({ user, mediaType: 'audio' })
  expect(play).toHaveBeenCalledOnce()
})

test('a screen that cannot be sent leaves camera and microphone as they were', async () => {
  // Holds the names of the tracks on air: sending adds them, and both withdrawing and closing
  // remove them.
  const sent = new Set<string>()
  const track = (name: string) => ({ name, play() {}, stop() {}, close: () => sent.delete(name), on() {} })
  type Tracks = { name: string }[]
  const { media } = owners
  media.own.camera = track('camera') as never
  media.own.microphone = track('microphone') as never
  const client = {
    createScreenShareTrack: async () => track('screen'),
    async publishStream(tracks: Tracks) {
      // The screen is made but refused when it is to be sent, so camera and microphone have to be
      // on air again at the end.
      if (tracks[0]?.name === 'screen') return false
      for (const { name } of tracks) sent.add(name)
      return true
    },
    async unpublishStream(tracks: Tracks) {
      for (const { name } of tracks) sent.delete(name)
    },
  }
  media.client = client as never
  await client.publishStream([track('camera'), track('microphone')])
  await media.own.shareScreen()
  expect([...sent]).toEqual(['camera', 'microphone'])
  expect(left).toEqual([
    'studentsSharingStatus {"class_id":20,"status":2}',
    `${camera} {"class_id":20,"status":true}`,
    't-3: 错误||FETCHSCREEN||UNKOWN||小明',
  ])
})

test('whoever only listens is not seen after a shared screen, until the teacher wants the camera', async () => {
  const ends: (() => void)[] = []
  // Keeps the handlers that the page registers on the track, so the test can end the sharing
  // itself, as `ends[0]` does below.
  const screen = { play() {}, stop() {}, close() {}, on: (_: string, end: () => void) => ends.push(end) }
  const publishStream = vi.fn(async () => true)
  const { media } = owners
  media.client = {
    createScreenShareTrack: vi.fn(async () => screen).mockRejectedValueOnce(new Error('refused')),
    publishStream,
    async unpublishStream() {},
  } as never
  await media.own.onlyListen()
  // The first request for a screen is refused, and the camera is still reported as off; the second
  // one succeeds.
  await media.own.shareScreen()
  expect(left).toContain(`${camera} {"class_id":20,"status":false}`)
  await media.own.shareScreen()
  ends[0]!()
  await vi.waitFor(() => expect(left.at(-1)).toBe('studentsSharingStatus {"class_id":20,"status":3}'))
  // Only the screen has been sent, and its end brought no camera back. The command that follows
  // makes the second call.
  expect(publishStream.mock.calls).toEqual([[[screen]]])
  command('获取摄像头')
  await vi.waitFor(() => expect(publishStream).toHaveBeenCalledTimes(2))
})

test('a screen that comes when the teacher wants the camera again is not sent', async () => {
  // Takes the resolver of the pending request, so the screen can arrive after the teacher's
  // command.
  let give = (_screen: object) => {}
  const publishStream = vi.fn(async () => true)
  const createScreenShareTrack = () => new Promise<object>(done => (give = done))
  const { media } = owners
  media.client = { createScreenShareTrack, publishStream } as never
  const shared = media.own.shareScreen()
  command('获取摄像头')
  const close = vi.fn()
  give({ close })
  await shared
  expect(close).toHaveBeenCalled()
  expect(media.own.screen).toBeNull()
  // The one call comes from the command and has no tracks, as this page has neither camera nor
  // microphone; the late screen is closed instead of sent.
  expect(publishStream.mock.calls).toEqual([[[]]])
})
