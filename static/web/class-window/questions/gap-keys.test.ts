// @vitest-environment jsdom
import { afterEach, expect, test } from 'vitest'
import { createApp, h, nextTick, useTemplateRef } from 'vue'
import LoadingCover from '../../shell/services/LoadingCover.vue'
import { $vloading } from '../../shell/services/loading-cover'
import { useGapKeys } from './gap-keys'

const page = document.body
afterEach(() => page.replaceChildren())

const Gaps = {
  setup() {
    useGapKeys(useTemplateRef<HTMLElement>('text'), () => {})
    return () => h('p', { ref: 'text' }, h('input'))
  },
}

test.each([
  ['half typed keeps', 'hel', true],
  ['that was sent leaves', '', false],
])('a line of the chat %s the keyboard when a question comes', async (_what, line, stays) => {
  const chat = page.appendChild(document.createElement('textarea'))
  chat.value = line
  chat.focus()
  const app = createApp(() => [h(Gaps), h(LoadingCover)])
  // The place must be in the document, since an element outside it can't take the focus. The chat
  // has the focus before this, because the gap decides on arrival whether to take it.
  app.mount(page.appendChild(document.createElement('div')))
  expect(document.activeElement === chat).toBe(stays)
  chat.focus()
  // The shared cover comes first: it leaves the focus in the chat, whereas the other takes it, and
  // nothing in the loop gives it back.
  for (const isShared of [true, false]) {
    $vloading.show('', isShared)
    await nextTick()
    expect(document.activeElement === chat).toBe(isShared)
    $vloading.hide()
    await nextTick()
  }
  app.unmount()
})
