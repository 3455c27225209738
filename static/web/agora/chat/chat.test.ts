// @vitest-environment jsdom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reportError } from '#common/error-report'
import type { MediaMessage, TransferOptions } from '#platform/messaging/channel-library'
import { box } from '../../shell/services/message-box'
import { Connection } from '../connection/connection'
import type { RtmChannelClient } from '../connection/rtm-channel-client'
import { Media } from '../media/media'
import { Steering } from '../steering/steering'
import { Chat } from './chat'

// The mock lasts for the whole file, so its calls are cleared after each test.
vi.mock('#common/error-report', () => ({ reportError: vi.fn() }))

let chat: Chat
let steering: Steering
/**
 * A missing peer means that the message went to everybody at the round table.
 */
let sent: [message: object, peer?: string][]
/**
 * What sendMessage answers; false makes Chat mark the line as failed.
 */
let works: boolean
/** Ends an upload; it fails when the page gives it up. */
let finish: () => void

beforeEach(() => {
  // The upload limit of 200,000 ms can then pass without waiting.
  vi.useFakeTimers()
  setActivePinia(createPinia())
  const connection = new Connection()
  connection.teacher.id = 't-3'
  steering = new Steering()
  chat = new Chat(connection, steering, new Media(connection, steering))
  sent = []
  works = true
  // Only what sending needs is here; downloadMedia is added by the test that receives pictures.
  connection.messages.client = {
    async sendMessage(message: object, peer?: string) {
      // The message is recorded before the answer is given, so a failed one is listed too.
      sent.push([message, peer])
      return works
    },
    createUploadMediaMessage: (_file: Blob, message: Partial<MediaMessage>, options: TransferOptions = {}) =>
      new Promise(done => {
        // Giving up resolves with undefined instead of rejecting. Chat then has no message to send
        // and marks the line as failed.
        options.cancelSignal?.addEventListener('abort', () => done(undefined))
        finish = () => {
          options.onOperationProgress?.({ currentSize: 9, totalSize: 9 })
          done({ ...message, mediaId: '5' })
        }
      }),
  } as unknown as RtmChannelClient
})
afterEach(() => {
  vi.useRealTimers()
  vi.mocked(reportError).mockClear()
})

const statuses = () => chat.lines.map(({ status }) => status)
/**
 * The own property shadows the size of an empty File, so no 32 MB need be allocated.
 */
const file = (size: number) => Object.defineProperty(new File([], '作业.txt'), 'size', { value: size })

test('a text reaches the teacher alone, and a failure leaves its mark', async () => {
  await chat.sendText('你好<i>[微笑]</i>')
  works = false
  await chat.sendText('在吗')
  expect(sent).toEqual([
    [{ text: '你好[微笑]' }, 't-3'],
    [{ text: '在吗' }, 't-3'],
  ])
  expect(statuses()).toEqual([3, 2])
})

test('a file may have 32 MB and not a byte more; only one that hangs is given up', async () => {
  // The limit is 32 × 1024 × 1024 bytes, and exactly that much still passes. The call runs
  // synchronously up to the upload, so the line and finish exist before anything is awaited.
  const largest = chat.sendFile(file(33_554_432), false)
  expect(statuses()).toEqual([1])
  finish()
  await largest
  expect(chat.lines[0]).toMatchObject({ status: 3, file: { current: 9, total: 9 } })
  // The timer must have been cleared when the upload ended, or it would report a timeout for a
  // file that was sent.
  await vi.advanceTimersByTimeAsync(200_000)
  expect(reportError).not.toHaveBeenCalled()

  // The size is checked before a line is added, so the refused file leaves the statuses as they
  // were.
  void chat.sendFile(file(33_554_433), false)
  expect(box.value).toMatchObject({ visible: true, request: { msg: '文件过大，限32MB' } })
  expect(statuses()).toEqual([3])

  const hanging = chat.sendFile(file(9), false)
  // This is exactly the upload limit: the timer aborts the upload, which lets the promise below
  // resolve.
  await vi.advanceTimersByTimeAsync(200_000)
  await hanging
  expect(reportError).toHaveBeenCalledOnce()
  expect(statuses()).toEqual([3, 2])
})

test('what is on its way when the round table begins or ends reaches whom it was meant for', async () => {
  for (const toTable of [false, true]) {
    steering.atTable = toTable
    const note = chat.sendVoice({ length: 3, result: new Blob() }, toTable)
    // The table changes while the upload is pending. The receiver must follow the toTable given at
    // the start, not the present state.
    steering.atTable = !toTable
    finish()
    await note
  }
  expect(sent.map(([, peer]) => peer)).toEqual(['t-3', undefined])
  // A line for the table goes into both lists, one for the teacher only into lines.
  expect([chat.lines.length, chat.tableLines.length]).toEqual([2, 1])
})

test('a classmate’s picture shows as a photo alone, the teacher’s may be a drawing', async () => {
  vi.useRealTimers()
  const { messages, students } = chat.connection
  // Chat drops a message whose sender is no member, so the classmate has to be known first.
  students.push({ ...chat.connection.me, id: 'u-2' })
  const drawing = new Blob(['<svg/>'], { type: 'image/svg+xml' })
  // Both senders deliver the same drawing, so a difference in the result can come only from who
  // sent it.
  Object.assign(messages.client!, { downloadMedia: async () => drawing })
  for (const sender of ['u-2', 't-3'])
    messages.events.emit('message', { messageType: 'IMAGE' } as never, sender, true)
  await vi.waitFor(() => expect(chat.lines).toHaveLength(2))
  const types = chat.lines.map(({ sender, content }) => [sender, /^data:([^;]*)/.exec(String(content))?.[1]])
  // The two pictures are converted independently and may arrive in either order, so they are
  // compared by sender.
  expect(Object.fromEntries(types)).toEqual({ student: 'image/png', teacher: 'image/svg+xml' })
})
