// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { idePage } from '../page'
import type { IdeSession } from '../session/session'
import { SessionContext } from '../session/use-session'
import { SpeechInput } from './SpeechInput'

// React reads this flag to learn that updates run under act; without it, act warns that the
// environment is not set up for it.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

beforeEach(() => {
  // The seconds of a recording pass only when wait advances them, so the limit of 15 costs no real
  // time.
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
  // The bridge hangs on the shared page object, so one left behind would reach the next test.
  delete idePage.tavomi
})

/** The speech input in the tablet app, whose recogniser is the test's. */
async function onTablet() {
  const speech = { start: vi.fn(), stop: vi.fn() }
  idePage.tavomi = { SpeechRecognizerManager: speech }
  const onSpeechTexted = vi.fn()
  const box = document.body.appendChild(document.createElement('div'))
  const root = createRoot(box)
  // An empty api is enough: with a bridge present, recogniser returns before it reads anything
  // from the api.
  const session = { api: {} } as unknown as IdeSession
  await act(async () =>
    root.render(
      <SessionContext value={session}>
        <SpeechInput onSpeechTexted={onSpeechTexted} />
      </SessionContext>,
    ),
  )
  const state = () => [
    box.querySelector('output')!.textContent,
    ...[...box.querySelectorAll('button')].map(({ title }) => title),
  ]
  const press = (title: string) =>
    act(async () => box.querySelector<HTMLElement>(`[title=${title}]`)!.click())
  const wait = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000))
  const hear = (text?: string) =>
    act(async () => {
      // The newest start counts, so after a restart the answer goes to the current recording and
      // not to the first.
      const [onResult, onError] = speech.start.mock.lastCall!
      // Compared with undefined because an empty text is a result too: hear('') plays a silence,
      // hear() a failure.
      if (text === undefined) onError()
      else onResult(text)
    })
  return { speech, onSpeechTexted, root, state, press, wait, hear }
}

test('idle, recording, recognising, and a text, a silence or a failure', async () => {
  const { speech, onSpeechTexted, state, press, wait, hear } = await onTablet()
  expect(state()).toEqual(['点击开始', '开始录音'])
  await press('开始录音')
  expect(state()).toEqual(['0/15', '结束录音'])
  await wait(2)
  expect(state()).toEqual(['2/15', '结束录音'])
  await press('结束录音')
  expect(state()).toEqual(['识别中...'])
  expect(speech.stop).toHaveBeenCalledOnce()
  await hear('你好。')
  expect(state()).toEqual(['你好。', '重新录音', '提交'])

  // It ends by itself after 15 seconds, or when the app has heard enough.
  await press('重新录音')
  expect(state()).toEqual(['点击开始', '开始录音'])
  await press('开始录音')
  await wait(15)
  expect(state()).toEqual(['识别中...'])
  await hear('')
  expect(state()).toEqual(['识别内容为空', '重新录音', '提交'])
  await press('提交')
  await press('重新录音')
  await press('开始录音')
  // The failure arrives while the recording still runs, with no press on stop before it.
  await hear()
  expect(state()).toEqual(['识别异常', '重新录音', '提交'])
  await press('提交')
  // The silence is handed over as status 1 with an empty text; only the failure gives 2 and null.
  expect(onSpeechTexted.mock.calls).toEqual([
    [1, ''],
    [2, null],
  ])
})

test('an input that goes takes its recording along', async () => {
  const { speech, root, press, wait } = await onTablet()
  await press('开始录音')
  await act(async () => root.unmount())
  expect(speech.stop).toHaveBeenCalledOnce()
  // Twenty seconds lie beyond the limit of 15, so a timer that outlived the input would call stop
  // a second time.
  await wait(20)
  expect(speech.stop).toHaveBeenCalledOnce()
})
