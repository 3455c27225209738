/*
 * Runs the real Messenger against a school service started afresh for each test, with the
 * service's control playing the teacher, the other students and the faults of the network. Student
 * 7 is the person at the page: signIn fetches a login over HTTP, and openPage connects with it and
 * records the elements and connection events that reach the page. The tests then compare those
 * records with what the service holds for each person. Because delivery and reconnection take
 * time, they poll for a result instead of reading it at once.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { deploymentAt } from '#common/deployment'
import { messagingPath } from '#common/school/messages'
import { classEntry } from '#service/class-entry/area'
import { type Service, startService } from '#service/core/service'
import { messaging } from '#service/messaging/area'
import { bookings } from '#test/harness/bookings'
import type { ImMessage, MessagingLogin } from './messaging'
import { Messenger } from './messenger'

/**
 * The path is made once, but the folder is removed after every test, so no messages carry over
 * into the next.
 */
const folder = mkdtempSync(join(tmpdir(), 'tavomi-messages-'))
/**
 * Filled by openPage alone. A Messenger whose first login is refused closes its own socket and
 * needs no entry here.
 */
const pages: Messenger[] = []
let service: Service

beforeEach(async () => {
  service = await startService({ folder, areas: [classEntry, messaging, bookings(7)] })
  // The origin is known only once the service has started, and Messenger reads the deployment at
  // login, so both globals must be set here, before a page opens.
  vi.stubGlobal('location', { href: service.origin })
  vi.stubGlobal('tavomiDeployment', deploymentAt(service.origin))
})
afterEach(async () => {
  // Pages leave before the service closes; otherwise their sockets would take the closing for a
  // loss and try to reconnect. `splice(0)` also empties the list for the next test, and a second
  // logout does nothing.
  for (const page of pages.splice(0)) await page.logout()
  await service.close()
  vi.unstubAllGlobals()
  rmSync(folder, { recursive: true, force: true })
})

async function call(path: string, body: object) {
  // Each call starts a session of its own for student 7, so no test depends on an earlier token.
  const reply = await fetch(service.origin + path, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ token: service.control.sessions.start(7), ...body }),
  })
  return reply.json()
}

async function signIn(): Promise<MessagingLogin> {
  const { qim_id, qim_token } = await call('/scratch-server/student/login_tim', {})
  return { userID: qim_id, userSig: qim_token }
}

/** A page of student 7, what reaches it, and what happens to its connection. */
async function openPage() {
  // Without `fromTheFirst`, a refusal at the first login still rejects; `newLogin` matters only
  // once the page has been in.
  const page = new Messenger(undefined, { newLogin: signIn })
  pages.push(page)
  const arrived: unknown[] = []
  const events: string[] = []
  page.on('MESSAGE_RECEIVED', messages => arrived.push(...messages.map(({ elements }) => elements[0])))
  // The listeners must be in place before the login: SDK_READY is emitted in the same callback
  // that settles it, so a later listener would miss the first one.
  for (const name of ['SDK_READY', 'SDK_NOT_READY', 'KICKED_OUT'] as const)
    page.on(name, () => events.push(name))
  await page.login(await signIn())
  return { page, arrived, events }
}

const teacher = { to: 't-3', conversationType: 'C2C' } as const
const text = (text: string) => ({ type: 'text', text })

test('nobody gets in with a signature that is not the own', async () => {
  const { userSig } = await signIn()
  // With no second try, the refusal makes the Messenger log out and reject with the service's
  // error.
  const page = new Messenger()
  await expect(page.login({ userID: 'u-8', userSig })).rejects.toThrow('登录已失效')
})

test('texts and files reach the teacher, and the answers come back', async () => {
  const { page, arrived } = await openPage()
  const control = service.control.areas.messaging
  await page.sendMessage(page.createTextMessage({ ...teacher, payload: { text: '你好' } }))
  const progress: number[] = []
  const file = new File(['x'.repeat(200_000)], '小猫.png', { type: 'image/png' })
  // The message starts with an empty image list. sendMessage uploads the file first, then enters
  // its address in the element, and only then sends the message.
  const picture = page.createImageMessage({
    ...teacher,
    payload: { file },
    onProgress: fraction => progress.push(fraction),
  })
  await page.sendMessage(picture)
  expect([picture.status, progress.at(-1)]).toEqual(['success', 1])
  const [first, second] = control.arrived('t-3').map(({ elements }) => elements[0]!)
  expect(first).toEqual(text('你好'))
  const address = second?.type === 'image' ? second.images[0]!.url : ''
  expect((await (await fetch(address)).blob()).size).toBe(200_000)

  control.write('t-3', 'u-7', '很棒')
  control.write('t-3', 'u-8', '给别人的')
  await expect.poll(() => arrived).toEqual([text('很棒')])
})

test('a lost connection loses no message, and sends none late', async () => {
  const { page, arrived, events } = await openPage()
  const control = service.control.areas.messaging
  // The path is disturbed before the connection is dropped, so that the socket cannot come
  // straight back.
  const release = service.control.disturb(messagingPath, { cut: true })
  service.control.drop(messagingPath)
  await expect.poll(() => events).toContain('SDK_NOT_READY')
  const message: ImMessage = page.createTextMessage({ ...teacher, payload: { text: '在吗' } })
  // The Messenger throws at once while disconnected. Left to the socket, the message would wait
  // and go out on reconnection, which the empty list for the teacher below rules out.
  await expect(page.sendMessage(message)).rejects.toThrow()
  expect(message.status).toBe('fail')
  control.command('t-3', 'u-7', { type: 'LOCK', status: true })
  release()
  await expect.poll(() => arrived.length, { timeout: 10_000 }).toBe(1)
  expect(control.arrived('t-3')).toEqual([])
  // Both sends carry the ID given when the message was created, and the service is expected to
  // keep one copy.
  await page.resendMessage(message)
  await page.resendMessage(message)
  expect(control.arrived('t-3')).toHaveLength(1)
})

