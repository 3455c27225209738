import { expect, test } from '#test/harness/test'
import type { VectorsPage } from './pages/paint-vectors'

declare const vectors: VectorsPage

test('vectors look the same on the stage once they have been on the board', async ({ open }) => {
  const page = await open('test/pages/paint-vectors.html')
  const files = await page.evaluate(async () => {
    const found: [name: string, different: number][] = []
    for (const [name, file] of Object.entries(vectors.svgFiles)) {
      const { painted, different } = await vectors.compare(file)
      found.push([name, painted ? different / painted : 1])
    }
    return found
  })
  expect(files.length).toBeGreaterThan(20)
  expect(files.filter(([, different]) => different > 0.02)).toEqual([])

  // Spaces, letters that reach below the line, and those of another writing.
  for (const text of ['  Gypsy   jug\nQ yes ', '你好 jpg']) {
    const { painted, different, again } = await page.evaluate(typed => vectors.typed(typed), text)
    expect(again).toBe(text)
    expect(painted).toBeGreaterThan(1000)
    expect(different).toBeLessThan(painted / 50)
  }
})
