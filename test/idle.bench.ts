import type { Page } from 'puppeteer-core'
import type { IdePage } from '#ide/gui/page'
import { script } from '#ide/vm/test-kit/script'
import { account as teacher } from '#service/teacher'
import { pressClose, waitFor } from './harness/app'
import { beginClass, enterRoom, waitForClass } from './harness/bench-class'
import { relayOrigins, startTestBrowser, testSwitches, withoutAnimations } from './harness/browser'
import { ideOf } from './harness/class-ide'
import { lookAt } from './harness/look-at'
import { processorMeter } from './harness/processor-time'
import { home, press, withApp } from './harness/waits'

/** Ten seconds in which nobody does anything. */
const seconds = 10
/** What the school's pages may take beside an empty page: 2 % of a core. */
const allowance = 0.02 * seconds
/** Until everything that follows an opening is done: the browser clears away last, up to 40 seconds later. */
const settling = 45_000
/** The browser does chores of its own a minute after its start. */
const rounds = 5

/** What the application takes while nothing happens: all processes of its browser, beside those of another one. */
export default async () => {
  const other = await startTestBrowser()
  const teachers = await startTestBrowser()
  const figures: { name: string; ratio: number; limit: number }[] = []
  try {
    const [bare] = await other.browser.pages()
    /** Both in the same seconds: other work on the machine slows down both. */
    const compare = async (name: string, page: Page, least: string, allowed: number, limit: number) => {
      const [ourMeter, bareMeter] = await Promise.all([processorMeter(page), processorMeter(bare!)])
      await new Promise(done => setTimeout(done, settling))
      const times: [ours: number, bare: number][] = []
      for (let round = 0; round < rounds; round++)
        times.push(await Promise.all([ourMeter(seconds), bareMeter(seconds)]))
      const [ours, bareTime] = times.toSorted(([one], [other]) => one - other)[rounds >> 1]!
      figures.push({
        name: `ten idle seconds of ${name} (${ours.toFixed(2)} s of a processor), against ${least} (${bareTime.toFixed(2)} s)`,
        ratio: ours / (bareTime + allowed),
        limit,
      })
    }
    const againstEmpty = (name: string, page: Page, limit = 1) =>
      compare(name, page, 'an empty page and 2 % of a core', allowance, limit)

    await withApp(
      async (app, service) => {
        await press(await home(app), '图形编程')
        const editor = await app.page('class')
        const ide = await ideOf(editor)
        await againstEmpty('the editor with its first project', editor)
        await ide.evaluate(runOnly, script([['event_whenflagclicked'], ['control_wait', { DURATION: 600 }]]))
        await againstEmpty('the editor with a program that waits', editor)
        const pressed = ['sensing_keypressed', { KEY_OPTION: 'space' }] as const
        const asks = [['control_if', { CONDITION: pressed, SUBSTACK: [['looks_nextcostume']] }]] as const
        await ide.evaluate(
          runOnly,
          script([['event_whenflagclicked'], ['control_forever', { SUBSTACK: asks }]]),
        )
        await againstEmpty('the editor with a program that waits for a key', editor)
        await pressClose(editor)
        await editor.waitForSelector('[role=alertdialog]')
        await press(editor, '不保存')

        const page = await waitForClass(app, service)
        await againstEmpty('a class before its beginning', page, 0.9)

        relayOrigins.add(service.origin)
        await beginClass(page, await teachers.browser.newPage(), service)
        // Somebody else sees the same with nothing around it, and is seen too.
        const { rtc } = service.control.areas
        await enterRoom(await teachers.browser.newPage(), service, rtc.entry(teacher, 1))
        await enterRoom(bare!, service, rtc.entry('u-2001', 1))
        await waitFor('the bare picture', async () => (await bare!.evaluate(lookAt, `#video-${teacher}`))[1])
        await compare("a class with the teacher's picture", page, 'the bare video element', 0, 1.3)
        relayOrigins.delete(service.origin)
      },
      { switches: testSwitches.filter(name => name !== withoutAnimations) },
    )
  } finally {
    await Promise.all([other.close(), teachers.close()])
  }
  return figures
}

/** Runs in the IDE: puts the script in the place of all others, and presses the flag. */
function runOnly(xml: string): void {
  const { vm } = (globalThis as unknown as IdePage).store!.getState().scratchGui
  for (const { blocks } of vm!.runtime.targets)
    for (const id of [...blocks.getScripts()]) blocks.deleteBlock(id)
  vm!.blockListener({ type: 'create', blockId: /id="([^"]+)"/.exec(xml)![1]!, xml })
  vm!.greenFlag()
}
