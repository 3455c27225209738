/*
 * Runs ChannelMessenger against a real service that is started before each test and closed after
 * it. Tests let people into one class channel through `enter`, which notes down what each of them
 * hears, and then compare these notes. Delivery takes time, so they poll the notes until they fit.
 * The list of clients is shared by all tests and emptied after each, while the service still
 * answers their logout.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { deploymentAt } from '#common/deployment'
import { messagingPath } from '#common/school/messages'
import { type Service, startService } from '#service/core/service'
import { messaging } from '#service/messaging/area'
import { bookings } from '#test/harness/bookings'
import { ChannelMessenger } from './channel-messenger'

const folder = mkdtempSync(join(tmpdir(), 'tavomi-channels-'))
const clients: ChannelMessenger[] = []
let service: Service

beforeEach(async () => {
  service = await startService({ folder, areas: [messaging, bookings(2)] })
  // The origin is known only once the service has started, so page address and deployment are
  // pointed at it here.
  vi.stubGlobal('location', { href: service.origin })
  vi.stubGlobal('tavomiDeployment', deploymentAt(service.origin))
})
afterEach(async () => {
  for (const client of clients.splice(0)) await client.logout()
  await service.close()
  vi.unstubAllGlobals()
  rmSync(folder, { recursive: true, force: true })
})

/** Somebody in the channel of a class, with what happens there. */
async function enter(person: string) {
  const client = new ChannelMessenger()
  // Noted before the login, so that a client who is refused below is logged out all the same and
  // can be found in the list.
  clients.push(client)
  const seen: unknown[] = []
  const channel = client.createChannel('class-20')
  // A message to one person is noted as a pair, one to the channel as a triple that starts with
  // 'all', coming and going as plain text.
  client.on('MessageFromPeer', (message, sender) => seen.push([sender, message]))
  channel.on('ChannelMessage', (message, sender) => seen.push(['all', sender, message]))
  channel.on('MemberJoined', member => seen.push(`${member} came`))
  channel.on('MemberLeft', member => seen.push(`${member} went`))
  await client.login(service.control.areas.messaging.login(person))
  await channel.join()
  return { client, channel, seen }
}

const patience = { timeout: 15_000 }

test('a channel reaches all who are in it, a message to one person only that one', async () => {
  const teacher = await enter('t-3')
  const child = await enter('u-1')
  const other = await enter('u-2')
  await expect.poll(() => teacher.seen.splice(0), patience).toEqual(['u-1 came', 'u-2 came'])
  // What came in while the others entered is dropped, because the child's list is compared whole
  // below.
  child.seen.splice(0)

  const command = { messageType: 'RAW', description: '获取屏幕', rawMessage: Uint8Array.of(117, 45) } as const
  await teacher.client.sendMessageToPeer(command, 'u-1')
  await child.channel.sendMessage({ text: '你好' })
  await expect.poll(() => child.seen, patience).toEqual([['t-3', command]])
  // The child sent no messageType; the receiving side fills in 'TEXT'.
  const text = { messageType: 'TEXT', text: '你好' } as const
  await expect.poll(() => other.seen, patience).toEqual([['all', 'u-1', text]])
  expect(teacher.seen.splice(0)).toEqual([['all', 'u-1', text]])

  // What the next page sends under the same id counts once.
  for (const page of [1, 2]) await child.client.sendMessageToPeer({ text: `第${page}次` }, 't-3', 'work')
  // Without an id it is a message of its own, so the teacher ends with two entries: the first try
  // under 'work' and this one.
  await child.client.sendMessageToPeer(text, 't-3')
  await expect.poll(() => teacher.seen.length, patience).toBe(2)
  expect(JSON.stringify(teacher.seen.splice(0))).not.toContain('第2次')

  // Strangers reach nobody, neither the class nor a child alone.
  await expect(enter('u-3')).rejects.toThrow('你不在这个群里')
  // Only joining was refused: this client is signed in, so its message to the child has to be
  // turned down separately.
  const stranger = clients.at(-1)!
  await expect(stranger.sendMessageToPeer({ text: '你住在哪里？' }, 'u-1')).rejects.toThrow('不在同一个班')
  // The teacher's command is the one entry; the stranger's question would make it two.
  expect(service.control.areas.messaging.arrived('u-1')).toHaveLength(1)

  await other.channel.leave()
  await expect.poll(() => teacher.seen.splice(0), patience).toEqual(['u-2 went'])
  service.control.drop(messagingPath)
  // Who was there is there again, without being asked.
  await expect
    .poll(async () => {
      // Sent anew at each poll, since a try may fail until the connection is back. Several may get
      // through, so one entry is enough.
      await child.channel.sendMessage({ text: '还在吗' }).catch(() => {})
      return teacher.seen.some(entry => JSON.stringify(entry).includes('还在吗'))
    }, patience)
    .toBe(true)
  // Coming back by itself must not bring in somebody who had left the channel before.
  expect(JSON.stringify(other.seen)).not.toContain('还在吗')
}, 30_000)

test('whoever must not miss a command comes in after a first refusal, too', async () => {
  const { login } = service.control.areas.messaging
  const newLogin = async () => ({ userID: 'u-1', userSig: login('u-1').token })
  const client = new ChannelMessenger(undefined, { newLogin, fromTheFirst: true })
  clients.push(client)
  // This token is refused, so login and join succeed only if the messenger fetches a new one
  // through newLogin. A rejection would fail the test, which needs no other check.
  await client.login({ uid: 'u-1', token: 'run out' })
  await client.createChannel('class-20').join()
})

test('a page hears that its student has come in on another one', async () => {
  const first = await enter('u-1')
  const kickedOut = vi.fn()
  first.client.on('KickedOut', kickedOut)
  await enter('u-1')
  await expect.poll(() => kickedOut.mock.calls.length, patience).toBe(1)
})
