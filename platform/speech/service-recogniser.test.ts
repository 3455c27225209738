/*
 * Drives the recogniser with a faked `openMicrophone` and a faked `send`, while the rest of the
 * microphone module stays real. The constructor opens the microphone at once, so a test sets what
 * `open` does before it calls `recogniser()`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ServiceRecogniser, type SpeechRequest } from './service-recogniser'

/**
 * `vi.mock` is lifted above the imports, so what its factory uses has to be made as early.
 */
const microphone = vi.hoisted(() => ({ open: vi.fn() }))
vi.mock('#common/microphone', async original => ({
  ...(await original<object>()),
  openMicrophone: microphone.open,
}))

beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}))
afterEach(() => void vi.restoreAllMocks())

/**
 * The fake microphone delivers no block, so recordings are empty and need neither `resample` nor
 * `AudioBuffer`, which Node.js lacks.
 */
function recogniser(reply: unknown = { data: '' }) {
  const send = vi.fn(async (_: SpeechRequest) => reply as { data?: unknown })
  const tell = vi.fn()
  const made = new ServiceRecogniser({ context: undefined, send, tell, resample: async buffer => buffer })
  // `listen` runs up to its wait before it returns, so `stop` already finds the `#finish` of this
  // recording.
  const record = async () => {
    const text = made.listen()
    made.stop()
    return text
  }
  return { made, send, tell, record }
}

// Only a full stop at the very end is dropped. Missing data counts as an empty text, but data that
// is no string, or no reply, fails: here `undefined`.
test.for([
  [{ data: '你好。你叫什么名字？' }, '你好。你叫什么名字？'],
  [{ data: '你好。再见。' }, '你好。再见'],
  [{ data: '' }, ''],
  [{ code: 0 }, ''],
  [{ data: { error: 'no' } }, undefined],
  [null, undefined],
] as const)('%j', async ([reply, text]) => {
  microphone.open.mockResolvedValue({ stream: { active: true }, sampleRate: 48_000 })
  const { record, send } = recogniser(reply)
  // Gives the opening microphone a head start, since the recording ends at once and needs it by
  // then.
  await Promise.resolve()
  await expect(record().catch(() => undefined)).resolves.toBe(text)
  // Stopped at once, and sent all the same: a file without samples.
  const { audio, ...rest } = send.mock.calls[0]![0]
  expect(Buffer.from(audio, 'base64').length).toBe(44)
  expect(rest).toEqual({ method: 'iat', x_params: { engine_type: 'sms16k', aue: 'raw' } })
})

test('a microphone that is still opening is waited for, until the recording ends', async () => {
  let open = (_: object) => {}
  microphone.open.mockReset().mockImplementation(() => new Promise(resolve => (open = resolve)))
  const { made, tell } = recogniser({ data: '你好。' })
  const text = made.listen()
  open({ stream: { active: true }, sampleRate: 48_000 })
  await new Promise(done => setTimeout(done))
  made.stop()
  expect(await text).toBe('你好')
  expect(tell).not.toHaveBeenCalled()
})

test('without a microphone the student is told and asked again, one request at a time', async () => {
  let refuse = (_: Error) => {}
  microphone.open.mockReset().mockImplementation(() => new Promise((_, reject) => (refuse = reject)))
  const { made, record, send, tell } = recogniser()
  await expect(record()).rejects.toThrow()
  expect(tell.mock.calls).toEqual([['语音积木需使用麦克风，请检查麦克风是否正常']])
  // The microphone was still being asked for, so `#open` returned the pending request instead of
  // making a second.
  expect([microphone.open.mock.calls.length, send.mock.calls.length]).toEqual([1, 0])
  refuse(new Error('no'))
  await new Promise(done => setTimeout(done))
  void made.listen()
  expect(microphone.open).toHaveBeenCalledTimes(2)
  // Refused again while it records.
  refuse(new Error('no'))
  await new Promise(done => setTimeout(done))
  // The second message came from `listen` itself; a refusal of the request that it made adds none.
  expect(tell).toHaveBeenCalledTimes(2)
})
