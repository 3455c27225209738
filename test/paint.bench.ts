import { closeSharedBrowser, sharedBrowser } from '#test/harness/browser'
import type { PaintSpeed } from './pages/paint-speed'

declare const speed: PaintSpeed

const measured: { name: string; run: () => ReturnType<PaintSpeed[keyof PaintSpeed]>; limit: number }[] = [
  {
    name: 'an undo entry with a photo on the painted board, against a copy of its pixels',
    run: () => speed.entryOfBitmap(),
    limit: 3,
  },
  {
    name: 'an undo entry with a photo in a vector drawing, against a copy of its pixels',
    run: () => speed.entryOfVector(),
    limit: 3,
  },
]

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!

export default async function bench(): Promise<{ name: string; ratio: number; limit: number }[]> {
  const browser = await sharedBrowser()
  const page = await browser.newPage()
  await page.goto('http://127.0.0.1/test/pages/paint-speed.html', { waitUntil: 'load' })
  const rows = []
  for (const { name, run, limit } of measured) {
    const times = await page.evaluate(run)
    const ratio = median(times.map(({ ours }) => ours)) / median(times.map(({ bare }) => bare))
    rows.push({ name, ratio, limit })
  }
  await closeSharedBrowser()
  return rows
}
