/*
 * Measures the waits of a child in three stages: starting the application, opening and closing the
 * editor, and handling a large work. Each stage also times a bare counterpart and hands its
 * results to one shared `note`, which collects them by name. At the end the medians of each pair
 * are divided, and the ratio is returned beside its limit. The start stage runs its own
 * application and finishes before the service and the application of the other two stages exist.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import puppeteer, { type CDPSession, type Frame, type Page } from 'puppeteer-core'
import { relayPath } from '#common/relay'
import type { IdePage } from '#ide/gui/page'
import { findBrowser } from '#platform/shell/find-browser'
import { areas } from '#service/areas'
import { type Service, startService } from '#service/core/service'
import { pressClose, TestApp, waitFor } from './harness/app'
import { dist, testSwitches } from './harness/browser'
import { largeWork } from './harness/large-work'
import { click, sees, signIn } from './harness/sign-in'

/**
 * An odd number has a true middle: of 7 sorted times the median is the one at index 3. The sprite
 * figures get two times a round, 14 in all, and there index 7 is the upper of the two middle ones.
 */
const rounds = 7

/** What is waited for, the bare work of the same kind, and how many times as long it may take. */
const figures = [
  ['"图形编程" to the first block that can be dragged', 'an empty class window', 3.5],
  ['"图形编程" to the first paint of the class window', 'an empty class window', 2],
  // 100 ms on a computer that opens an empty window in 450 ms.
  ['longest freeze while the editor opens', 'an empty class window', 0.22],
  ['npm start to the sign-in form', 'a browser with an empty page', 2.4],
  ['npm start to the first paint', 'a browser with an empty page', 2],
  ['opening the large work', 'a plain download of it', 6],
  ['saving the large work', 'a plain upload of it', 3.5],
  ['going to a sprite with 150 blocks', 'going to one without any', 3.3],
  ['closing the class window to the home page', 'an empty class window', 2],
] as const

/**
 * Both captions of a figure, the wait and its counterpart, are names. A caption that is misspelt
 * in a call of `note` does not compile.
 */
type Name = (typeof figures)[number][0 | 1]

/** Takes a measured time, in milliseconds. */
type Note = (name: Name, time: number) => void

/** What a child waits for. Both sides of each figure are measured in turns, since other work may slow them down. */
export default async () => {
  const times = new Map<Name, number[]>()
  const note: Note = (name, time) => times.set(name, [...(times.get(name) ?? []), time])
  await starts(note)
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
  const service = await startService({ folder, areas, pages: dist })
  const app = new TestApp(service.origin, { screen: [1280, 800] })
  try {
    const { lessons, account } = service.control.areas
    // The account of the test starts out with an empty list of lessons.
    lessons.set(account.first.id, [])
    await app.start()
    await signIn(await app.page('main'), service)
    // The first time the browser has yet to compile the pages.
    await openings(app, () => {})
    for (let round = 0; round < rounds; round++) await openings(app, note)
    await works(app, service, note)
  } finally {
    await app.remove()
    await service.close()
    rmSync(folder, { recursive: true, force: true })
  }
  // Each name in `figures` must have been noted at least once, or this throws. The comparison is
  // needed because a plain sort would order numbers as text, with 1000 before 200.
  const median = (name: Name) => {
    const sorted = times.get(name)!.toSorted((one, other) => one - other)
    return sorted[Math.floor(sorted.length / 2)]!
  }
  // Medians of 900 and 300 ms give a ratio of 3, which is within a limit of 3.5. Ratios carry over
  // between fast and slow computers better than milliseconds do.
  return figures.map(([name, bare, limit]) => {
    const [ours, least] = [median(name), median(bare)]
    return {
      name: `${name} (${Math.round(ours)} ms), against ${bare} (${Math.round(least)} ms)`,
      ratio: ours / least,
      limit,
    }
  })
}

/** When the page shows it. */
async function moment(page: Page | Frame, look: () => number | false | undefined): Promise<number> {
  // `look` is sent to the page as source text, so it can use nothing from this module. False and
  // undefined keep the wait going, and the first truthy value is the answer.
  return (await (await page.waitForFunction(look)).jsonValue()) as number
}

const painted = () => {
  // There is no entry before the paint, so the result is undefined and `moment` waits on. Adding
  // `timeOrigin` turns the page's own clock into time of day: an origin of 1,000,000 and a start
  // of 250 give 1,000,250, which can be compared with `Date.now()` in another process.
  const [entry] = performance.getEntriesByName('first-contentful-paint')
  return entry && performance.timeOrigin + entry.startTime
}

