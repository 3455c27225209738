/*
 * Runs MediaRoom against a service that is started for each test, with the page's location and
 * deployment pointing to it. enter brings a person into a room and collects the events as strings
 * in seen, which the tests poll until they match. Through its control the service drops or removes
 * people, disturbs the line or shifts its clock.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { deploymentAt } from '#common/deployment'
import { mediaRoomPath } from '#common/school/media-room'
import { type Service, startService } from '#service/core/service'
import { rtc } from '#service/rtc/area'
import { bookings } from '#test/harness/bookings'
import { MediaRoom } from './room'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-rooms-'))
let service: Service
let rooms: MediaRoom[] = []

beforeEach(async () => {
  service = await startService({ folder, areas: [rtc, bookings(9)] })
  vi.stubGlobal('location', { href: service.origin })
  vi.stubGlobal('tavomiDeployment', deploymentAt(service.origin))
})
afterEach(async () => {
  for (const room of rooms) room.leave()
  rooms = []
  await service.close()
  vi.unstubAllGlobals()
  rmSync(folder, { recursive: true, force: true })
})

/** Somebody in a room, with what happens there. */
async function enter(person: string, number = 7) {
  const room = new MediaRoom()
  rooms.push(room)
  const seen: string[] = []
  for (const name of ['entered', 'lost', 'removed'] as const) room.on(name, () => seen.push(name))
  for (const name of ['joined', 'left'] as const) room.on(name, who => seen.push(`${name} ${who}`))
  // The list turns into text joined by commas, and an empty one leaves 't-3: ' with nothing after
  // it.
  room.on('sends', (who, kinds) => seen.push(`${who}: ${kinds}`))
  await room.enter(service.control.areas.rtc.entry(person, number))
  return { room, seen }
}

/**
 * A kind is enough here: nobody calls receive, so no offer is made and no track gets into a
 * connection.
 */
const tracks = (...kinds: string[]) => kinds.map(kind => ({ kind })) as MediaStreamTrack[]

test('nobody gets in with a signature that is not the own', async () => {
  const { signature } = service.control.areas.rtc.entry('u-1', 7)
  await expect(new MediaRoom().enter({ room: 7, person: 't-3', signature })).rejects.toThrow('登录已失效')
  // A student of another class.
  await expect(enter('u-10')).rejects.toThrow('登录已失效')
})

test('the people of one room know what each of them sends, also after a lost connection', async () => {
  const { rtc } = service.control.areas
  const teacher = await enter('t-3')
  teacher.room.send(tracks('video', 'audio'))
  // Somebody in room 8, who must not appear in what the people of room 7 see.
  await enter('u-9', 8)
  const student = await enter('u-1')
  // The teacher gave video first; the room sorts the kinds before it tells them.
  await expect.poll(() => student.seen).toEqual(['entered', 'joined t-3', 't-3: audio,video'])
  student.room.send(tracks('audio'))
  await expect.poll(() => teacher.seen).toEqual(['entered', 'joined u-1', 'u-1: audio'])

  // Emptied in place, because the listeners go on writing to this same array.
  teacher.seen.length = 0
  const refusal = service.control.disturb(mediaRoomPath, { cut: true })
  rtc.drop('u-1')
  // A loss forgets each member first, its kinds before the member itself, and is reported last.
  await expect.poll(() => student.seen.slice(-3)).toEqual(['t-3: ', 'left t-3', 'lost'])
  expect(rtc.members(7)).toEqual([{ person: 't-3', sends: ['audio', 'video'] }])
  refusal()
  await expect
    .poll(() => student.seen.slice(-3), { timeout: 15_000 })
    .toEqual(['entered', 'joined t-3', 't-3: audio,video'])
  await expect.poll(() => teacher.seen).toEqual(['u-1: ', 'left u-1', 'joined u-1', 'u-1: audio'])
}, 20_000)

test('who is refused on the way back comes again', async () => {
  const { control } = service
  const { seen } = await enter('u-1')
  control.setClockOffset(48 * 3_600_000)
  control.areas.rtc.drop('u-1')
  await expect.poll(() => seen).toEqual(['entered', 'lost'])
  // The first way back is over by then.
  await new Promise(done => setTimeout(done, 3000))
  control.setClockOffset(0)
  // After a refusal the room waits 5 seconds before it tries again, which fits into these 8.
  await expect.poll(() => seen, { timeout: 8000 }).toEqual(['entered', 'lost', 'entered'])
}, 20_000)

test('who is removed, or has gone to another page, does not come back by itself', async () => {
  const { rtc } = service.control.areas
  const first = await enter('u-1')
  const second = await enter('u-1')
  rtc.remove('u-1')
  await expect.poll(() => second.seen).toEqual(['entered', 'removed'])
  await new Promise(done => setTimeout(done, 1500))
  // The second entry took the place of the first, which then left without an event.
  expect([first.seen, rtc.members(7)]).toEqual([['entered'], []])
})
