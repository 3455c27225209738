/*
 * Measures how much longer a drag of the pointer takes on a slide that already carries 2,000 lines
 * than on an empty one. `bench` opens the page and runs `measure` inside it three times; the ratio
 * of the last two medians is what it returns, next to the limit of 2.
 */
import type { BoardEntry } from '#common/school/slide-board'
import { closeSharedBrowser, sharedBrowser } from '#test/harness/browser'
import type { SlideBoardPage } from './pages/slide-board'

declare const slideBoard: SlideBoardPage

/** Time that each further segment of a line takes, in ms. */
async function measure(strokes: number): Promise<number> {
  const line = (index: number): BoardEntry => ({
    method: 'drawLine',
    color: '#ef476f',
    size: 5,
    params: Array.from({ length: 20 }, (_, piece) => {
      const [x, y] = [(index * 37) % 900, ((index * 61) % 500) + piece * 2]
      return {
        begin_point: { x: x + piece * 4, y },
        controlPoint: { x: x + piece * 4 + 2, y: y + 4 },
        endPoint: { x: x + piece * 4 + 4, y: y + 2 },
      }
    }),
  })
  const own = Array.from({ length: strokes }, (_, index) => line(index))
  // Splits the strokes evenly over both lists: 2,000 become 1,000 for the teacher and 1,000 of
  // one's own.
  await slideBoard.show({ teacher: own.slice(0, strokes / 2), own: own.slice(strokes / 2) })
  const cover = document.getElementById('cover') as HTMLCanvasElement
  // Events made by script belong to no active pointer, for which the real method would throw.
  cover.setPointerCapture = () => {}
  const { left, top } = cover.getBoundingClientRect()
  const point = (type: string, x: number, y: number) =>
    cover.dispatchEvent(new PointerEvent(type, { clientX: left + x, clientY: top + y, button: 0 }))
  const times: number[] = []
  for (let round = 0; round < 30; round++) {
    point('pointerdown', 100, 100)
    const start = performance.now()
    for (let move = 0; move < 200; move++) {
      point('pointermove', 100 + move * 3, 100 + (move % 40) * 5)
      await null
    }
    times.push(performance.now() - start)
    point('pointerup', 700, 300)
    await new Promise(requestAnimationFrame)
  }
  // Index 15 of 30 sorted times is the upper middle one, so a few slow rounds change nothing.
  return times.sort((a, b) => a - b)[15]!
}

export default async function bench(): Promise<{ name: string; ratio: number; limit: number }[]> {
  const browser = await sharedBrowser()
  const page = await browser.newPage()
  await page.goto('http://127.0.0.1/test/pages/slide-board.html', { waitUntil: 'load' })
  // Its result is dropped: this run lets the page's code warm up before anything counts.
  await page.evaluate(measure, 0)
  const empty = await page.evaluate(measure, 0)
  const full = await page.evaluate(measure, 2000)
  await closeSharedBrowser()
  const name = 'a segment drawn on a slide with 2,000 strokes, against one on an empty slide'
  return [{ name, ratio: full / empty, limit: 2 }]
}
