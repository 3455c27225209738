/*
 * Compares how smoothly a long script drags with and without the host's capture running, by
 * counting animation frames in the page during two seconds of mouse moves.
 */
import { closeSharedBrowser, sharedBrowser } from './harness/browser'
import { projectOpen } from './harness/class-ide'

/** Frames while a script of 300 blocks is dragged: captured every 200 ms, against not at all. */
export default async () => {
  const browser = await sharedBrowser()
  const page = await browser.newPage()
  await page.goto('http://127.0.0.1/static/ide/index.html')
  await projectOpen(page)
  // Nests 300 blocks through `next`. `replace` with a string changes the first match, so the
  // outermost block alone gets the id and the place.
  await page.evaluate(`(() => {
    const { vm } = store.getState().scratchGui
    const step = '<block type="motion_movesteps"><value name="STEPS"><shadow type="math_number"><field name="NUM">5</field></shadow></value>'
    const script = (step + '<next>').repeat(299) + step + '</block>' + '</next></block>'.repeat(299)
    vm.emit('workspaceUpdate', { xml: '<xml><variables/>' + script.replace('<block', '<block id="long" x="60" y="60"') + '</xml>' })
  })()`)
  const drag = async (captured: boolean) => {
    // The counter stops itself: the reader sets `frames` to -1, the next call raises it to 0, and
    // no further frame is requested.
    const { x, y } = (await page.evaluate(`(() => {
      ${captured ? 'sent = []; tavoIde.startCapture(event => sent.push(event), 200)' : 'tavoIde.stopCapture()'}
      frames = 0
      const count = () => { frames++; if (frames) requestAnimationFrame(count) }
      requestAnimationFrame(count)
      const { x, y } = Blockly.getMainWorkspace().getBlockById('long').getSvgRoot().getBoundingClientRect()
      return { x, y }
    })()`)) as { x: number; y: number }
    await page.mouse.move(x + 8, y + 20)
    await page.mouse.down()
    const end = Date.now() + 2000
    for (let step = 0; Date.now() < end; step++)
      await page.mouse.move(x + 60 + (step % 60), y + 40 + (step % 40))
    const frames = (await page.evaluate(
      '(() => { const seen = frames; frames = -1; return seen })()',
    )) as number
    await page.mouse.up()
    return frames
  }
  const seen = { captured: [] as number[], plain: [] as number[] }
  // Plain and captured drags alternate, so a drift in the machine's speed touches both.
  for (let turn = 0; turn < 7; turn++) {
    seen.plain.push(await drag(false))
    seen.captured.push(await drag(true))
  }
  await page.close()
  await closeSharedBrowser()
  const median = (list: number[]) => list.sort((one, other) => one - other)[3]!
  // More frames are better, so plain stands on top: 60 against 48 gives 1.25. Index 3 is the
  // middle of seven.
  const ratio = median(seen.plain) / median(seen.captured)
  return [{ name: 'dragging 300 blocks while a host watches, against alone', ratio, limit: 1.25 }]
}
