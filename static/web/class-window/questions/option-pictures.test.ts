// @vitest-environment jsdom
import { beforeAll, expect, test } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import { guardSecondPress } from '#common/second-press'
import { viewer } from '../../shell/services/picture-viewer'
import { opensPictures } from './loads-picture'
import OptionPictures from './OptionPictures.vue'

// Registered once for the whole document, before anything is mounted, so the guard stands above
// each row's app.
beforeAll(guardSecondPress)

// Every row starts with option 0 chosen and presses at option 1. The last column is the choice
// expected once the double press is over.
test.each([
  ['the picture shows it large, and leaves the answer as it was', '.picture', true, [0]],
  ['the letter beside it counts once', 'b', true, [0, 1]],
  ['a picture that does not open counts once', '.picture', false, [0, 1]],
])('a double press on %s', async (_what, place, opens, answer) => {
  // The viewer is shared by all rows, and the first one leaves it open.
  viewer.previewPicVisible = false
  const chosen = ref([0])
  const props = {
    question: { id: 1, answer: { options: [{ pic_url: 'a.png' }, { pic_url: 'b.png' }] } },
    // Picking toggles: from [0], option 1 gives [0, 1], and a second pick gives [0] again. A
    // double press that counted twice would therefore miss the [0, 1] of the last two rows.
    onPick: (option: number) => {
      const others = chosen.value.filter(other => other !== option)
      chosen.value = others.length < chosen.value.length ? others : [...others, option]
    },
    onRestore: (before: number[]) => (chosen.value = before),
  }
  const app = createApp(() => h(OptionPictures, { ...props, chosen: chosen.value }))
  app.provide(opensPictures, opens)
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  const pressed = root.querySelectorAll(place)[1]!
  for (const [kind, detail] of [
    ['click', 1],
    ['click', 2],
    ['dblclick', 2],
  ] as const) {
    pressed.dispatchEvent(new MouseEvent(kind, { detail, bubbles: true }))
    await nextTick()
  }
  expect([chosen.value, viewer.previewPicVisible]).toEqual([answer, opens && place === '.picture'])
  app.unmount()
})
