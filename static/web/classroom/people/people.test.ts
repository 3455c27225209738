// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { askedAgainHeader } from '#common/relay'
import { http } from '../../shell/http'
import type { ClassroomRtc } from '../../shell/media/classroom-rtc'
import { $Ajax } from '../../shell/server-api'
import { useRootStore } from '../../shell/stores/root'
import { RewardKind } from '../../shell/vocabulary/classroom'
import { openClassPage } from '../class-owners'
import type { MemberStream } from '../media/media-events'
import type { ClassOwners } from '../use-class'

// Vitest hoists this call above the imports, so whatever pulls in the router gets an empty object.
vi.mock('../../shell/router', () => ({ WebRouter: {} }))

let page: ClassOwners
let calls: string[] = []

/**
 * A stream as far as People uses it. It reports sound but no picture and hands out no tracks, so
 * updateStream() sets both states without building a MediaStream, which jsdom lacks. Requests to
 * receive or drop it land in `calls`.
 */
function streamOf(person: string): MemberStream {
  return {
    getUserId: () => person,
    isRemote: () => true,
    hasAudio: () => true,
    hasVideo: () => false,
    getAudioTrack: () => undefined,
    getVideoTrack: () => undefined,
    $subscribe: kinds => void calls.push(`${person} ${kinds ? JSON.stringify(kinds) : 'as usual'}`),
    $unsubscribe: () => void calls.push(`${person} not`),
  }
}

const heard = () => page.people.members.filter(member => member.webRtcAudioStatus).map(({ id }) => id)

// The order counts: the root store needs the active Pinia, and init() builds the members from what
// the connection knows by then, so lesson and teacher come first.
beforeEach(() => {
  calls = []
  setActivePinia(createPinia())
  useRootStore().setUser({ id: 1 })
  page = openClassPage('scratch')
  const teacher = { id: 301, name: '小鹿老师' }
  page.connection.take({ study_schedule: { id: 5, teacher }, users: [{ id: 2 }, { id: 3 }] })
  page.connection.setTeacher(teacher)
  page.people.init()
})
afterEach(() => page.room.release())

test('members are found by both their ids, and follow their streams', () => {
  const { people } = page
  expect(people.members.map(({ id }) => id)).toEqual(['u-2', 'u-3', 'u-1', 't-301'])
  expect(people.students.map(({ _id }) => _id)).toEqual([2, 3, 1])
  expect([people.getMember(3)?.id, people.getMember('t-301'), people.getMember(9)]).toEqual([
    'u-3',
    people.teacher,
    undefined,
  ])

  // u-9 is no member, so no state is kept, yet its stream is still dropped. u-2 counts as heard
  // without being subscribed, since the state follows hasAudio().
  for (const person of ['t-301', 'u-2', 'u-9']) page.media.events.emit('streamAdded', streamOf(person))
  expect([calls, heard()]).toEqual([
    ['t-301 as usual', 'u-2 not', 'u-9 not'],
    ['u-2', 't-301'],
  ])
  calls = []
  // Only u-2 is asked for: u-3 has no stream yet, and the loop passes over the teacher.
  page.steering.roomStatus.isGroupChat = 1
  people.subscribeOtherStudentAudio()
  page.steering.roomStatus.isGroupChat = 0
  people.stopAllRTC()
  expect(calls).toEqual(['u-2 {"audio":true,"video":false}', 'u-2 not'])
  page.media.events.emit('streamRemoved', streamOf('u-2'))
  expect(heard()).toEqual(['t-301'])
})

test('round table and group voice chat end without taking the classmates from each other', () => {
  const { people } = page
  const { roomStatus } = people
  for (const person of ['u-2', 'u-3']) page.media.events.emit('streamAdded', streamOf(person))
  const seat = people.getMember(2)!
  const after = (change: () => void) => {
    calls = []
    change()
    return calls
  }
  // Student 1 shares the table with 2, so u-2 comes with its picture and u-3 by voice only.
  Object.assign(roomStatus, { isGroupChat: 1, rList: [1, 2] })
  const voice = '{"audio":true,"video":false}'
  expect(after(() => people.subscribeOtherStudentAudio())).toEqual(['u-2 as usual', `u-3 ${voice}`])
  // A table without the student counts as empty in wantedOf(), so u-2 loses its picture but keeps
  // the voice that the group chat still wants.
  roomStatus.rList = [2]
  expect(after(() => seat.stopRTC())).toEqual([`u-2 ${voice}`])
  Object.assign(roomStatus, { isGroupChat: 0, rList: [1, 2] })
  expect(after(() => people.stopAllRTC())).toEqual(['u-2 as usual', 'u-3 not'])
})