async function starts(note: Note): Promise<void> {
  // Both folders last through all rounds, so the noted rounds run on profiles that exist already.
  const profile = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-bench-'))
  const app = new TestApp(`http://127.0.0.1:${await freePort()}`, {
    program: join(import.meta.dirname, '../scripts/start.js'),
    environment: { TAVOMI_SERVICE_FOLDER: folder },
    errorsExpected: true,
  })
  // Counts from 0 to 7: eight starts, of which seven are noted.
  for (let round = 0; round <= rounds; round++) {
    const empty = await emptyBrowser(profile)
    const start = Date.now()
    await app.start()
    const page = await app.page('main')
    const form = await moment(page, () => {
      const line = document.querySelector('input[placeholder="请输入账号"]')
      // The rectangle falls back to zeros while there is no input, since it is read before the
      // null check. The hit test then makes sure that nothing lies over the input.
      const { x, y } = line?.getBoundingClientRect() ?? new DOMRect()
      return line !== null && document.elementFromPoint(x + 9, y + 9) === line && Date.now()
    })
    // The paint may be long past by now. Its entry stays in the page's timeline, so reading it
    // late does not change the time.
    const paint = await moment(page, painted)
    // Comes before the `continue`, so that the unnoted round also ends its application before the
    // next start.
    await app.quit()
    // The first start makes the profiles.
    if (!round) continue
    note('a browser with an empty page', empty)
    note('npm start to the sign-in form', form - start)
    note('npm start to the first paint', paint - start)
  }
  await app.remove()
  for (const made of [profile, folder]) rmSync(made, { recursive: true, force: true, maxRetries: 5 })
}

async function freePort(): Promise<number> {
  // Port 0 lets the system choose a free one. The number is known only once the server listens,
  // and the server is closed again so that the caller can use the port.
  const server = createServer().listen(0, '127.0.0.1')
  await new Promise(done => server.once('listening', done))
  const { port } = server.address() as { port: number }
  await new Promise(done => server.close(done))
  return port
}

async function emptyBrowser(profile: string): Promise<number> {
  // Taken before the launch, so that starting the browser's process counts, as it does for the
  // application.
  const start = Date.now()
  const browser = await puppeteer.launch({
    executablePath: findBrowser(),
    userDataDir: profile,
    pipe: true,
    args: [...testSwitches, '--no-sandbox', 'data:text/html,<body style="background: teal">'],
  })
  const [page] = await browser.pages()
  const paint = await moment(page!, () => {
    // The page has a background but no content, so it never gets a first contentful paint. The
    // plain first paint is the one to wait for.
    const [entry] = performance.getEntriesByName('first-paint')
    return entry && performance.timeOrigin + entry.startTime
  })
  // Closed before the application starts, so that the two do not compete, and the profile is free
  // for the next round.
  await browser.close()
  return paint - start
}

/** The home page, ready for a press. */
async function home(app: TestApp): Promise<Page> {
  await app.windows('main')
  const page = await app.page('main')
  await sees(page, '欢迎来到塔沃米优王国')
  // `hidden` is also satisfied when there is no such element at all.
  await page.waitForSelector('.checking', { hidden: true })
  return page
}

/** Presses the button and answers when. */
function press(page: Page, caption: string): Promise<number> {
  // Clicks from within the page, so the time is read right after the click's handlers have run.
  // The caption must match exactly apart from spaces around it. Without such a button this throws
  // instead of waiting, so the page has to be ready.
  return page.evaluate(text => {
    const buttons = [...document.querySelectorAll('button')]
    buttons.find(({ innerText }) => innerText.trim() === text)!.click()
    return Date.now()
  }, caption)
}

/** From outside: a frame that the page touches too early keeps its empty window. */
function ideOf(page: Page): Promise<Frame> {
  return waitFor('the IDE', () => page.frames().find(frame => frame.url().includes('/ide/')))
}

