/*
 * Compiles the sketch on the server and flashes the result to the robot through the bridge.
 * uploadProgram calls compile, which sends the sketch and polls for the result, then flash, which
 * must write the program to a file before it starts the uploader. Expected failures are thrown as
 * an Outcome, the same type that a finished upload returns, so that both are logged and shown in
 * one place.
 */
import { errorText, record } from '#ide/gui/log'
import { idePage } from '#ide/gui/page'
import type { Wrapped } from '#ide/gui/server/ide-api'
import type { IdeSession } from '#ide/gui/session/session'
import { signedIn } from '#ide/gui/session/signed-in'
import { writeSketch } from '../follow-sketch'
import { robotBridge } from '../robot-bridge'
import { robotGui } from '../store'
import { type Outcome, uploadOutcome } from './outcome'

type Stage = 'rovik_compile' | 'rovik_upload_hex'

function note(stage: Stage, message: string, code: 0 | 1 = 0): void {
  const entry = record(stage, ['rovik'], message)
  idePage.tracker?.logger({ ...entry, sub_event_id: 'rovik', code })
}

const failed = (alert: string, message: string, code: 0 | 1 = 1): Outcome => ({ alert, message, code })
const compileFailed = '编译出错，请检查代码后重试'
const uploadFailed = '代码上传失败，请检查连线后重试'

const pollPause = 2000
const compileLimit = 120_000
const uploadLimit = 30_000

/** Has the service compile the program. Fails with an `Outcome`. */
async function compile(session: IdeSession, sketch: string): Promise<string> {
  const { http, store } = session
  const send = (token: string) => {
    const form = new FormData()
    form.append('token', token)
    form.append('file', sketch)
    return http.post<Wrapped<{ file_id?: string }>>('arduino/upload', form)
  }
  const reply = await signedIn(session, send).catch(() => {
    const text = '编译失败，请检查网络及代码后，再重试'
    throw failed(text, text)
  })
  if (reply?.code !== 0) throw failed('编译失败，请检查代码后重试', '编译失败，请检查代码后重试,server error')
  const file_id = reply.data?.file_id
  if (!file_id) throw failed(compileFailed, '后台编译失败，未生成file_id')

  // Read only after signedIn has settled, so that a token stored during a new sign-in is the one
  // used for polling.
  const { token } = store.getState().scratchGui
  const ask = () =>
    http.post<{ data: { status: number | string; result?: string } }>('arduino/progress', { token, file_id })
  let polling: ReturnType<typeof setInterval> | undefined
  let limit: ReturnType<typeof setTimeout> | undefined
  return new Promise<string>((done, fail) => {
    // Covers a failed request and also a throw while the answer is read, such as atob refusing
    // text that is not base64, which would otherwise be an unhandled rejection.
    const noAnswer = () => fail(failed(compileFailed, '获取编译结果接口失败，请重试'))
    // On schedule, whether or not the last question is answered; only the first final answer counts.
    polling = setInterval(
      () =>
        ask()
          .then(({ data }) => {
            // The status may come as 1 or '1'. While it is 1 the polling goes on, 2 brings the
            // program, and anything else, NaN included, is a failure.
            const status = Number(data.status)
            if (status === 2) done(atob(data.result ?? ''))
            else if (status !== 1) fail(failed(compileFailed, '后台编译失败,请检查积木代码', 0))
          }, noAnswer)
          .catch(noAnswer),
      pollPause,
    )
    limit = setTimeout(() => fail(failed(compileFailed, '后台编译超时')), compileLimit)
  }).finally(() => {
    // Settling the promise does not stop the timers; without this the questions would go on every
    // two seconds.
    clearInterval(polling)
    clearTimeout(limit)
  })
}

/** Writes the compiled program to the robot. Fails with an `Outcome` when that cannot even begin. */
async function flash(program: string, port: string, cost: () => number): Promise<Outcome> {
  const { HEX_FILE = '', writeFile, uploadHex } = robotBridge() ?? {}
  if (!writeFile) throw failed(uploadFailed, '缺少写文件接口，编译结果未能成功写文件', 0)
  await new Promise<void>((done, fail) => writeFile(HEX_FILE, program, done, fail)).catch(() => {
    throw failed(uploadFailed, '有写文件接口，编译结果写失败')
  })
  if (!uploadHex) throw failed(uploadFailed, '编译结果写成功，缺少烧程序接口', 0)
  note('rovik_upload_hex', '程序开始上传Rovik...')
  let output = ''
  let limit: ReturnType<typeof setTimeout> | undefined
  const exitCode = await new Promise<number | undefined>((done, fail) => {
    // Resolves with undefined instead of failing, so that uploadOutcome can still find the cause
    // in the output gathered so far. An exit code that arrives later has no effect.
    limit = setTimeout(done, uploadLimit, undefined)
    uploadHex(
      port,
      piece => {
        output += piece
      },
      message => note('rovik_upload_hex', `开始上传Rovik：${message}`),
      done,
      error => fail(failed(uploadFailed, `上传程序无法启动：${errorText(error)}`)),
    )
  }).finally(() => clearTimeout(limit))
  return uploadOutcome({ port, output, exitCode }, cost())
}

/** Compiles what the blocks say and puts it on the robot; tells the student how that has ended. */
export async function uploadProgram(session: IdeSession): Promise<void> {
  const { layers, store, handleLoading } = session
  // Taken once: a port chosen during compiling does not change where this upload goes.
  const { port } = robotGui(store)
  if (!port) return layers.customAlert('请先连接设备')
  const sketch = writeSketch(session)
  note('rovik_compile', `c code:\n${sketch}`)
  handleLoading(true, '代码编译中')
  const started = Date.now()
  const cost = () => Date.now() - started
  // Moves on only after compiling has succeeded, so that the final note is filed under the stage
  // in which the run ended.
  let stage: Stage = 'rovik_compile'
  const outcome = await compile(session, sketch)
    .then(program => {
      note(stage, `后台编译成功，耗时：${cost()}`)
      stage = 'rovik_upload_hex'
      handleLoading(true, '代码上传中')
      return flash(program, port, cost)
    })
    .catch((failure: Outcome) => failure)
  handleLoading(false)
  note(stage, outcome.message, outcome.code)
  layers.customAlert(outcome.alert)
}
