/*
 * Has the page compare drawings with what the board makes of them, and judges the counts of
 * painted and of differing pixels here. Files, typed text and a drawing with foreign parts are all
 * held to about 2% of difference. A count of differences means nothing for an empty picture, so
 * each check also fails when nothing was painted.
 */
import { expect, test } from '#test/harness/test'
import type { VectorsPage } from './pages/paint-vectors'

declare const vectors: VectorsPage

test('vectors look the same on the stage once they have been on the board', async ({ open }) => {
  const page = await open('test/pages/paint-vectors.html')
  const files = await page.evaluate(async () => {
    const found: [name: string, different: number][] = []
    for (const [name, file] of Object.entries(vectors.svgFiles)) {
      const { painted, different } = await vectors.compare(file)
      // With nothing painted, 0 / 0 would be NaN, which is not greater than 0.02 and would pass; 1
      // makes such a file fail.
      found.push([name, painted ? different / painted : 1])
    }
    return found
  })
  // An empty list of files would satisfy the next check.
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

test('a foreign drawing stands on the board and runs nothing', async ({ open }) => {
  const page = await open('test/pages/paint-vectors.html')
  // Filled from after the page has opened and before the drawing is handed over, so requests that
  // the drawing causes are among them.
  const asked: string[] = []
  page.on('request', request => asked.push(request.url()))
  // Without its prefix the frame would be one of the page, and the soft shapes give it the time to load.
  const soft = '<s:circle cx="60" cy="40" r="30" fill="#dc2626" filter="url(#soft)"/>'
  const { painted, different } = await page.evaluate(
    file => vectors.compare(file),
    `<s:svg xmlns="http://www.w3.org/1999/xhtml" xmlns:s="http://www.w3.org/2000/svg"
      xmlns:svg="http://www.w3.org/2000/svg" width="120" height="80" viewBox="0 0 120 80">
      <s:filter id="soft"><s:feGaussianBlur stdDeviation="2"/></s:filter>
      <svg:iframe srcdoc="&lt;script src='/foreign.js'>&lt;/script>"/>${soft.repeat(12)}
      <s:image href="data:image/png;base64,AA==" data-paper-data='{"address":"/foreign.png"}'/></s:svg>`,
  )
  expect(painted).toBeGreaterThan(1000)
  expect(different).toBeLessThan(painted / 50)
  expect(asked.filter(address => address.includes('/foreign.'))).toEqual([])
})
