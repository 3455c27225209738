import type { CDPSession } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import { largeWork } from './harness/large-work'
import { click } from './harness/sign-in'
import { home, ideOf, ratios, withApp } from './harness/waits'

const figures = [
  ['opening the large work', 1.7],
  ['saving the large work', 2],
  ['going to a sprite with 150 blocks', 0.38],
] as const

/** How long a work of many pictures and blocks takes. */
export default () =>
  withApp(async (app, { origin, control }) => {
    const file = origin + control.areas.assets.put('large.sb3', largeWork())
    await click(await home(app), '图形编程')
    const page = await app.page('class')
    const ide = await ideOf(page)
    await page.waitForFunction(() => window.tavoIdeLoad && !document.querySelector('[role=progressbar]'))
    // The test client has the browser record all that a page loads, which makes large files several times slower.
    await (page as unknown as { _client(): CDPSession })._client().send('Network.disable')
    return ratios(figures, async note => {
      const [opening, saving, ...changes] = await ide.evaluate(work, file)
      note('opening the large work', opening!)
      note('saving the large work', saving!)
      for (const change of changes) note('going to a sprite with 150 blocks', change)
    })
  })

/** Runs in the IDE's page: opens the work, saves it, and goes to two of its sprites. */
async function work(file: string): Promise<number[]> {
  const { tavoIde, store } = globalThis as unknown as Required<IdePage>
  const vm = store.getState().scratchGui.vm!
  const times: number[] = []
  const timed = async (task: () => unknown) => {
    const start = performance.now()
    await task()
    times.push(performance.now() - start)
    await new Promise(done => setTimeout(done, 300))
  }
  /** Until what was asked for can be seen. */
  const shown = async () => {
    await new Promise(done => setTimeout(done))
    await new Promise(done => requestAnimationFrame(done))
    await new Promise(done => setTimeout(done))
  }
  const goTo = async (name: string) => {
    vm.setEditingTarget(vm.runtime.getSpriteTargetByName(name)!.id)
    await shown()
  }
  await timed(async () => {
    await tavoIde.loadProject(file)
    await shown()
  })
  await timed(() => tavoIde.saveProjectOnProgress())
  for (const sprite of ['一', '二']) {
    await goTo('空')
    await timed(() => goTo(sprite))
  }
  return times
}
