// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { useAttempts } from './attempt'
import { listDevices, openDevice } from './devices'
import { cpuInfo } from './processor'
import { loudness } from './sound-meter'
import { speedLevel, testSpeed } from './speed'

const device = (kind: string, deviceId: string, groupId: string, label = deviceId) => ({
  kind,
  deviceId,
  groupId,
  label,
})

function pretend(mediaDevices: object) {
  Object.defineProperty(navigator, 'mediaDevices', { configurable: true, value: mediaDevices })
}

test('each microphone is listed once, and the stored one is chosen', async () => {
  const all = [
    device('audioinput', 'default', 'a'),
    device('audioinput', 'headset', 'a'),
    device('audioinput', 'communications', 'a'),
    device('videoinput', 'camera', 'b'),
    device('audioinput', 'built-in', 'c'),
  ]
  pretend({ enumerateDevices: async () => all })
  const names = async (label?: string) => {
    const { devices, chosen } = await listDevices('audioinput', label)
    return [devices.map(({ deviceId }) => deviceId).join(), chosen?.deviceId]
  }
  expect(await names()).toEqual(['headset,built-in', 'headset'])
  expect(await names('built-in')).toEqual(['headset,built-in', 'built-in'])
  expect(await names('gone')).toEqual(['headset,built-in', 'headset'])
  all.length = 0
  expect(await names('gone')).toEqual(['', undefined])
})

test('a camera that opens too late is closed at once', async () => {
  const stop = vi.fn()
  let open = (_: object) => {}
  pretend({ getUserMedia: () => new Promise(done => (open = done)) })
  const attempt = new AbortController()
  const camera = openDevice('videoinput', undefined, attempt.signal)
  attempt.abort()
  open({ getTracks: () => [{ stop }] })
  await expect(camera).rejects.toThrow()
  expect(stop).toHaveBeenCalledOnce()
})

test('a step that was left while it looked for devices opens no camera', () => {
  let begin = () => new AbortController().signal
  const step = createApp({
    setup() {
      begin = useAttempts().begin
      return () => null
    },
  })
  step.mount(document.createElement('div'))
  expect(begin().aborted).toBe(false)
  step.unmount()
  expect(begin().aborted).toBe(true)
})

test('the processor use is the mean over all processors', () => {
  const times = { user: 100, nice: 0, sys: 0, idle: 900, irq: 0 }
  const start = { time: 0, cores: [times, times], model: 'Abacus', appSeconds: 5 }
  const cores = [
    { ...times, user: 150, idle: 950 },
    { ...times, idle: 1000 },
  ]
  const end = { time: 10_000, cores, model: 'Abacus', appSeconds: 7 }
  expect(cpuInfo(start, end)).toEqual({ cpu: 25, model: 'Abacus', percentCPUUsage: 10 })
})

test('loudness is the root of the mean square', () => {
  expect(loudness(Float32Array.of(0.5, -0.5, 0.5, -0.5))).toBe(0.5)
})

test.for([
  [255, 3],
  [256, 2],
  [511, 2],
  [512, 1],
] as const)('%i KB/s is level %i', ([speed, level]) => expect(speedLevel(speed)).toBe(level))

test('a speed test ends in time, with what it has reached', async () => {
  // As on older tablets.
  Object.assign(AbortSignal, { any: undefined })
  const file = () => new Response(new Uint8Array(1000))
  const wait = (time: number) => new Promise(done => setTimeout(done, time))
  vi.stubGlobal('fetch', vi.fn().mockResolvedValueOnce(file()).mockRejectedValue(new Error('away')))
  const run = (signal = new AbortController().signal) =>
    testSpeed({
      send: async progress => {
        await wait(50)
        progress(500_000)
        await wait(5000)
      },
      uploadLimit: 200,
      onProgress: () => {},
      signal,
    })
  const speeds = await run()
  expect(speeds.received).toBe(1000)
  expect(speeds.upload).toBeGreaterThan(1000)
  expect(speeds.upload).toBeLessThanOrEqual(10_000)
  expect(await run()).toMatchObject({ received: 0, download: 0 })
  await expect(run(AbortSignal.timeout(100))).rejects.toThrow()
})
