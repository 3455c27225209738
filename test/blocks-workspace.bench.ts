/*
 * Measures how much longer the editor takes than bare Blockly to draw one large document. The page
 * builds the XML once, then loads it seven times each way in alternation, and the two medians give
 * a ratio. A ratio carries over between fast and slow machines better than milliseconds would.
 */
import { closeSharedBrowser, sharedBrowser } from './harness/browser'
import { projectOpen } from './harness/class-ide'

/** Going to a sprite with 2,000 blocks, against the library's bare load of the same document. */
export default async () => {
  const browser = await sharedBrowser()
  const page = await browser.newPage()
  await page.goto('http://127.0.0.1/static/ide/index.html')
  await projectOpen(page)
  // The source goes over as a string because Blockly and store are names in the page, not here.
  // Each of the 667 scripts holds a hat, a move block and a number shadow, which makes 2,001
  // blocks. Index 3 is the middle of seven sorted times.
  const ratio = (await page.evaluate(`(async () => {
    const workspace = Blockly.getMainWorkspace()
    const { vm } = store.getState().scratchGui
    const script = (_, index) =>
      '<block type="event_whenflagclicked" id="h' + index + '" x="' + index * 40 + '" y="50">' +
      '<next><block type="motion_movesteps" id="m' + index + '"><value name="STEPS"><shadow type="math_number"><field name="NUM">5</field></shadow></value></block></next></block>'
    const xml = '<xml><variables></variables>' + Array.from({ length: 667 }, script).join('') + '</xml>'
    const timed = async load => {
      // With the focus among the blocks the bare load is ten times slower.
      document.activeElement.blur()
      const start = performance.now()
      load()
      await new Promise(done => setTimeout(done))
      return performance.now() - start
    }
    const bare = () => Blockly.Xml.clearWorkspaceAndLoadFromXml(Blockly.Xml.textToDom(xml), workspace)
    const ours = () => vm.emit('workspaceUpdate', { xml })
    const times = { bare: [], ours: [] }
    for (let turn = 0; turn < 7; turn++) {
      times.bare.push(await timed(bare))
      await new Promise(done => setTimeout(done, 300))
      times.ours.push(await timed(ours))
      await new Promise(done => setTimeout(done, 300))
    }
    const median = list => list.sort((a, b) => a - b)[3]
    return median(times.ours) / median(times.bare)
  })()`)) as number
  await page.close()
  await closeSharedBrowser()
  return [{ name: 'a sprite with 2,000 blocks, against the bare load', ratio, limit: 1.3 }]
}
