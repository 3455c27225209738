// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import type { ChannelMessage, ChannelMessaging } from '#platform/messaging/channel-library'
import { RtmChannelClient } from './rtm-channel-client'

test('what is delivered after an outage comes in its order, past a channel that refuses', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const arrived: unknown[] = []
  let isOut = true
  const library = {
    // The channel refuses all through the test, so the message to everybody is tried again every
    // 2000 ms and never leaves. It has a turn of its own and must not hold up those to t-3.
    createChannel: () => ({ sendMessage: () => Promise.reject(new Error('refused')) }),
    async sendMessageToPeer(message: ChannelMessage) {
      if (isOut) throw new Error('no connection')
      arrived.push(message)
    },
  }
  const client = new RtmChannelClient(library as unknown as ChannelMessaging, 'u-1', '', 'class')
  const [wrong, right, toAll] = ['回答错误', '回答正确', '大家好'].map(text => ({ text }) as ChannelMessage)
  void client.deliver(toAll!)
  void client.deliver(wrong!, 't-3')
  await vi.advanceTimersByTimeAsync(1500)
  // With a timer of its own this message would be tried at 1500 and 3500 ms, and the first one at
  // 0, 2000 and 4000. With the line back from 3000 on, it would overtake; in its turn it waits
  // until the first has left at 4000.
  void client.deliver(right!, 't-3')
  // The line is back when the second would be due before the first.
  await vi.advanceTimersByTimeAsync(1500)
  isOut = false
  await vi.advanceTimersByTimeAsync(5000)
  expect(arrived).toEqual([wrong, right])
  vi.useRealTimers()
})

test.each([
  [2, 'arrives', 3],
  [3, 'does not arrive', 3],
])('a file of the teacher whose download has failed %s times %s', async (failures, _, tries) => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const file = new Blob(['note'])
  const downloadMedia = vi.fn(async () => file)
  // Each rejection serves one call, and later calls get the file: two failures leave the third
  // try, at 4000 ms, to succeed, while three use up all tries.
  for (let left = failures; left > 0; left--) downloadMedia.mockRejectedValueOnce(new Error('away'))
  const library = { createChannel: () => ({}), downloadMedia }
  const client = new RtmChannelClient(library as unknown as ChannelMessaging, 'u-1', '', 'class')
  const downloaded = client.downloadMedia('5')
  await vi.advanceTimersByTimeAsync(4000)
  expect([await downloaded, downloadMedia.mock.calls.length]).toEqual([
    failures < 3 ? file : undefined,
    tries,
  ])
  vi.useRealTimers()
})

test('what could not leave before the page was loaded anew leaves first, in its order', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  localStorage.clear()
  const arrived: unknown[] = []
  /** Of the messages, which the service knows by them: it may have had one whose answer was lost. */
  const ids: [lost: unknown[], sent: unknown[]] = [[], []]
  const page = (isOut: boolean) => {
    const library = {
      createChannel: () => ({}),
      async sendMessageToPeer(message: ChannelMessage, peer: string, id: string) {
        ids[isOut ? 0 : 1].push(id)
        if (isOut) throw new Error('no connection')
        arrived.push([message, peer])
      },
    }
    return new RtmChannelClient(library as unknown as ChannelMessaging, 'u-1', '', 'class')
  }
  const [work, stars, next] = ['自由题', '米优星', '回答正确'].map(
    description => ({ messageType: 'RAW', description, rawMessage: Uint8Array.of(7, 8) }) as ChannelMessage,
  )
  const before = page(true)
  for (const message of [work!, stars!]) void before.deliver(message, 't-3')
  await vi.advanceTimersByTimeAsync(100)
  // The constructor has already queued both kept messages for t-3, so this one comes third.
  void page(false).deliver(next!, 't-3')
  await vi.advanceTimersByTimeAsync(100)
  expect(arrived).toEqual([work, stars, next].map(message => [message, 't-3']))
  // Only the first message was tried during the outage, as the second waited behind it. It must
  // leave under the id it had then, and three messages need three different ids.
  expect([ids[0][0], new Set(ids[1]).size]).toEqual([ids[1][0], 3])
  // What has left is no longer kept, so one more page finds nothing to send.
  page(false)
  await vi.advanceTimersByTimeAsync(100)
  expect(arrived).toHaveLength(3)
  vi.useRealTimers()
})
