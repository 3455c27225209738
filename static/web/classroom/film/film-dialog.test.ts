// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { $Ajax } from '../../shell/server-api'
import { $preview, holdPlayer, preview } from './film-dialog'

test('a video whose address comes when the class has gone on stays away', async () => {
  const answers: ((reply: object) => void)[] = []
  vi.spyOn($Ajax, 'GetVideoUrl').mockImplementation(() => new Promise(done => answers.push(done)))
  const item = { type: 'VIDEO', id: 1, pauses: null }
  const init = vi.fn()
  const shown = [$preview.show(item)]
  // show() waits a tick before it asks for the address, so answers[0] does not exist earlier.
  await nextTick()
  // Closing raises the counter that show() compares after the address has come, so the late answer
  // is dropped.
  $preview.close()
  answers[0]!({ video_hls: 'a.m3u8' })
  await shown[0]
  expect(preview.previewDig).toBe(false)

  shown.push($preview.show(item))
  await nextTick()
  answers[1]!({ video_hls: 'a.m3u8' })
  // The player is handed over before show() goes on, since its next steps wait for promises. It
  // then gets an empty list for the null pauses.
  holdPlayer({ init })
  await shown[1]
  expect(init).toHaveBeenCalledWith([], false, 0)
  expect(preview).toMatchObject({ previewDig: true, data: { url: 'a.m3u8' } })
})
