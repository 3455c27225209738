// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import type { Teacher } from '#common/school/lesson'
import type { TrackKind } from '#platform/rtc/track-library'
import { trackRoom } from '#platform/rtc/track-room'
import { $Ajax } from '../../shell/server-api'
import { openClassPage } from '../class-owners'
import { teacherRecord } from '../connection/lesson'
import type { ClassOwners } from '../use-class'

// Runs a whole class page against a fake room and follows what it receives and sends. The fake
// client notes subscriptions and published tracks in two sets, and announcements are fired by hand
// through the listeners the page has registered. Opening the page again within a test stands for a
// reload: the sets start empty while local storage stays, so whatever still holds afterwards was
// remembered.
vi.mock('../../shell/router', () => ({ WebRouter: {} }))

let owners: ClassOwners
/** What is received of others, and what the student sends. */
const received = new Set<string>()
const sent = new Set<string>()
let announce: (event: string, id: string, kind: TrackKind) => void
/** Whom the timetable names. */
let teacher: Teacher

const track = (name: string) => ({ name, play() {}, stop() {}, close() {}, on() {} })
type Tracks = ReturnType<typeof track>[]

/** A page in class, perhaps loaded anew. */
function openPage(): void {
  received.clear()
  sent.clear()
  const listeners = new Map<string, (user: object, kind: TrackKind) => void>()
  announce = (event, uid, kind) => listeners.get(event)!({ uid }, kind)
  vi.spyOn(trackRoom, 'createClient').mockReturnValue({
    on: (event: string, listener: () => void) => listeners.set(event, listener),
    async join() {},
    subscribe: async ({ uid }: { uid: string }, kind: string) => received.add(`${uid} ${kind}`),
    unsubscribe: async ({ uid }: { uid: string }, kind: string) => received.delete(`${uid} ${kind}`),
    publish: async (tracks: Tracks) => tracks.map(({ name }) => sent.add(name)),
    unpublish: async (tracks: Tracks) => tracks.map(({ name }) => sent.delete(name)),
  } as never)
  owners = openClassPage()
  const { connection, media } = owners
  connection.me.id = 'u-1'
  connection.lesson = { ...connection.lesson, id: 5 }
  // Has to be set before anything is announced, since media from teachers is received only if its
  // id is that of the present teacher or of that teacher's screen.
  connection.teacher = teacherRecord(teacher)
  // Need not be awaited: the listeners are registered before the first await inside, so a test can
  // announce right after opening the page.
  void media.open({ app_id: '', rtc_token: '', channel_name: '' } as never)
}
/**
 * A real timer turn, which lets the promise chains already under way run out before the sets are
 * read.
 */
const settled = () => new Promise(done => setTimeout(done))

beforeEach(() => {
  localStorage.clear()
  teacher = { id: 3, name: '小鹿老师' }
  vi.spyOn(trackRoom, 'createCameraVideoTrack').mockResolvedValue(track('camera') as never)
  vi.spyOn(trackRoom, 'createMicrophoneAudioTrack').mockResolvedValue(track('microphone') as never)
  vi.spyOn(trackRoom, 'getDevices').mockResolvedValue([])
  // Reads the variable at each call, so a test changes the timetable by assigning another teacher.
  vi.spyOn($Ajax, 'GetClassInfo').mockImplementation(async () => ({ study_schedule: { id: 5, teacher } }))
  openPage()
})

test('whoever takes over is seen and heard in the place of the last teacher, also with what was sent before', async () => {
  const follow = async (id: string) => {
    await owners.connection.memberOf(id)
    await settled()
    return [...received]
  }
  // All three are announced once, but only t-3 is received. The others are kept and taken up when
  // their teacher takes over, without a second announcement.
  for (const id of ['t-3', 't-4', 't-s-4']) announce('user-published', id, 'video')
  expect(await follow('t-4')).toEqual(['t-3 video'])
  teacher = { id: 4, name: '小象老师' }
  // The timetable already names teacher 4, but the one asked about is t-5, so the page stays with
  // t-3.
  expect(await follow('t-5')).toEqual(['t-3 video'])
  // The shared screen takes the place of the picture, which returns once the screen ends.
  expect(await follow('t-4')).toEqual(['t-s-4 video'])
  announce('user-unpublished', 't-s-4', 'video')
  expect(await follow('t-4')).toEqual(['t-4 video'])
  // The first one comes back.
  teacher = { id: 3, name: '小鹿老师' }
  expect(await follow('t-3')).toEqual(['t-3 video'])
})

test('what the teacher has switched off stays off on a page that is loaded anew, and another teacher is heard', async () => {
  const hears = async (id: string) => {
    announce('user-published', id, 'audio')
    await settled()
    return [...received]
  }
  expect([await hears('t-3'), [...sent]]).toEqual([['t-3 audio'], ['camera', 'microphone']])
  await owners.media.teacher.want('audio', false, 'MUTETEACHER')
  await owners.media.own.onlyListen()
  openPage()
  expect([await hears('t-3'), [...sent], owners.media.own.onlyListens]).toEqual([[], [], true])
  teacher = { id: 4, name: '小象老师' }
  openPage()
  // The muted sound belonged to the teacher before, so the new one is heard. That the student only
  // listens outlasts the change, and nothing is sent.
  expect([await hears('t-4'), [...sent]]).toEqual([['t-4 audio'], []])
  await owners.media.own.showCamera()
  openPage()
  await settled()
  expect([...sent]).toEqual(['camera', 'microphone'])
})

test('what the teacher switches on or off counts also before the page has come so far', async () => {
  announce('user-published', 't-3', 'audio')
  await settled()
  // The first round leaves the sound switched off in storage, so the second also shows that
  // switching on overrides what was remembered.
  for (const on of [false, true]) {
    openPage()
    const settles = owners.media.teacher.want('audio', on, '')
    // The second time the teacher comes later.
    if (on) await settles
    announce('user-published', 't-3', 'audio')
    await settled()
    expect([...received]).toEqual(on ? ['t-3 audio'] : [])
  }
})

test('whoever sat at the round table comes back there without hearing the teacher, and only there', async () => {
  announce('user-published', 't-3', 'audio')
  const sits = () => {
    void owners.people.table.join()
    return owners.steering.atTable
  }
  const invite = () => owners.people.table.change(true, 'u-1,')
  invite()
  expect(sits()).toBe(true)
  await owners.media.teacher.want('audio', false, 'MUTETEACHER')
  openPage()
  invite()
  expect(sits()).toBe(true)
  openPage()
  // After this second reload a change with false comes ahead of the same invitation, and joining
  // no longer brings the student to the table.
  owners.people.table.change(false, 'u-2,')
  invite()
  expect(sits()).toBe(false)
})