test('with the desktop library the teacher is received while the microphone is on', () => {
  const note = (name: string) => (member?: string) => void calls.push(`${name} ${member}`)
  // Just what this test reaches. A change of rList or isGroupChat would make the watcher in People
  // call followAudience(), which is absent here.
  page.media.webrtc = {
    trtcModel: 'electron',
    muteAudio: note('mute'),
    unmuteAudio: note('unmute'),
    destroy: async () => {},
  } as ClassroomRtc
  // teacherAudioStatus is still off, so the teacher is muted; the second time it is on. The
  // classmate's event causes no call, as only a teacher's goes on to followTeacherAudio().
  page.media.events.emit('memberChanged', 'audio', 't-301', true)
  page.steering.teacherAudioStatus = true
  page.media.events.emit('memberChanged', 'audio', 't-301', true)
  page.media.events.emit('memberChanged', 'audio', 'u-2', true)
  expect([calls, heard()]).toEqual([
    ['mute t-301', 'unmute t-301'],
    ['u-2', 't-301'],
  ])
  page.media.events.emit('left')
  expect(heard()).toEqual([])
})

test('another teacher takes over, and the first one comes back: whoever the timetable names is seen and obeyed', async () => {
  const { chat, connection, media, people, steering } = page
  let teacher = { id: 301, name: '小鹿老师' }
  let lesson = 5
  // The answer reads `teacher` and `lesson` when it is asked for, so assigning them below changes
  // the timetable.
  const ask = vi
    .spyOn($Ajax, 'GetClassInfo')
    .mockImplementation(async () => ({ study_schedule: { id: lesson, teacher } }))
  // Sends a greeting and a command whose volume is the sender's number: t-302 sends 302. Back come
  // the current teacher, the lines kept from the sender and the volume in force, so a refused
  // sender leaves the volume as it was.
  const send = async (from: string) => {
    const say = (element: object) => {
      const message = {
        conversationType: 'C2C',
        conversationID: `C2C${from}`,
        from,
        time: 0,
        elements: [element],
      }
      connection.messages.events.emit('message', message as never)
    }
    say({ type: 'text', text: '你好' })
    say({
      type: 'custom',
      data: JSON.stringify({ type: 'TEACHER_AUDIO_VOLUME', value: Number(from.slice(2)) }),
    })
    await vi.waitFor(() => expect(connection).toMatchObject({ looking: undefined }))
    return [connection.teacherId, chat.lines[`C2C${from}`]?.length ?? 0, steering.teacherAudioVolume]
  }
  expect(await send('t-301')).toEqual(['t-301', 1, 301])
  media.events.emit('streamAdded', streamOf('t-301'))
  expect(ask).not.toHaveBeenCalled()
  // They are announced before the school has changed the timetable.
  for (const person of ['t-302', 't-303']) media.events.emit('streamAdded', streamOf(person))
  expect(await send('t-302')).toEqual(['t-301', 0, 301])
  expect(heard()).toEqual(['t-301'])

  teacher = { id: 302, name: '小象老师' }
  // The right name is not enough: this answer is about lesson 6, while the page is in lesson 5.
  lesson = 6
  expect(await send('t-302')).toEqual(['t-301', 0, 301])
  lesson = 5
  expect(await send('t-303')).toEqual(['t-301', 0, 301])
  // Only this greeting is kept, not the two refused before. t-302 is heard at once although its
  // stream came earlier: senderOf() had kept a member for it, which followTeacher() now puts into
  // the list.
  expect(await send('t-302')).toEqual(['t-302', 1, 302])
  expect([heard(), people.teacher?.user.name, connection.lesson?.teacher_id]).toEqual([
    ['t-302'],
    '小象老师',
    302,
  ])
  expect(await send('t-301')).toEqual(['t-302', 1, 302])

  teacher = { id: 301, name: '小鹿老师' }
  // The first greeting and this one; the one refused in between is missing.
  expect(await send('t-301')).toEqual(['t-301', 2, 301])
  expect(heard()).toEqual(['t-301'])
})

test('whose table ends while the page is loaded anew is invited to the next one', () => {
  page.people.table.join()
  page = openClassPage('scratch')
  page.connection.roomId = 20
  const invitesWith = (...rList: number[]) => {
    page.steering.take({ rList, studentStatus: {} } as never)
    return page.people.table.invites
  }
  // The first list lacks student 1, so leave() forgets the stored acceptance. Were it still there,
  // the second list would lead to join() and no invitation.
  expect([invitesWith(2), invitesWith(1, 2)]).toEqual([false, true])
})

test('stars are asked for again only when the student wants it, then through a new connection', async () => {
  vi.stubGlobal('tavomiRelay', true)
  const post = vi.spyOn(http, 'post').mockRejectedValueOnce(new Error('timeout'))
  post.mockResolvedValue({ data: { code: 0, data: { give_integrals_num: 2 } } })
  const book = (reason: string) => page.people.stars.book(RewardKind.answeredAtOnce, reason)
  await expect(book('question-1')).rejects.toThrow('timeout')
  for (const reason of ['question-1', 'question-2']) await book(reason)
  vi.unstubAllGlobals()
  // Only the repeated question-1 carries the header; question-2 is new, though it comes after a
  // failure.
  expect(post.mock.calls.map(([, , options]) => options)).toEqual(
    [{}, { [askedAgainHeader]: '1' }, {}].map(headers => ({ headers, timeout: 20_000 })),
  )
})
