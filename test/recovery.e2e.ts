/*
 * Breaks the running desktop application on purpose, with pages that spin, crash or fail to load
 * and with processes that are killed or stopped, and checks which windows remain, what the student
 * is asked and which work survives. Windows are found by their name, and the list of open windows
 * is the main measure of each state. When a window is replaced, its old page object closes and the
 * new one has to be fetched again; when its page is only loaded anew, the same object goes on
 * working. Many steps depend on the one before, such as a question box that is left open on
 * purpose.
 */
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import puppeteer, { type Page } from 'puppeteer-core'
import { pressClose, waitFor } from '#test/harness/app'
import { startCreating } from '#test/harness/home'
import { openClassBeside, pythonWindow, write } from '#test/harness/python'
import { click, sees, signIn } from '#test/harness/sign-in'
import { expect, test } from '#test/harness/test'

const classPage = 'http://127.0.0.1/test/pages/index.html?class=1'

/**
 * Keeps the page's only script thread busy, so it can answer nothing for that time. The promise
 * settles when the loop ends: await it to sit the hang out, or leave it pending to look at the
 * windows meanwhile.
 */
function block(page: Page, milliseconds: number): Promise<unknown> {
  return page.evaluate(time => {
    const end = performance.now() + time
    while (performance.now() < end);
  }, milliseconds)
}

test.concurrent('a hung class page and a Python page that does not load are opened again', async ({
  startApp,
}) => {
  const app = await startApp({ errorsExpected: true })
  const main = await app.page('main')
  await main.evaluate(address => tavomiDesktop!.send('open_scratch', 'local', '', address, false), classPage)
  const lesson = await app.page('class')
  // It comes back where its page stands by then.
  const moved = `${classPage}&homework=5#/done`
  // Waiting begins before the address changes, or a quick navigation could be over unseen. The new
  // address also differs in its query, so the page is really loaded and not just moved to another
  // hash.
  await Promise.all([
    lesson.waitForNavigation(),
    lesson.evaluate(address => {
      location.href = address
    }, moved),
  ])

  const nowhere = 'http://127.0.0.1:9/python'
  await main.evaluate(address => tavomiDesktop!.send('open_python', 'online', address, ''), nowhere)
  let failed = await app.page('box')
  // Four answers, each followed by another failed load and a new box. The fifth box stays open in
  // `failed` and is part of the window lists below until its answer ends the application.
  for (let failure = 1; failure < 5; failure++) {
    expect(await failed.$eval('p', text => text.textContent)).toBe('页面加载失败，请点击确认按键重新加载页面')
    await failed.click('button')
    // Without this wait the next lookup could return the box that was just answered.
    await waitFor('the answered box to go', () => failed.isClosed())
    failed = await app.page('box')
  }
  // Seven seconds are too short to count as hung: the one box afterwards is still that of the
  // failed load.
  await block(lesson, 7000)
  await app.windows('main', 'class', 'box')

  // A page that answers again is left alone, and nothing is asked any more.
  const blockedLong = block(lesson, 18_000)
  await app.windows('main', 'class', 'box', 'box')
  await blockedLong
  await app.windows('main', 'class', 'box')

  // The page is closed in the middle of this call, which rejects it; the catch keeps that from
  // failing the test.
  void block(lesson, 60_000).catch(() => {})
  await app.windows('main', 'class', 'box', 'box')
  const hung = await app.page('box')
  // Two boxes are open, and their texts tell them apart: this one is about the hang, the other
  // about the failed load.
  expect(await hung.$eval('p', text => text.textContent)).toBe('页面卡住了，请点击确认按键重新加载页面')
  await hung.click('button')
  await waitFor('the hung page to go', () => lesson.isClosed())
  // The new window must have the address the page had moved to, not the one it was opened with.
  expect((await app.page('class')).url()).toBe(moved)

  await failed.click('button')
  await waitFor('the application to end', () => main.isClosed())
  // The fifth answer to the failed load ends everything, and what stands afterwards is a new main
  // window alone.
  await app.windows('main')
})

