/*
 * Checks what the student reads, and after how many seconds, for the different ways an upload can
 * end. The upload helper plays scripted server replies and a given bridge through uploadProgram
 * under fake timers, and returns the one alert with the last logged message. Three tables then
 * cover compiling, the uploader's end and bridges that lack a function or fail.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { IdeSession } from '#ide/gui/session/session'
import type { RobotBridge } from '../robot-bridge'
import { uploadProgram } from './upload-program'

/**
 * Hoisted because vi.mock calls are moved above the imports, where an ordinary constant would not
 * exist yet. The tests share this object, so upload sets the bridge and clears the logger anew on
 * each run.
 */
const page = vi.hoisted(() => ({
  idePage: { tracker: { logger: vi.fn() } },
  hostPage: { tavoLoginEnded: async () => 'T2' } as { arduino?: object; tavoLoginEnded(): Promise<string> },
}))
vi.mock('#ide/gui/page', () => page)
vi.mock('../follow-sketch', () => ({ writeSketch: () => 'void loop() {}' }))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Reply = object | Error

/** Presses "上传" and answers what the student reads in the end, and after how many seconds. */
async function upload(replies: Reply[], bridge: Partial<RobotBridge> | undefined) {
  page.hostPage.arduino = bridge
  page.idePage.tracker.logger.mockClear()
  const alerts: [text: string, seconds: number][] = []
  const started = Date.now()
  const cover: unknown[] = []
  const post = async () => {
    // The last reply is kept and repeated, so that polling can go on without end: with [job,
    // progress(1)] each question after the first gets status 1.
    const reply = replies.length > 1 ? replies.shift()! : replies[0]!
    // A status at the top level marks a failed request, such as { status: 401 }, and rejects;
    // progress replies carry theirs inside data and pass.
    if (reply instanceof Error || 'status' in reply) throw reply
    return reply
  }
  void uploadProgram({
    http: { post },
    store: { getState: () => ({ scratchGui: { port: 'COM3', token: 'T' } }), dispatch() {} },
    layers: { customAlert: (text: string) => alerts.push([text, Math.round((Date.now() - started) / 1000)]) },
    handleLoading: (...shown: unknown[]) => cover.push(shown),
  } as unknown as IdeSession)
  // Longer than the 120 seconds for compiling and the 30 for uploading together, so that both time
  // limits can run out before the checks.
  await vi.advanceTimersByTimeAsync(200_000)
  expect(cover.at(-1)).toEqual([false])
  expect(alerts).toHaveLength(1)
  const { message } = page.idePage.tracker.logger.mock.lastCall![0]
  return { alert: alerts[0]![0], seconds: alerts[0]![1], message }
}

const job = { code: 0, data: { file_id: '1' } }
const progress = (status: unknown, result?: string) => ({ code: 0, data: { status, result } })
/**
 * Base64, because compile passes the result through atob. The status is text here and a number in
 * other replies, as both must work.
 */
const done = progress('2', btoa(':00000001FF'))
const writeFile: RobotBridge['writeFile'] = (_path, _text, written) => written()
const brokenCode = '编译出错，请检查代码后重试'

// Questions go out every 2 seconds: with [job, progress(1), progress(3)] the program is still
// compiling at 2 and has failed at 4.
test.for<[string, Reply[], string, seconds: number]>([
  ['no network', [new Error('offline')], '编译失败，请检查网络及代码后，再重试', 0],
  ['a refusal', [{ code: 1 }], '编译失败，请检查代码后重试', 0],
  [
    'a refusal after the student has signed in again',
    [{ status: 401 }, { code: 1 }],
    '编译失败，请检查代码后重试',
    0,
  ],
  ['no job', [{ code: 0, data: {} }], brokenCode, 0],
  ['a wrong program', [job, progress(1), progress(3)], brokenCode, 4],
  ['no answer about the job', [job, new Error('offline')], brokenCode, 2],
  ['a job without an end', [job, progress(1)], brokenCode, 120],
])('compiling ends with %s', async ([, replies, alert, seconds]) => {
  expect(await upload(replies, { writeFile })).toMatchObject({ alert, seconds })
})

const portFailed = '上传失败，串口COM3不可用，请换个串口试试'
const wire = '代码上传失败，请检查连线后重试'
const silent = 'avrdude error: programmer is not responding'
const closing = 'avrdude done.  Thank you.'

// The first question, at 2 seconds, finds the program compiled. Without an exit code complete is
// not called, and the uploader's limit of 30 seconds comes on top, which gives 32.
test.for<[string, pieces: string[], exitCode: number | undefined, string, seconds: number, message: string]>([
  ['all went well', [closing], 0, '上传成功，可以启动小机器人了', 2, '上传Rovik成功：'],
  ['it answered late', [silent, closing], 0, '上传成功，可以启动小机器人了', 2, '上传Rovik成功：'],
  ['no port', ["avrdude: can't open device", closing], 1, portFailed, 2, '串口不可用'],
  ['no port for a newer one', ['cannot open port', closing], 1, portFailed, 2, '串口不可用'],
  ['no permission', ['cannot open port: Permission denied', closing], 1, portFailed, 2, '上传程序无权限'],
  ['a wrong byte', ['verification mismatch', closing], 1, wire, 2, '上传Rovik失败'],
  ['a silent board', [silent], undefined, portFailed, 32, '串口不可用'],
  ['no end', ['Writing'], undefined, '上传失败，请检查连线后再重试', 32, '上传Rovik超时'],
])('the uploader ends with %s', async ([, pieces, exitCode, alert, seconds, message]) => {
  const uploadHex: RobotBridge['uploadHex'] = (_port, progress, _message, complete) => {
    for (const piece of pieces) progress(piece)
    if (exitCode !== undefined) complete(exitCode)
  }
  const end = await upload([job, done], { writeFile, uploadHex })
  expect(end).toMatchObject({ alert, seconds })
  expect(end.message).toContain(message)
})

test.for<[string, Partial<RobotBridge> | undefined]>([
  ['no bridge', undefined],
  ['a file that cannot be written', { writeFile: (_path, _text, _done, fail) => fail(new Error('full')) }],
  ['no upload', { writeFile }],
  [
    'an uploader that does not start',
    { writeFile, uploadHex: (...[, , , , fail]) => fail(new Error('none')) },
  ],
])('there is %s', async ([, bridge]) => {
  expect((await upload([job, done], bridge)).alert).toBe(wire)
})
