import type { Page } from 'puppeteer-core'
import { expect, test } from '#test/harness/test'

/** The host page around the IDE's frame, from inside the test. */
interface Host {
  loadResults: { code: number; message: string }[]
  // biome-ignore lint/suspicious/noExplicitAny: the frame's globals
  ide: any
}

function inHost<Result>(page: Page, look: (host: Host) => Result): Promise<Awaited<Result>> {
  return page.evaluate(`(${look})(globalThis)`) as Promise<Awaited<Result>>
}

test('the block IDE opens in its host', async ({ open }) => {
  const page = await open('test/pages/ide-host.html', { screen: [1920, 1080], size: [1920, 1080] })
  await page.waitForFunction('loadResults.length')
  expect(await inHost(page, host => host.loadResults)).toEqual([{ code: 0, message: 'ide is ready' }])
  expect(await inHost(page, host => host.ide.tavoIde.getIdeVersion())).toBe('3.37.1.472')
})
