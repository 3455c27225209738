import type { CDPSession } from 'puppeteer-core'
import { relayPath } from '#common/relay'
import type { IdePage } from '#ide/gui/page'
import { ideFrame } from './harness/class-ide'
import { largeWork } from './harness/large-work'
import { click } from './harness/sign-in'
import { home, type Note, ratios, withApp } from './harness/waits'

const figures = [
  ['opening the large work', 'a plain download of it', 6, 200],
  ['saving the large work', 'a plain upload of it', 3.5],
  ['going to a sprite with 150 blocks', 'going to one without any', 3.3],
] as const

type Name = (typeof figures)[number][0 | 1]

/** How long a work of many pictures and blocks takes. */
export default () =>
  withApp(async (app, { origin, control }) => {
    const { assets, account } = control.areas
    const file = origin + assets.put('large.sb3', largeWork())
    await click(await home(app), '图形编程')
    const page = await app.page('class')
    const ide = await ideFrame(page)
    await page.waitForFunction(() => window.tavoIdeLoad && !document.querySelector('[role=progressbar]'))
    // The test client has the browser record all that a page and its workers load. That makes large files several
    // times slower.
    const unwatch = (client: CDPSession) => client.send('Network.disable')
    page.on('workercreated', ({ client }) => unwatch(client))
    for (const { client } of page.workers()) await unwatch(client)
    await unwatch((page as unknown as { _client(): CDPSession })._client())
    const relayed = (address: string) => relayPath + address.replace('://', '/')
    const plain = await ide.evaluateHandle(bareTransfers, {
      download: relayed(file),
      upload: relayed(`${origin}/storage/projects/plain.sb3`),
      grant: relayed(`${origin}/student/common_auth_sts`),
      token: control.sessions.start(account.first.id),
    })
    const measure = async (note: Note<typeof figures>) => {
      for (const [name, time] of await ide.evaluate(work, file, plain)) note(name, time)
    }
    // The same upload takes twice as long at one time as at another.
    return ratios(figures, measure, 21)
  })

/** Runs in a page: fetches and stores the same file without the IDE. */
async function bareTransfers(at: Record<'download' | 'upload' | 'grant' | 'token', string>) {
  const login = await fetch(at.grant, {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: `Bearer ${at.token}` },
    body: JSON.stringify({ bz_id: 1004, token: at.token }),
  })
  const headers = { 'x-oss-security-token': (await login.json()).data.token }
  const body = await (await fetch(at.download)).blob()
  return {
    download: async () => (await fetch(at.download)).arrayBuffer(),
    async upload() {
      const { ok, status } = await fetch(at.upload, { method: 'PUT', headers, body })
      if (!ok) throw new Error(`The upload was refused with status ${status}`)
    },
  }
}

/** Runs in the IDE's page: opens the work, saves it, and goes to two of its sprites. */
async function work(
  file: string,
  plain: Awaited<ReturnType<typeof bareTransfers>>,
): Promise<[Name, number][]> {
  const { tavoIde, store } = globalThis as unknown as Required<IdePage>
  const vm = store.getState().scratchGui.vm!
  const times: [Name, number][] = []
  const timed = async (name: Name, task: () => unknown) => {
    const start = performance.now()
    await task()
    times.push([name, performance.now() - start])
    await new Promise(done => setTimeout(done, 300))
  }
  /** Until what was asked for can be seen. */
  const shown = async () => {
    await new Promise(done => setTimeout(done))
    await new Promise(done => requestAnimationFrame(done))
    await new Promise(done => setTimeout(done))
  }
  const goTo = (name: string) => async () => {
    vm.setEditingTarget(vm.runtime.getSpriteTargetByName(name)!.id)
    await shown()
  }
  await timed('a plain download of it', plain.download)
  await timed('opening the large work', async () => {
    await tavoIde.loadProject(file)
    await shown()
  })
  await timed('a plain upload of it', plain.upload)
  await timed('saving the large work', () => tavoIde.saveProjectOnProgress())
  await goTo('空')()
  for (const sprite of ['一', '二']) {
    await timed('going to a sprite with 150 blocks', goTo(sprite))
    await timed('going to one without any', goTo('空'))
  }
  return times
}
