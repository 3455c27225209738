// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { comesBack, openAny } from '../media-access'
import { useAttempts } from './attempt'
import { listDevices, openDevice } from './devices'
import { cpuInfo } from './processor'
import { loudness } from './sound-meter'
import { speedLevel, testSpeed } from './speed'

/**
 * The label defaults to the id, so tests can choose a device by the same word.
 */
const device = (kind: string, deviceId: string, groupId: string, label = deviceId) => ({
  kind,
  deviceId,
  groupId,
  label,
})

function pretend(mediaDevices: object) {
  // `configurable` lets the next test define the property again; without it the second call would
  // throw. Nothing takes the pretence back, so a test that needs devices sets its own.
  Object.defineProperty(navigator, 'mediaDevices', { configurable: true, value: mediaDevices })
}

test('each microphone is listed once, and the stored one is chosen', async () => {
  // `default` is dropped by its id. `headset` and `communications` share group `a`, of which the
  // first remains, and the camera is of another kind. That leaves `headset,built-in`.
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
  // Empties the very array that `enumerateDevices` hands out, as if everything had been unplugged.
  all.length = 0
  expect(await names('gone')).toEqual(['', undefined])
})

// `openDevice` runs up to its `getUserMedia` call before it returns, so `open` already is the
// resolver when the test uses it. The stream arrives after the abort: its track must be stopped,
// and the caller gets a rejection instead of a stream.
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

/** A computer with these cameras. One that is held, or refused, can't be opened. */
function pretendCameras(cameras: Record<string, 'free' | 'held' | 'refused'>, allowed = true) {
  // Ids of the cameras that were requested, in order. The caller gets this same array and watches
  // it grow.
  const asked: string[] = []
  const mediaDevices = {
    // Without permission a browser lists devices with blank ids and labels.
    enumerateDevices: async () =>
      Object.keys(cameras).map(id => device('videoinput', allowed ? id : '', '', allowed ? id : '')),
    async getUserMedia({ video }: { video: { deviceId?: string | { exact: string } } }) {
      const { deviceId } = video
      const [first = ''] = Object.keys(cameras)
      // A bare id is only a wish, as in browsers: an unknown one falls back to the first camera.
      // An `exact` id is taken literally, and fails with `NotFoundError` when there is no such
      // camera.
      const id = typeof deviceId === 'object' ? deviceId.exact : deviceId! in cameras ? deviceId! : first
      asked.push(id)
      const state = cameras[id]
      if (state === 'free') return { id, getTracks: () => [] }
      const names = { held: 'NotReadableError', refused: 'NotAllowedError' }
      throw Object.assign(new Error(id), { name: state ? names[state] : 'NotFoundError' })
    },
  }
  pretend(mediaDevices)
  vi.stubGlobal('MediaDevices', { prototype: mediaDevices })
  return asked
}
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

// The columns are title, cameras, wanted id, the id opened or the name of the error, and the
// number of requests. With `b` wanted and `a` and `b` held, it takes three requests to reach `c`.
// A refusal ends the search at once, since another camera would meet the same answer.
test.for<[string, Parameters<typeof pretendCameras>[0], ConstrainDOMString | undefined, string, number]>([
  ['the chosen one', { a: 'free', b: 'free' }, 'b', 'b', 1],
  ['another one, when the chosen one is held', { a: 'held', b: 'held', c: 'free' }, 'b', 'c', 3],
  ['another one, when the chosen one is gone', { a: 'free' }, 'b', 'a', 1],
  ['none, when all are held', { a: 'held', b: 'held' }, 'a', 'NotReadableError', 2],
  ['none after a refusal', { a: 'refused', b: 'free' }, 'a', 'NotAllowedError', 1],
  ['no other one in a check', { a: 'held', b: 'free' }, { exact: 'a' }, 'NotReadableError', 1],
])('of the cameras it opens %s', async ([, cameras, deviceId, opened, questions]) => {
  const asked = pretendCameras(cameras)
  const stream = openAny('video', deviceId ? { deviceId } : {})
  // Turns success and failure into one text, so that a single column can expect either.
  expect(
    await stream.then(
      ({ id }) => id,
      ({ name }) => name,
    ),
  ).toBe(opened)
  expect(asked).toHaveLength(questions)
})

test('a missing camera is looked for more and more seldom, until it opens or nobody misses it', async () => {
  vi.useFakeTimers()
  const cameras: Parameters<typeof pretendCameras>[0] = { a: 'held' }
  const asked = pretendCameras(cameras)
  let isMissed = true
  const look = () => comesBack('video', () => isMissed)
  const back = look()
  const looks = []
  // Steps of time, not moments: the looks are counted after 999, 1000, 7000, 15,000 and 75,000 ms.
  for (const time of [999, 1, 6000, 8000, 60_000]) {
    await vi.advanceTimersByTimeAsync(time)
    // One look at a single held camera makes two requests, hence the half.
    looks.push(asked.length / 2)
  }
  // The counts fit looks at 1, 3, 7 and 15 s, with doubling pauses, and then one every 10 s: six
  // more by 75 s.
  expect(looks).toEqual([0, 1, 3, 4, 10])
  cameras.a = 'free'
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await back).toBe(true)

  const given = look()
  // Nobody misses the camera any more, so the wait ends with `false` at its first look, although
  // the camera is free.
  isMissed = false
  await vi.advanceTimersByTimeAsync(1000)
  expect(await given).toBe(false)
})

test('nobody is asked again for a camera that is not allowed', async () => {
  vi.useFakeTimers()
  // The camera is free and would open if asked, so an empty list proves that no request was made,
  // not that one failed.
  const asked = pretendCameras({ a: 'free' }, false)
  let isMissed = true
  const back = comesBack('video', () => isMissed)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked).toEqual([])
  isMissed = false
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await back).toBe(false)
})

test('a step that was left while it looked for devices opens no camera', () => {
  // A placeholder until `setup` runs: `useAttempts` registers an unmount hook and therefore has to
  // be called inside a component.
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
  // The signal has ended before it is handed out, so `openDevice` throws before it touches a
  // camera.
  expect(begin().aborted).toBe(true)
})

// The first processor gains 50 busy and 50 idle, which is 50 %, the second only idle time, which
// is 0 %: the mean is 25. The app used 2 s of processor time in 10 s, or 20 % of one processor and
// 10 % of two.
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

// The plain mean of these samples would be 0; the mean of their squares is 0.25, whose root is
// 0.5.
test('loudness is the root of the mean square', () => {
  expect(loudness(Float32Array.of(0.5, -0.5, 0.5, -0.5))).toBe(0.5)
})

// Pairs on both sides of each limit: 256 and 512 already belong to the better level, which has the
// lower number.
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
  // Only the first request brings a file, 1000 bytes; all later ones fail. The first run therefore
  // receives 1000 and the second nothing.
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
  // The 500,000 bytes are reported after about 50 ms, which gives 10,000 KB/s at most. Waiting for
  // `send` to finish would take over 5 s and give about 100, so a value above 1000 shows that the
  // limit cut it off.
  expect(speeds.upload).toBeGreaterThan(1000)
  expect(speeds.upload).toBeLessThanOrEqual(10_000)
  expect(await run()).toMatchObject({ received: 0, download: 0 })
  // The caller's own signal ends first, at 100 ms, and must reject the run instead of yielding a
  // partial result.
  await expect(run(AbortSignal.timeout(100))).rejects.toThrow()
})
