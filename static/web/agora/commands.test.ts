// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { type AgoraClass, newAgoraClass } from './agora-class'
import { lessonIsBack, receivedCustomMessageFromChannel } from './commands'
import { createShareScreenTrack } from './media/screen-share'
import { receive } from './messages/channel'
import type { RtmChannelClient } from './messages/rtm-channel-client'

// Vitest lifts this call above the imports, so the modules under test already find an empty router
// when they load.
vi.mock('../shell/router', () => ({ WebRouter: {} }))

let agora: AgoraClass
/** What has left, in order: events of the class socket, and replies to the teacher. */
let left: string[]

beforeEach(() => {
  agora = newAgoraClass()
  left = []
  // With the lesson back, commands that move it run at once; otherwise they would only be stored
  // in waitingCommands.
  agora.lesson_is_back = true
  agora.me.id = 'u-1'
  agora.me.name = '小明'
  // RAW commands count only from this id, which is also the default sender in the helper below.
  agora.teacher.id = 't-3'
  agora.course_info.class_id = 20
  // Only the data is recorded, without the id and role that emitSocketActions wraps around it. An
  // entry is the event's name, a space and the data as JSON.
  const emit = (event: string, { data }: { data: object }) => left.push(`${event} ${JSON.stringify(data)}`)
  agora.socket = { connected: true, emit } as unknown as NonNullable<AgoraClass['socket']>
  agora.RTM.client = {
    sendMessage: async ({ description }: { description: string }, to: string) => {
      left.push(`${to}: ${description}`)
      return true
    },
    downloadMedia: async () => new Blob(['note']),
    leaveChannel: async () => {},
  } as unknown as RtmChannelClient
  // Sound but no picture: the rows that switch off the teacher's microphone therefore expect a
  // reply, while the one that only switches off the camera expects none.
  agora.teacher.stream_info = [{ user: { uid: 't-3' }, mediaType: 'audio' }]
})

/**
 * The handler starts before this returns, but inside an async function, so whatever it does after
 * its first await comes later.
 */
function command(description: string, sender = 't-3') {
  const message = { messageType: 'RAW', description, rawMessage: new Uint8Array() } as const
  receivedCustomMessageFromChannel(agora, message, sender, false)
}

/**
 * Expected entries are compared as text, so the order of keys counts: class_id comes first because
 * a report's own fields are spread after it.
 */
const mic = 'teacherMicrophoneStatusInStudent'
const camera = 'studentsCameraStatus'
const atTable = (status: boolean) => `everybodyYallingTogether {"class_id":20,"status":${status}}`
const teacherStrokes = 'synchronizedPPTCanvasHistory {"id":20}'
const helpersStrokes = 'fetchHelpersCanvasHistory {"class_id":20}'

// Each row holds the description, the fields that the class must have afterwards, and what leaves,
// in order. '进入圆桌||u-1,u-2,||u-2' splits into the fields 'u-1,u-2,' and 'u-2', and the comma at
// the end must add no empty member. Reports do not depend on the outcome of run.
test.each<[string, Partial<AgoraClass>, string[]]>([
  ['获取摄像头', { is_audio_only_mode: false }, [`${camera} {"class_id":20,"status":true}`]],
  [
    '纯音模式',
    { is_audio_only_mode: true },
    [`${camera} {"class_id":20,"status":false}`, 't-3: 成功||AUDIOMODE||u-1'],
  ],
  [
    '禁用老师麦克风',
    { teacher_audio: false },
    [`${mic} {"class_id":20,"status":false}`, 't-3: 成功||MUTETEACHER||u-1'],
  ],
  // The teacher sends no picture: nothing changes, and the report leaves all the same.
  ['禁用老师视频', { teacher_video: true }, ['teacherCameraStatusInStudent {"class_id":20,"status":false}']],
  [
    '进入圆桌||u-1,u-2,||u-2',
    { join_round_table_pop: true, round_table_list: ['u-1', 'u-2'], round_main_screen_id: 'u-2' },
    [atTable(true)],
  ],
  ['进入圆桌||u-2,u-3,', { join_round_table_pop: false, round_table_list: ['u-2', 'u-3'] }, []],
  ['退出圆桌||quit', { round_table_list: [] }, [atTable(false)]],
  [
    '加入ppt画板||900||500||2',
    { is_ppt_class: true, could_draw: false, ppt_size: { width: 900, height: 500 }, current_ppt: 2 },
    [teacherStrokes, helpersStrokes, 'watchPPT {"class_id":20,"status":true}'],
  ],
  ['邀请ppt画板', { is_ppt_class: true, could_draw: true }, [teacherStrokes, helpersStrokes]],
  ['切换ppt画板', { is_ppt_class: false }, [teacherStrokes, helpersStrokes]],
  ['课程配套||99', {}, ['studentsReceivedProject {"class_id":20}']],
  ['连麦模式||u-1', { is_audio_connecting: true }, []],
  ['连麦模式||u-2', { is_audio_connecting: false }, []],
  ['下课', { is_over: true }, []],
  // Of two commands in one description the first of the table counts.
  [
    '启用老师视频，禁用老师麦克风',
    { teacher_audio: false, teacher_video: true },
    [`${mic} {"class_id":20,"status":false}`, 't-3: 成功||MUTETEACHER||u-1'],
  ],
  ['语音，下课', { is_over: false }, []],
  ['大家好', {}, []],
])('the command %s', async (description, fields, sent) => {
  command(description)
  // Replies may go out after an await, so the list is polled until it matches, and the fields are
  // compared only then.
  await vi.waitFor(() => expect(left).toEqual(sent))
  expect(agora).toMatchObject(fields)
})

