// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { createApp } from 'vue'
import { useFullScreen } from './use-full-screen'

test('where the system has no full screen, as in a tablet’s web view, a player still fills the page', async () => {
  // jsdom has no requestFullscreen, so it can play the part of such a web view.
  expect('requestFullscreen' in document.documentElement).toBe(false)
  let player!: ReturnType<typeof useFullScreen>
  const page = createApp({
    setup() {
      player = useFullScreen()
      return () => null
    },
  })
  page.mount(document.createElement('div'))
  for (const fills of [true, false]) {
    await player.switchScreen()
    // No fullscreenchange event comes here, so the status has to follow from the calls themselves.
    expect(player.screenStatus.value).toBe(fills)
  }
})
