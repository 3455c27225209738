// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import VoiceRecorder from './VoiceRecorder.vue'

afterEach(() => vi.unstubAllGlobals())

test('a recording that was ended before the microphone came never begins', async () => {
  const end = vi.fn()
  const record = vi.fn()
  let give = (_stream: object) => {}
  // The promise stays open until the test calls give, so the student can press again while the
  // microphone is still awaited.
  const getUserMedia = () => new Promise<object>(done => (give = done))
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } })
  vi.stubGlobal(
    'MediaRecorder',
    class {
      start = record
    },
  )
  const root = document.createElement('div')
  createApp(VoiceRecorder).mount(root)
  const press = async (title: string) => {
    root.querySelector<HTMLElement>(`[title=${title}]`)!.click()
    await nextTick()
  }

  await press('点击说话')
  await press('点击发送')
  give({ getTracks: () => [{ stop: end }] })
  // Waiting for the track to be stopped shows that the late stream has been dealt with; only then
  // does the missing start mean anything.
  await vi.waitFor(() => expect(end).toHaveBeenCalled())
  expect(record).not.toHaveBeenCalled()

  // A new press asks anew, and give now belongs to that second request.
  await press('点击说话')
  give({ getTracks: () => [] })
  await vi.waitFor(() => expect(record).toHaveBeenCalled())
})