test('the board does not open during the device test', () => {
  agora.is_testing_devices = true
  // The command is found and its handler called, yet is_ppt_class, which the same command turns
  // true in the table above, has to stay false here.
  command('加入ppt画板||1000||562||0')
  expect(agora.is_ppt_class).toBe(false)
})

test('a member named in the bytes of a message falls silent, also one who is not heard yet', () => {
  const volumes: number[] = []
  agora.classmates['u-2'] = {
    service: [],
    audio: { setVolume: (volume: number) => volumes.push(volume) } as never,
    video: null,
    muted: false,
  }
  // The bytes name a member and whether that member is to be heard. u-2 goes silent, is heard and
  // goes silent again, which gives the volumes 0, 100, 0. u-7 has no record yet and gets one that
  // is already muted; u-1 is the student, for whom no record may appear.
  for (const text of ['u-2-false', 'u-2-true', 'u-2-false', 'u-7-false', 'u-1-false']) {
    const rawMessage = new TextEncoder().encode(text)
    const message = { messageType: 'RAW', description: '圆卓下麦', rawMessage } as const
    receivedCustomMessageFromChannel(agora, message, 't-3', false)
  }
  expect(volumes).toEqual([0, 100, 0])
  expect(Object.entries(agora.classmates).map(([id, { muted }]) => [id, muted])).toEqual([
    ['u-2', true],
    ['u-7', true],
  ])
  // u-2 was muted last, so a final volume of 100 shows that this command lifts the silence.
  command('全体上麦')
  expect(volumes.at(-1)).toBe(100)
})

test('what moves the lesson waits until that is back, also over another reload', () => {
  const video = [{ id: 31, type: 'MAIN' as const }]
  // Now the command is not run: its description alone is written to classKeys.waitingCommands.
  agora.lesson_is_back = false
  agora.course_info.video = video
  command('课程视频||31')
  expect(agora.course_video_incoming).toBe(false)
  // A new class object stands for the page loaded again. The command reaches it only through the
  // stored list, which lessonIsBack reads, empties and carries out; the videos are not in that
  // list and have to be set again.
  agora = newAgoraClass()
  agora.course_info.video = video
  lessonIsBack(agora)
  expect(agora.course_video_incoming).toBe(true)
})

test('nobody but the teacher commands', () => {
  command('下课', 'u-2')
  expect(agora.is_over).toBe(false)
})

test('a voice note comes from everybody', async () => {
  // The check of the sender applies to RAW messages alone, so a FILE from a classmate gets
  // through. The expected content '7' is the field behind the separator.
  const note = { mediaId: '5', fileName: 'audio', size: 4, description: '语音||7' }
  receive(agora, { messageType: 'FILE', ...note }, 'u-2', false)
  await vi.waitFor(() => expect(agora.c2c_dialog_list).toMatchObject([{ type: 3, content: '7' }]))
})

test('a screen that cannot be sent leaves camera and microphone as they were', async () => {
  // Holds the names of the tracks that are being sent: publishing adds them, while unpublishing or
  // closing a track takes them out.
  const sent = new Set<string>()
  const track = (name: string) => ({ name, play() {}, stop() {}, close: () => sent.delete(name), on() {} })
  type Tracks = { name: string }[]
  agora.me.video_track = track('camera') as never
  agora.me.audio_track = track('microphone') as never
  const client = {
    createScreenShareTrack: async () => track('screen'),
    async publishStream(tracks: Tracks) {
      // The failure is a returned false, not an exception, and the camera and microphone must be
      // in the set again afterwards.
      if (tracks[0]?.name === 'screen') return false
      for (const { name } of tracks) sent.add(name)
      return true
    },
    async unpublishStream(tracks: Tracks) {
      for (const { name } of tracks) sent.delete(name)
    },
  }
  agora.TRTC.client = client as never
  await client.publishStream([track('camera'), track('microphone')])
  await createShareScreenTrack(agora)
  expect([...sent]).toEqual(['camera', 'microphone'])
  expect(left).toEqual([
    'studentsSharingStatus {"class_id":20,"status":2}',
    `${camera} {"class_id":20,"status":true}`,
    't-3: 错误||FETCHSCREEN||UNKOWN||小明',
  ])
})

test('a screen that comes when the teacher wants the camera again is not sent', async () => {
  // Takes over the resolve function once the screen is asked for, so the test decides when the
  // screen arrives: after the camera command.
  let give = (_screen: object) => {}
  const publishStream = vi.fn(async () => true)
  const createScreenShareTrack = () => new Promise<object>(done => (give = done))
  agora.TRTC.client = { createScreenShareTrack, publishStream } as never
  const shared = createShareScreenTrack(agora)
  command('获取摄像头')
  const close = vi.fn()
  give({ close })
  await shared
  expect(close).toHaveBeenCalled()
  expect(agora.me.share_track).toBeNull()
  // One call whose single argument is an empty list, so the late screen was never handed over for
  // publishing.
  expect(publishStream.mock.calls).toEqual([[[]]])
})
