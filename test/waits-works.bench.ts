import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { CDPSession } from 'puppeteer-core'
import { relayPath } from '#common/relay'
import type { IdePage } from '#ide/gui/page'
import { areas } from '#service/areas'
import { type Service, startService } from '#service/core/service'
import { TestApp } from './harness/app'
import { dist } from './harness/browser'
import { largeWork } from './harness/large-work'
import { click, signIn } from './harness/sign-in'
import { home, ideOf, type Note, ratios } from './harness/waits'

const rounds = 7

const figures = [
  ['opening the large work', 'a plain download of it', 6],
  ['saving the large work', 'a plain upload of it', 3.5],
  ['going to a sprite with 150 blocks', 'going to one without any', 3.3],
] as const

type Name = (typeof figures)[number][0 | 1]

/** How long a work of many pictures and blocks takes. */
export default () =>
  ratios(figures, async note => {
    const folder = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
    const service = await startService({ folder, areas, pages: dist })
    const app = new TestApp(service.origin, { screen: [1280, 800] })
    try {
      // As the service does that runs by itself: the bodies of all saved works would pile up in its memory.
      service.control.keepsRequests = false
      const { lessons, account } = service.control.areas
      lessons.set(account.first.id, [])
      await app.start()
      await signIn(await app.page('main'), service)
      await works(app, service, note)
    } finally {
      await app.remove()
      await service.close()
      rmSync(folder, { recursive: true, force: true })
    }
  })

async function works(app: TestApp, { origin, control }: Service, note: Note<typeof figures>): Promise<void> {
  const file = origin + control.areas.assets.put('large.sb3', largeWork())
  await click(await home(app), '图形编程')
  const page = await app.page('class')
  const ide = await ideOf(page)
  await ide.waitForFunction(() => !parent.document.querySelector('[role=progressbar]'))
  // The test client has the browser record all that a page loads, which makes large files several times slower.
  await (page as unknown as { _client(): CDPSession })._client().send('Network.disable')
  const relayed = (address: string) => relayPath + address.replace('://', '/')
  const measured = await ide.evaluate(measureWorks, {
    file,
    download: relayed(file),
    grant: relayed(`${origin}/student/common_auth_sts`),
    upload: relayed(`${origin}/storage/projects/plain.sb3`),
    token: control.sessions.start(control.areas.account.first.id),
    rounds,
  })
  for (const [name, time] of measured) note(name, time)
}

/** Runs in the IDE's page. */
async function measureWorks(work: {
  file: string
  download: string
  grant: string
  upload: string
  token: string
  rounds: number
}): Promise<[Name, number][]> {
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
  const login = await fetch(work.grant, {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: `Bearer ${work.token}` },
    body: JSON.stringify({ bz_id: 1004, token: work.token }),
  })
  const headers = { 'x-oss-security-token': (await login.json()).data.token }
  const body = await (await fetch(work.download)).blob()
  for (let round = 0; round <= work.rounds; round++) {
    // The first time the browser has yet to compile what it runs.
    if (round === 1) times.length = 0
    await timed('a plain download of it', async () => (await fetch(work.download)).arrayBuffer())
    await timed('opening the large work', async () => {
      await tavoIde.loadProject(work.file)
      await shown()
    })
    await timed('a plain upload of it', async () => {
      const { ok, status } = await fetch(work.upload, { method: 'PUT', headers, body })
      if (!ok) throw new Error(`The upload was refused with status ${status}`)
    })
    await timed('saving the large work', () => tavoIde.saveProjectOnProgress())
    await goTo('空')()
    for (const sprite of ['一', '二']) {
      await timed('going to a sprite with 150 blocks', goTo(sprite))
      await timed('going to one without any', goTo('空'))
    }
  }
  return times
}
