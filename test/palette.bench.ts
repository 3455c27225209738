/*
 * Times how long a flyout takes to show a changed toolbox, with recycling off and then on, in one
 * page of the shared browser. It returns the second median divided by the first, with 0.33 as the
 * limit.
 */
import { closeSharedBrowser, sharedBrowser } from './harness/browser'

/** Another sprite's palette against the first one. */
export default async () => {
  const browser = await sharedBrowser()
  const page = await browser.newPage()
  await page.goto('http://127.0.0.1/test/pages/blocks.html')
  await page.waitForSelector('.blocklyToolboxFlyout .blocklyDraggable')
  // The script is a string, so it runs inside the page. Index 4 of nine sorted times is the
  // median, which one slow turn cannot move.
  const ratio = (await page.evaluate(`(async () => {
    const { workspace, makeToolboxXml } = blocksPage
    const median = async (name, keep) => {
      const times = []
      for (let turn = 0; turn < 9; turn++) {
        workspace.getFlyout().setRecyclingEnabled(keep)
        const start = performance.now()
        workspace.updateToolbox(makeToolboxXml(false, name + turn))
        workspace.getFlyout().drawWhile()
        times.push(performance.now() - start)
        await new Promise(done => setTimeout(done, 30))
      }
      return times.sort((a, b) => a - b)[4]
    }
    const first = await median('first', false)
    return (await median('next', true)) / first
  })()`)) as number
  await page.close()
  await closeSharedBrowser()
  return [{ name: "another sprite's palette, against the first", ratio, limit: 0.33 }]
}
