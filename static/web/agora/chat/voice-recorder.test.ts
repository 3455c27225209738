// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { openClass } from '../use-class'
import VoiceRecorder from './VoiceRecorder.vue'

afterEach(() => vi.unstubAllGlobals())

test('a recording that was ended before the microphone came never begins', async () => {
  const [end, onReturnAudio] = [vi.fn(), vi.fn()]
  // Stays undefined until the recorder asks for the microphone, which is what the first waitFor
  // below waits for.
  let give: ((stream: object) => void) | undefined
  const getUserMedia = () => new Promise<object>(done => (give = done))
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } })
  openClass.value = { chat: { notes: new Set() } } as never
  const root = document.createElement('div')
  createApp(VoiceRecorder, { onReturnAudio }).mount(root)
  // The button is found by its title, which changes with the state, so the page must be updated
  // before the next press.
  const press = async (title: string) => {
    root.querySelector<HTMLElement>(`[title=${title}]`)!.click()
    await nextTick()
  }

  await press('点击说话')
  await vi.waitFor(() => expect(give).toBeDefined())
  await press('点击发送')
  // The stream comes only after the recording was ended: its track must be stopped at once, and no
  // audio handed on.
  give!({ getTracks: () => [{ stop: end }] })
  await vi.waitFor(() => expect(end).toHaveBeenCalled())
  expect(root.querySelector('[title=点击说话]')).not.toBeNull()
  expect(onReturnAudio).not.toHaveBeenCalled()
})