test('who is sent away, and refused on the way back with a login that has run out, comes back', async () => {
  const { page, arrived, events } = await openPage()
  const { control } = service
  // Longer than a login holds. The first new one cannot be had.
  control.setClockOffset(48 * 3_600_000)
  control.disturb('login_tim', { status: 500, times: 1 })
  control.sendAway(messagingPath)
  control.areas.messaging.write('t-3', 'u-7', '下课')
  // Each return waits 5 seconds first. The first try fails for want of a new login and the second
  // gets in, so about 10 seconds pass before the message arrives.
  await expect.poll(() => arrived, { timeout: 15_000 }).toEqual([text('下课')])
  // The refused try adds no second SDK_NOT_READY: it ends in `connect_error`, not in `disconnect`.
  expect(events).toEqual(['SDK_READY', 'SDK_NOT_READY', 'SDK_READY'])
  const file = new File(['x'], '小猫.png', { type: 'image/png' })
  // An upload sends the login along as form fields, so this also shows that the renewed one has
  // replaced the old.
  await page.sendMessage(page.createImageMessage({ ...teacher, payload: { file } }))

  // A page that has left stays away.
  control.sendAway(messagingPath)
  await expect.poll(() => events.at(-1)).toBe('SDK_NOT_READY')
  await page.logout()
  // Half a second longer than the pause before a return. By then the pending return has woken,
  // found its socket replaced by none, and given up.
  await new Promise(done => setTimeout(done, 5500))
  expect(control.areas.messaging.isPresent('u-7')).toBe(false)
}, 30_000)

test('what is no message, or fails, takes none of the others along', async () => {
  const { page, arrived } = await openPage()
  const control = service.control.areas.messaging
  // A listener's failure is thrown again from a timer, outside any promise, so it can only be
  // observed on the process.
  const noted = new Promise(done => process.once('uncaughtException', done))
  page.on('MESSAGE_RECEIVED', ([message]) => {
    if (message?.from === 'u-9') throw new Error('Not expected')
  })
  // All five messages are written while the page is away, so the bad ones wait together with the
  // good.
  const release = service.control.disturb(messagingPath, { cut: true })
  service.control.drop(messagingPath)
  for (const element of [
    null,
    { type: 'image', images: null },
    { type: 'file', url: 'javascript:0', name: 'a', size: 1 },
  ])
    control.write('u-8', 'u-7', element as never)
  control.write('u-9', 'u-7', 'a')
  control.write('t-3', 'u-7', 'b')
  release()
  await expect.poll(() => arrived, { timeout: 10_000 }).toEqual([text('a'), text('b')])
  expect(String(await noted)).toContain('Not expected')
})

test('a second page of the same student ends the first', async () => {
  const first = await openPage()
  const second = await openPage()
  // The first page logs out before it emits KICKED_OUT, so it does not come back and push out the
  // second in turn.
  await expect.poll(() => first.events).toContain('KICKED_OUT')
  expect(second.events).toEqual(['SDK_READY'])
})

test('reports are acknowledged; the history holds what was said, page by page', async () => {
  const { page, arrived } = await openPage()
  const control = service.control.areas.messaging
  const report = { type: 'EXIT', sequenceNumber: 5 }
  await call('/inclass/student/batchSendMsg', { toId: [3], msg: JSON.stringify(report), msgSyntype: 0 })
  expect(control.records('t-3')).toEqual([report])
  // The one arrival is the service's RESPONSE to the report, with the same sequence number.
  await expect.poll(() => arrived.length).toBe(1)
  expect(control.records('u-7')).toMatchObject([{ type: 'RESPONSE', value: 'EXIT', sequenceNumber: 5 }])

  for (let number = 1; number <= 5; number++) control.write('t-3', 'u-7', String(number))
  // Passing on `msgId` and `timeStamp` of one reply asks for the records before it. Five texts in
  // pages of three give 5, 4, 3, then 2, 1, then nothing; the report and its answer do not count.
  const read = async (last: object) => {
    const { data } = await call('/inclass/student/getHistoryMessage', {
      account1: 'u-7',
      account2: 't-3',
      num: 3,
      ...last,
    })
    const texts = data.orginMessage.map((record: string) => JSON.parse(record).MsgBody[0].MsgContent.Text)
    return { texts, last: { msgId: data.msgId, msgTine: data.timeStamp } }
  }
  const newest = await read({ msgId: null, msgTine: null })
  const oldest = await read(newest.last)
  expect([newest.texts, oldest.texts, (await read(oldest.last)).texts]).toEqual([
    ['5', '4', '3'],
    ['2', '1'],
    [],
  ])

  control.setGroup('room-1', ['u-7', 'u-8'])
  for (let number = 1; number <= 3; number++) control.write('u-8', 'room-1', String(number))
  const request = { conversationID: 'GROUProom-1', count: 2 }
  const { messageList, ...next } = await page.getMessageList({ ...request, nextReqMessageID: null })
  // The newest two of three, oldest first, unlike the history above. The next request gets the
  // remaining one and is told that the list is complete.
  expect(messageList.map(({ elements }) => elements[0])).toEqual([text('2'), text('3')])
  expect(messageList[0]).toMatchObject({ conversationID: 'GROUProom-1', from: 'u-8' })
  const rest = await page.getMessageList({ ...request, nextReqMessageID: next.nextReqMessageID })
  expect([next.isCompleted, rest.messageList.length, rest.isCompleted]).toEqual([false, 1, true])
})