/** An editor is opened and closed again, and so is an empty window. */
async function openings(app: TestApp, note: Note): Promise<void> {
  // `home` waits for the page before the press, so that its own loading is not part of the
  // figures.
  const pressed = await press(await home(app), '图形编程')
  const page = await app.page('class')
  const ready = await moment(await ideOf(page), () => {
    // This runs in the IDE's frame, while the progress bar belongs to the page around it. As long
    // as the bar is there, the blocks are not tried.
    if (parent.document.querySelector('[role=progressbar]')) return false
    const blocks = [...document.querySelectorAll('.blocklyToolboxFlyout .blocklyDraggable')]
    const canBeDragged = blocks.some(block => {
      // A block at (60, 100) with a height of 48 is tried at (65, 124). One that is not laid out
      // has no height, and for a point outside the window `elementFromPoint` gives null, which no
      // block contains.
      const { x, y, height } = block.getBoundingClientRect()
      return height > 0 && block.contains(document.elementFromPoint(x + 5, y + height / 2))
    })
    return canBeDragged && Date.now()
  })
  note('"图形编程" to the first block that can be dragged', ready - pressed)
  note('"图形编程" to the first paint of the class window', (await moment(page, painted)) - pressed)
  // Asked only after the editor is ready, so the tasks of the opening are among the buffered ones.
  note('longest freeze while the editor opens', await page.evaluate(longestTask))

  await app.windows('class')
  await pressClose(page)
  await page.waitForSelector('[role=alertdialog]')
  // The question has to be on the page before its button can be pressed. The clock starts with the
  // answer, not with the first attempt to close.
  const left = await press(page, '不保存')
  const back = await moment(
    await app.page('main'),
    () => document.body.innerText.includes('欢迎来到塔沃米优王国') && Date.now(),
  )
  note('closing the class window to the home page', back - left)

  // The counterpart opens a window of the same kind by a direct message, with a bare test page in
  // place of the editor. It waits for the home page again, so that the closing before it is over.
  const asked = await (await home(app)).evaluate(() => {
    tavomiDesktop!.send('open_scratch', 'local', '', 'http://127.0.0.1/test/pages/index.html')
    return Date.now()
  })
  const empty = await app.page('class')
  note('an empty class window', (await moment(empty, painted)) - asked)
  // Closing the window can take the page away before `evaluate` has its answer. That rejection is
  // expected and must not end the measurement.
  await empty
    .evaluate(() => {
      tavomiDesktop!.setGlobal('scratchData', { closeScratchFlag: true })
      tavomiDesktop!.closeWindow()
    })
    .catch(() => {})
}

/** Runs in the page, and knows of its frames too. */
function longestTask(): Promise<number> {
  return new Promise(done => {
    // Settles with the first batch of entries, and later calls of `done` change nothing. If none
    // comes within a second, the timer passes 50, the length in milliseconds from which browsers
    // report a task as long.
    new PerformanceObserver(list => done(Math.max(...list.getEntries().map(task => task.duration)))).observe({
      type: 'longtask',
      buffered: true,
    })
    // None was long enough to be noted.
    setTimeout(done, 1000, 50)
  })
}

async function works(app: TestApp, { origin, control }: Service, note: Note): Promise<void> {
  const file = origin + control.areas.assets.put('large.sb3', largeWork())
  await click(await home(app), '图形编程')
  const page = await app.page('class')
  const ide = await ideOf(page)
  // The frame can exist while the page around it still shows its progress bar.
  await ide.waitForFunction(() => !parent.document.querySelector('[role=progressbar]'))
  // The test client has the browser record all that a page loads, which makes large files several times slower.
  await (page as unknown as { _client(): CDPSession })._client().send('Network.disable')
  const relayed = (address: string) => relayPath + address.replace('://', '/')
  // The function runs in the page and sees no variables of this module, so `rounds` and the token
  // go along as data. For the same reason it returns its times, and they are noted here.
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
  // The clock stops before the pause. The pause lets work that a task left behind run out, so that
  // it does not count towards the next one.
  const timed = async (name: Name, task: () => unknown) => {
    const start = performance.now()
    await task()
    times.push([name, performance.now() - start])
    await new Promise(done => setTimeout(done, 300))
  }
  /** Until what was asked for can be seen. */
  const shown = async () => {
    // The first timer lets work that is already queued run, the frame callback comes just before
    // the page is drawn, and the last timer fires after that.
    await new Promise(done => setTimeout(done))
    await new Promise(done => requestAnimationFrame(done))
    await new Promise(done => setTimeout(done))
  }
  // Returns a function, so that `timed` can start its clock before the change of sprite begins.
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
  // Fetched once and outside the timing, so the plain upload measures only the sending.
  const body = await (await fetch(work.download)).blob()
  for (let round = 0; round <= work.rounds; round++) {
    // The first time the browser has yet to compile what it runs.
    if (round === 1) times.length = 0
    // `fetch` resolves with the headers. Reading the body makes the whole download count.
    await timed('a plain download of it', async () => (await fetch(work.download)).arrayBuffer())
    await timed('opening the large work', async () => {
      await tavoIde.loadProject(work.file)
      await shown()
    })
    await timed('a plain upload of it', async () => {
      // `fetch` does not reject when the server refuses, and a quick refusal would pass for a fast
      // upload.
      const { ok, status } = await fetch(work.upload, { method: 'PUT', headers, body })
      if (!ok) throw new Error(`The upload was refused with status ${status}`)
    })
    await timed('saving the large work', () => tavoIde.saveProjectOnProgress())
    // Not timed: it puts the empty sprite in front, so that the first timed step is a real change.
    // From then on the two kinds alternate.
    await goTo('空')()
    for (const sprite of ['一', '二']) {
      await timed('going to a sprite with 150 blocks', goTo(sprite))
      await timed('going to one without any', goTo('空'))
    }
  }
  return times
}