test.concurrent('a page that hangs or crashes costs no other window its work', async ({
  startApp,
  service,
}) => {
  // Read as a number and as a condition: it must still be 0 after all the hangs, and any count
  // above 0 ends the wait for the crash report.
  const reports = () => service.control.received('/error-reports').length
  const app = await startApp({ errorsExpected: true })
  const home = await app.page('main')
  await signIn(home, service)
  await startCreating(home, 'Python')
  const python = await pythonWindow(app)
  await openClassBeside(app, python, classPage)
  await write(python, 'print("here")')

  /** Of all windows that stand still, the student is asked about this one alone. */
  async function confirmHung(): Promise<void> {
    const question = await app.page('box')
    expect(await question.$eval('p', text => text.textContent)).toBe('页面卡住了，请点击确认按键重新加载页面')
    // Checked before the answer: a single box, and both windows still there, the hung one
    // included.
    await app.windows('class', 'python', 'box')
    await question.click('button')
  }
  const textOf = (page: Page) => page.evaluate(() => document.body.innerText)
  /** A page that was lost fails to answer until it is back. */
  const comesBack = (page: Page, text: string) =>
    waitFor(`the page with ${text}`, () =>
      textOf(page)
        .then(shown => shown.includes(text))
        .catch(() => false),
    )

  const lesson = await app.page('class')
  // The endless loop starts from a timer, so this call can return first. Run directly, it would
  // never come back and the test would hang with the page.
  await lesson.evaluate(() => {
    setInterval(() => {
      while (true);
    })
  })
  await confirmHung()
  await waitFor('the hung page to go', () => lesson.isClosed())
  expect(await textOf(python)).toContain('print("here")')

  // The other way round: the newer window is not the one to blame.
  const stays = await app.page('class')
  // Leaves two traces that part ways on a reload: the added text lives only in the document and is
  // lost, while the address set without loading is kept. The checks further down use both.
  await stays.evaluate(() => {
    document.body.append('stays')
    history.replaceState(null, '', '?class=2#/work')
  })
  await python.evaluate(() => {
    setTimeout(() => {
      while (true);
    })
  })
  await confirmHung()
  await waitFor('the hung page to go', () => python.isClosed())
  expect(await textOf(stays)).toContain('stays')

  // Only the end of the process helps against this. It is no crash.
  const nextPython = await pythonWindow(app)
  // The answer is held back for ten minutes, far longer than the test needs. A synchronous request
  // then blocks the page's thread in waiting, not in a script loop.
  service.control.disturb('/silent', { delay: 600_000 })
  await stays.evaluate(address => {
    setTimeout(() => {
      const request = new XMLHttpRequest()
      request.open('GET', address, false)
      request.send()
    })
  }, `${service.origin}/silent`)
  await confirmHung()
  await comesBack(nextPython, 'print("here")')
  // The missing text proves that the page was loaded anew, the address that it came back to where
  // it stood. The page object is still the old one, so the window itself stayed.
  expect(await textOf(stays)).not.toContain('stays')
  expect(stays.url()).toContain('?class=2#/work')
  expect(reports()).toBe(0)

  const crashing = await nextPython.createCDPSession()
  // The page dies before it can reply, so the command is not awaited and its failure is swallowed.
  void crashing.send('Page.crash').catch(() => {})
  await waitFor('the crash report', reports)
  // What is lost again and again waits for the student, who is asked once for all windows.
  await app.windows('class', 'python', 'box')
  const question = await app.page('box')
  expect(await question.$eval('p', text => text.textContent)).toBe('页面加载失败，请点击确认按键重新加载页面')
  await question.click('button')
  await comesBack(nextPython, 'print("here")')
  await app.windows('class', 'python')

  // The browser offers to load the page, too: then there is nothing left to ask.
  void crashing.send('Page.crash').catch(() => {})
  await app.windows('class', 'python', 'box')
  // Both windows lost their page, though only one was told to crash, so both are reloaded from
  // outside. The box then has to vanish with nobody answering it.
  const lost = [crashing, await stays.createCDPSession()]
  await Promise.all(lost.map(page => page.send('Page.reload')))
  await comesBack(nextPython, 'print("here")')
  await app.windows('class', 'python')
})

test.concurrent('when the browser ends by itself, the windows come back with their work', async ({
  startApp,
  service,
}) => {
  const app = await startApp({ errorsExpected: true })
  await signIn(await app.page('main'), service)
  await startCreating(await app.page('main'), 'Python')
  const page = await pythonWindow(app)
  const file = join(app.folder, 'pyMaterial/Project/newFile.py')
  await write(page, 'print("still here")')
  // The text must be on the disk before the kill, as nothing typed later could be written by a
  // browser that is ended by force.
  await expect.poll(() => readFileSync(file, 'utf8')).toContain('still here')
  // A class keeps there where the lesson is: an older state would ask for work that is done.
  await page.evaluate(() => localStorage.setItem('place', 'second-task'))
  const storage = join(app.folder, 'browser/Default/Local Storage/leveldb')
  // The browser writes local storage with a delay. The raw bytes of the database's log are
  // searched, so the kill comes only after the new value has reached a file.
  const stored = () =>
    readdirSync(storage).some(
      name => name.endsWith('.log') && readFileSync(join(storage, name)).includes('second-task'),
    )
  await expect.poll(stored, { timeout: 20_000 }).toBe(true)
  const endBrowser = async (from: Page) => {
    const processes = await from.evaluate(() => tavomiDesktop!.capabilities.hardware.processes())
    // SIGKILL leaves the process no chance to save or say goodbye, and the lost connection shows
    // that it is really gone.
    process.kill(processes.find(({ type }) => type === 'browser')!.pid, 'SIGKILL')
    await waitFor('the end of the browser', () => !from.browser().connected)
  }
  await endBrowser(page)
  const again = await pythonWindow(app)
  await sees(again, 'print("still here")')
  expect(await again.evaluate(() => localStorage.getItem('place'))).toBe('second-task')
  // What ends again at once would do so for ever.
  await endBrowser(again)
  // The first end brought a new browser; the second, soon after it, must end the application.
  await app.ended()
})

