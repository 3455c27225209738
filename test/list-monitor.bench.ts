import type { IdePage } from '#ide/gui/page'
import { closeSharedBrowser, sharedBrowser } from './harness/browser'
import { projectOpen } from './harness/class-ide'

declare const store: NonNullable<IdePage['store']>

/** A program appends to a list that the stage shows; a long list must not make the stage stutter. */
export default async function listMonitor(): Promise<{ name: string; ratio: number; limit: number }[]> {
  const page = await (await sharedBrowser()).newPage()
  try {
    await page.goto('http://127.0.0.1/static/ide/index.html')
    await projectOpen(page)
    const short = await page.evaluate(measure, 10)
    const long = await page.evaluate(measure, 100_000)
    return [{ name: 'an update of the monitor of a list with 100,000 items', ratio: long / short, limit: 2 }]
  } finally {
    await page.close()
    await closeSharedBrowser()
  }
}

/** Runs in the page. Milliseconds for the usual update of a list that grows from this length. */
async function measure(length: number): Promise<number> {
  const { runtime } = store.getState().scratchGui.vm!
  const id = `list-${length}`
  const stage = runtime.getTargetForStage()!
  stage.createVariable(id, id, 'list')
  const items = Array.from({ length }, (_, index) => `item ${index}`)
  stage.lookupVariableById(id)!.value = items
  const shown = { targetId: null, spriteName: null, opcode: 'data_listcontents', params: { LIST: id } }
  const size = { x: 5, y: 5, width: 0, height: 0, sliderMin: 0, sliderMax: 100 }
  runtime.requestAddMonitor({ id, ...shown, ...size, value: [], mode: 'list', visible: true })

  const times: number[] = []
  for (let count = 0; count < 200; count++) {
    items.push(`new ${count}`)
    const start = performance.now()
    runtime.requestUpdateMonitor({ id, value: [...items] })
    const monitors = runtime.getMonitorState()
    store.dispatch({ type: 'scratch-gui/monitors/UPDATE_MONITORS', payload: { monitors } })
    // The screens follow before the next task.
    await new Promise<void>(done => queueMicrotask(done))
    if (document.querySelector<HTMLElement>(`[data-monitor="${id}"]`)?.offsetHeight)
      times.push(performance.now() - start)
  }
  runtime.requestHideMonitor(id)
  if (times.length < 190) throw new Error('The list was not shown')
  return times.sort((one, other) => one - other)[times.length >> 1]!
}
