/*
 * Mounts the whiteboard canvas alone and puts `slideBoard` on the global object: lists given to
 * `show` flow through reactive state into the canvas, and strokes it returns collect in `drawn`.
 */
import { createApp, h, nextTick, shallowReactive } from 'vue'
import type { BoardEntry } from '#common/school/slide-board'
import SlideCanvas from '#web/agora/whiteboard/SlideCanvas.vue'

export interface SlideBoardPage {
  /** Shows these lists, and answers when they are painted. */
  show(lists: { teacher?: BoardEntry[]; own?: BoardEntry[] }): Promise<void>
  /** What has been drawn here. */
  drawn: BoardEntry[]
}

const shown = shallowReactive({ teacher: [] as BoardEntry[], own: [] as BoardEntry[] })
const slideBoard: SlideBoardPage = {
  drawn: [],
  show(lists) {
    // A list left out of the call keeps its earlier value.
    Object.assign(shown, lists)
    return nextTick()
  },
}
Object.assign(globalThis, { slideBoard })

createApp({
  render: () =>
    h(SlideCanvas, {
      ...shown,
      width: 1000,
      height: 562,
      drawable: true,
      helpers: {},
      onReturnStroke: (entry: BoardEntry) => void slideBoard.drawn.push(entry),
    }),
}).mount('#app')