/** Ends the process that holds all of the browser's connections. They end as when the computer goes to sleep. */
async function cutConnections(page: Page): Promise<void> {
  // Chromium keeps its networking in a process of its own and starts another when it dies, so the
  // pages live on while their open connections break.
  const processes = await page.evaluate(() => tavomiDesktop!.capabilities.hardware.processes())
  process.kill(processes.find(({ type }) => type === 'network.mojom.NetworkService')!.pid, 'SIGKILL')
}

test.concurrent('a page whose connection is cut goes on where it was, and so does its program', async ({
  startApp,
  service,
}) => {
  const app = await startApp({ errorsExpected: true })
  const home = await app.page('main')
  await signIn(home, service)
  await startCreating(home, 'Python')
  const page = await pythonWindow(app)
  const shows = (text: string) =>
    page.waitForFunction(
      wanted => document.querySelector<HTMLElement>('.output')?.innerText.includes(wanted),
      {},
      text,
    )
  await write(page, 'import time\nfor n in range(300): print(n, flush=True); time.sleep(0.01)\ninput("几?")')
  await click(page, '运行')
  // The line breaks around the numbers matter: a plain 50 would also be found in 150. Two cuts
  // fall into the printing, the third into the wait for input.
  for (const text of ['\n50\n', '\n150\n', '几?']) {
    await shows(text)
    await cutConnections(page)
  }
  await page.keyboard.press('Enter')
  await shows('程序运行结束')
  const output = await page.$eval('.output', panel => (panel as HTMLElement).innerText)
  // Expects 0 to 299, each once and in order. A line lost in a cut leaves a gap, a line sent twice
  // a double, and both fail; the prompt is no line of digits and is left out.
  expect(output.match(/^\d+$/gm)?.map(Number)).toEqual(Array.from({ length: 300 }, (_, n) => n))

  await pressClose(page)
  await page.waitForSelector('::-p-text(不保存)')
  // The cut comes while the question about saving is open, and the answer must still close the
  // window.
  await cutConnections(page)
  await click(page, '不保存')
  await app.windows('main')
})

test.concurrent('an application that is killed leaves nothing open, and one that hangs can be ended', async ({
  startApp,
}) => {
  // A temporary folder of its own lets the test find the browser that a second start opens for its
  // question.
  const temporary = mkdtempSync(join(tmpdir(), 'tavomi-hung-'))
  const app = await startApp({ environment: { TMPDIR: temporary }, errorsExpected: true })
  // The process id is read from the file at each call, since the application is started several
  // times here.
  const signal = (name: NodeJS.Signals) =>
    process.kill(Number(readFileSync(join(app.folder, 'instance.pid'), 'utf8')), name)
  const killed = await app.page('main')
  signal('SIGKILL')
  await waitFor('its browser to end', () => !killed.browser().connected)

  // Ended in the middle of its start, it has nothing to tell.
  rmSync(join(app.folder, 'browser/DevToolsActivePort'))
  await app.start()
  await waitFor('its next browser', () => existsSync(join(app.folder, 'browser/DevToolsActivePort')))
  await app.quit()
  expect(app.output).toBe('')

  await app.start()
  const hanging = await app.page('main')
  // A stopped process still exists but answers nothing, so the next start meets an instance that
  // hangs.
  signal('SIGSTOP')
  await app.start()
  const port = await waitFor('the question', () =>
    readdirSync(temporary)
      .map(name => join(temporary, name, 'browser/DevToolsActivePort'))
      .find(existsSync),
  )
  // The file holds the debugging port on its first line and the path of the browser's socket on
  // the second.
  const [number, path] = readFileSync(port, 'utf8').split('\n')
  const browserWSEndpoint = `ws://127.0.0.1:${number}${path}`
  const asking = await puppeteer.connect({ browserWSEndpoint, defaultViewport: null })
  const question = await waitFor('its page', async () => {
    const pages = await asking.pages()
    return pages.find(page => page.url().startsWith('http://localhost:'))
  })
  await question.waitForSelector('button')
  expect(await question.$eval('p', text => text.textContent)).toContain('没有反应')
  await question.click('button:last-child')
  await waitFor('the hanging one to end', () => !hanging.browser().connected)
  await app.windows('main')
  // Retries help when the folder is still busy or being filled while the last processes end.
  rmSync(temporary, { recursive: true, force: true, maxRetries: 5 })
})
