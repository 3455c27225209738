/*
 * Starts the client as a program of its own and checks what can be seen from outside: which
 * windows open, close and hand over, what a start with an address does, what the bridge gives to a
 * page, and how the program ends without a usable display or browser. Steps act through
 * tavomiDesktop in a page or through another start of the client, then compare windows, files, the
 * service's log or the output. Within a test they share one running client, so a later step builds
 * on the windows and values left by an earlier one.
 */
import { spawnSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { areas } from '#service/areas'
import { startService } from '#service/core/service'
import { pressClose, unlessClosed, waitFor } from '#test/harness/app'
import { dist } from '#test/harness/browser'
import { freePort } from '#test/harness/free-port'
import { expect, test } from '#test/harness/test'

const classPage = 'http://127.0.0.1/test/pages/index.html?class=1'

/** The browser's own way to load a page again, as by a key. Resolves when the browser has done or refused it. */
async function pressReload(page: Page): Promise<void> {
  const session = await page.createCDPSession()
  // The session reports page events only after this.
  await session.send('Page.enable')
  // Listened for before the reload is sent, as a quick load could otherwise end unheard. The event
  // decides when the wait is over, so a rejected command below is passed over.
  const settled = new Promise(done => session.once('Page.frameStoppedLoading', done))
  await session.send('Page.reload').catch(() => {})
  await settled
  await session.detach()
}

/**
 * Resolves when the message is sent, not when the window is there; callers wait for that with
 * app.page. A local page goes into the fourth place of the message, while an online one further
 * down goes into the third.
 */
async function openClass(from: Page, guide = false): Promise<void> {
  await from.evaluate(
    (address, value) => tavomiDesktop!.send('open_scratch', 'local', '', address, value),
    classPage,
    guide,
  )
}

test('windows open, keep open, come back and hand over', async ({ app, service }) => {
  let main = await app.page('main')
  await main.waitForFunction(() => innerWidth === 1280 && innerHeight === 820)
  expect(new URL(main.url()).search).toBe('?&iswisdom=false')
  // Read again after this window has closed and a new one has come: the value has to outlive the
  // window that set it.
  await main.evaluate(() => tavomiDesktop!.setGlobal('globalStore', { globalStore: { kept: true } }))

  // A class window closes only when its page lets it.
  await openClass(main)
  const lesson = await app.page('class')
  await lesson.waitForFunction(() => outerWidth === screen.availWidth)
  expect(lesson.url()).toBe(classPage)
  // The class first claims its say over closing, then closes the portal, so that it is the only
  // window left. The listener leaves its mark in the title, where the test can read it from
  // outside.
  await lesson.evaluate(() => {
    tavomiDesktop!.setGlobal('scratchData', { closeScratchFlag: false })
    tavomiDesktop!.send('close_homepage')
    tavomiDesktop!.on('window_close_request', () => (document.title = '要关闭'))
  })
  await app.windows('class')
  await lesson.evaluate(() => {
    // A key that loads the page afresh must not lose the work either.
    document.title = '没有重新加载'
  })
  await pressReload(lesson)
  // A fresh load would have put the page's own title back.
  expect(await lesson.title()).toBe('没有重新加载')
  await pressClose(lesson)
  await lesson.waitForFunction(() => document.title === '要关闭')
  // The flag lets the next close through. The portal is asked for before that close, since the
  // client ends with its last window.
  await lesson.evaluate(() => {
    tavomiDesktop!.setGlobal('scratchData', { closeScratchFlag: true })
    tavomiDesktop!.send('create_homepage', false)
  })
  await pressClose(lesson)
  await app.windows('main')
  main = await app.page('main')
  expect(await main.evaluate(() => tavomiDesktop!.getGlobal('globalStore'))).toEqual({
    globalStore: { kept: true },
  })

  await pressReload(main)
  // The end of loading is not enough: the next step needs both the bridge and the whole document.
  await main.waitForFunction(() => globalThis.tavomiDesktop && document.readyState === 'complete')

  // An IDE whose window was touched before its page arrived reaches the services all the same.
  await main.evaluate(async () => {
    const frame = document.createElement('iframe')
    frame.src = '/static/ide/index.html'
    document.body.append(frame)
    // The frame still has its first, empty document here. When the browser keeps that window for
    // the page of the same origin, the mark stays on it.
    Object.assign(frame.contentWindow!, { touched: true })
    await new Promise(done => (frame.onload = done))
    const ide = frame.contentWindow as Window & { touched?: true; tavomiDeployment?: object }
    // Guards the premise: if the mark were gone or tavomiDeployment were there, the request
    // awaited next would prove nothing about such a window.
    if (!ide.touched || ide.tavomiDeployment) throw new Error('The page has a window of its own')
  })
  await expect.poll(() => service.control.received('/map/').length).toBeGreaterThan(0)
  await main.evaluate(() => document.querySelector('iframe')!.remove())

  // A class page of the school's web site has the bridge too, but not a frame in it.
  await main.evaluate(
    address => tavomiDesktop!.send('open_scratch', 'online', address, '', false),
    `${service.origin}/ide/`,
  )
  await app.windows('main', 'class')
  const online = await app.page('class')
  expect(online.url()).toContain(`${service.origin}/ide/`)
  const inFrame = await online.evaluate(async () => {
    const frame = document.body.appendChild(document.createElement('iframe'))
    // The frame loads the very address of the page around it, so only its being a frame can make a
    // difference. The shared origin lets the outer page read its globals.
    frame.src = location.href
    await new Promise(done => (frame.onload = done))
    const { tavomiDesktop: bridge, tavomiDeployment: deployment } = frame.contentWindow as unknown as Record<
      string,
      unknown
    >
    return [bridge !== undefined, deployment !== undefined]
  })
  expect(inFrame).toEqual([false, true])

  // A second start brings the window back; with a token everything closes, and the portal opens as that student.
  await online.evaluate(() => tavomiDesktop!.setGlobal('scratchData', { closeScratchFlag: false }))
  await app.startAgain()
  await app.windows('main', 'class')
  const { areas, sessions } = service.control
  // The session is made at the service itself; nobody signs in through the client.
  const token = sessions.start(areas.account.first.id)
  await app.startAgain(`tavomi://wisdom?token=${token}`)
  await waitFor('the first windows to close', () => main.isClosed() && online.isClosed())
  main = await app.page('main')
  // The navigation entry keeps the address that the page was loaded with, while url() follows
  // later changes by scripts.
  const address = await main.evaluate(() => performance.getEntriesByType('navigation')[0]!.name)
  expect(new URL(address).search).toBe(`?token=${token}&iswisdom=true`)
  // That student goes right on into the blocks, and the portal stays open behind them.
  const blocks = await app.page('class')
  // The same message closed the portal for the first class above. Here both windows have to
  // remain.
  await blocks.evaluate(() => tavomiDesktop!.send('close_homepage'))
  await app.windows('main', 'class')
})

test('the browser has no answer of its own to these keys, nor to a wheel with Ctrl, and pages hear them', async ({
  app,
}) => {
  const page = await app.page('main')
  const answers = await page.evaluate(() => {
    const heard: string[] = []
    // On the window these listeners run after those nearer to the target and those added there
    // earlier, so defaultPrevented shows what they have decided. A wheel event has no key and is
    // noted by its name.
    for (const name of ['keydown', 'wheel'])
      addEventListener(name, event =>
        heard.push(`${(event as KeyboardEvent).key ?? name}: ${event.defaultPrevented}`),
      )
    const [ctrlKey, shiftKey] = [true, true]
    // Seven answers come from here, in this order, then two for Ctrl with A and two for the wheel.
    // Escape is taken only together with Shift, and Ctrl with + is left alone.
    for (const keys of [
      { key: 'F3', shiftKey },
      { key: 'F7' },
      { key: 'f', ctrlKey },
      { key: 'G', ctrlKey, shiftKey },
      { key: 'Escape', shiftKey },
      { key: 'Escape' },
      { key: '+', ctrlKey },
    ])
      document.body.dispatchEvent(new KeyboardEvent('keydown', { ...keys, bubbles: true, cancelable: true }))
    // Ctrl with A would select the whole page, which is prevented on the body; in a field it must
    // go on selecting the text.
    const field = document.body.appendChild(document.createElement('input'))
    for (const element of [document.body, field])
      element.dispatchEvent(
        new KeyboardEvent('keydown', { key: 'a', ctrlKey, bubbles: true, cancelable: true }),
      )
    // With Ctrl a wheel zooms in the browser, without it it scrolls. Only the first may be
    // prevented.
    for (const keys of [{ ctrlKey }, {}])
      document.body.dispatchEvent(new WheelEvent('wheel', { ...keys, bubbles: true, cancelable: true }))
    return heard
  })
  expect(answers).toEqual([
    'F3: true',
    'F7: true',
    'f: true',
    'G: true',
    'Escape: true',
    'Escape: false',
    '+: false',
    'a: true',
    'a: false',
    'wheel: true',
    'wheel: false',
  ])
})

test('a class asks before it closes, also after another window has closed', async ({ app }) => {
  const main = await app.page('main')
  await openClass(main)
  await main.evaluate(address => tavomiDesktop!.send('open_python', 'local', '', address), classPage)
  // Both windows must be there before either page sets its flag, as the test is about two that are
  // open at once.
  const [lesson, python] = [await app.page('class'), await app.page('python')]
  for (const page of [lesson, python])
    await page.evaluate(() => {
      tavomiDesktop!.setGlobal('scratchData', { closeScratchFlag: false })
      tavomiDesktop!.on('window_close_request', () => (document.title = '要关闭'))
    })
  const close = () => {
    // Both pages have set this key to false. The true given by the Python page must not count for
    // the class, which would then close without asking.
    tavomiDesktop!.setGlobal('scratchData', { closeScratchFlag: true })
    tavomiDesktop!.closeWindow()
  }
  // The page may go before evaluate has its answer, so the rejection is handed to unlessClosed.
  await python.evaluate(close).catch(unlessClosed)
  await app.windows('main', 'class')
  await pressClose(lesson)
  await lesson.waitForFunction(() => document.title === '要关闭')
})

test('a browser that does not start is told of in a window of the system, too', () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-app-'))
  // In the place of the system's own program.
  writeFileSync(join(folder, 'zenity'), '#!/bin/sh\nprintf %s "$*" > "$TAVOMI_FOLDER/message"', {
    mode: 0o755,
  })
  // The folder stands first in PATH, so its zenity is found before an installed one and writes its
  // arguments to the message file. DISPLAY is set, although to none that exists, because without
  // it the program would stop earlier with its words about a missing display. The browser is a
  // program that fails at once.
  const { status } = spawnSync(process.execPath, [join(dist, 'main/main.js')], {
    env: {
      ...process.env,
      PATH: `${folder}:${process.env.PATH}`,
      DISPLAY: ':none',
      TAVOMI_FOLDER: folder,
      TAVOMI_BROWSER: '/bin/false',
    },
  })
  expect([status, readFileSync(join(folder, 'message'), 'utf8')]).toEqual([
    1,
    expect.stringContaining('浏览器无法启动'),
  ])
})

test('a first start signs in the student of its address, also while the service still starts', async ({
  startApp,
}) => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-service-'))
  // Runs just long enough to leave a session in the folder. The start script then brings up a
  // service of its own on the same folder, where the token has to hold.
  const { control, close } = await startService({ folder, areas })
  const token = control.sessions.start(control.areas.account.first.id)
  await close()
  const app = await startApp({
    program: 'scripts/start.js',
    argument: `tavomi://wisdom?token=${token}`,
    environment: { TAVOMI_SERVICE: `http://127.0.0.1:${await freePort()}`, TAVOMI_SERVICE_FOLDER: folder },
  })
  const ide = await app.page('class')
  expect(new URL(ide.url()).searchParams.get('token')).toBe(token)
})

test('a login that the school has not confirmed is tried again for whoever has pressed the link again', async ({
  startApp,
  service: { control },
}) => {
  const token = control.sessions.start(control.areas.account.first.id)
  const link = `tavomi://wisdom?token=${token}`
  // The first request for the profile hangs until fail() is called and then gets a 500. With times
  // at 1, the next one is answered as usual.
  const fail = control.disturb('users:profile', { status: 500, delay: Infinity, times: 1 })
  const app = await startApp({ argument: link })
  await expect.poll(() => control.received('users:profile')).toHaveLength(1)
  // Sent while the first login still waits for its answer. The failure is released only
  // afterwards, so it meets a login for which the link has already been pressed again.
  await app.startAgain(link)
  fail()
  const ide = await app.page('class')
  expect(new URL(ide.url()).searchParams.get('token')).toBe(token)
})

test('one command starts the client with its service; a viewing start opens no portal', async ({
  startApp,
  service,
}) => {
  const outside = `${service.origin}/ide/`
  // Source text for the outside page. It reports what became of its wish for the full screen by
  // fetching full or refused, relative to /ide/, so the service's log tells the outcome without a
  // look into the page.
  const goFullScreen = `document.body.requestFullscreen().then(() => fetch('full'), () => fetch('refused'))`
  const body = `<body><script>onload = () => setTimeout(() => ${goFullScreen}, 500)</script>`
  service.control.disturb('/ide/', { status: 200, type: 'text/html', body })
  const port = await freePort()
  // Two services take part: the one of the fixture plays the outside web site, and the start
  // script brings up another on the free port, with an empty folder.
  const app = await startApp({
    program: 'scripts/start.js',
    argument: `tavomi://open?lookURL=${encodeURIComponent(outside)}`,
    environment: {
      TAVOMI_SERVICE: `http://127.0.0.1:${port}`,
      TAVOMI_SERVICE_FOLDER: mkdtempSync(join(tmpdir(), 'tavomi-service-')),
    },
    errorsExpected: true,
  })
  // Nobody has pressed anything there. A test that looks at a page does.
  await expect.poll(() => service.control.received('/ide/').at(-1)?.path).toMatch(/full|refused/)
  // The wait above ends with either outcome; this settles that it was the refusal.
  expect(service.control.received('/ide/full')).toEqual([])
  const look = await app.page('lookup')
  await expect.poll(() => look.url()).toBe(outside)
  // A page opened for viewing gets no bridge, unlike the school's class page in the first test.
  expect(await look.evaluate(() => 'tavomiDesktop' in globalThis)).toBe(false)
  // The first window does not wait for the service.
  await expect.poll(() => app.output).toMatch(/学生账号：\d{11}，密码：\S+/)
  await expect.poll(() => app.output).toContain(`本地服务：http://127.0.0.1:${port}`)

  // The title is text from outside: nothing in it runs.
  const title = encodeURIComponent('小车</title><script>localStorage.injected = 1</script>')
  // Within lookRovik an @ stands where the page's query has an &: projectId=1@mode=2 arrives as
  // ?projectId=1&mode=2.
  await app.startAgain(`tavomi://rovikPreview?lookRovik=projectId=1@mode=2&title=${title}`)
  const preview = await app.page('preview')
  expect(await preview.evaluate(() => localStorage.injected)).toBeUndefined()
  expect(new URL(preview.url()).search).toBe('?projectId=1&mode=2')
  // No portal has opened in this run so far, so nothing has filled the store. The plain start that
  // follows opens one, and the value becomes an object with an empty globalStore.
  expect(await preview.evaluate(() => tavomiDesktop!.getGlobal('globalStore'))).toBeFalsy()
  await app.startAgain()
  const main = await app.page('main')
  expect(await main.evaluate(() => tavomiDesktop!.getGlobal('globalStore'))).toEqual({ globalStore: {} })

  // Files for the main window, in the folders of the courses only.
  const download = (address: string, path: string) =>
    main.evaluate(
      (...request) =>
        new Promise<unknown[]>(done => {
          // The listener is in place before the request goes out. Those of earlier downloads may
          // hear the answer too, but their promises are settled, so another call of done changes
          // nothing.
          tavomiDesktop!.on('downstate', (...answer) => done(answer))
          tavomiDesktop!.send('mainWindow_download', ...request)
          // Whoever waits in vain learns for what.
          setTimeout(done, 60_000, ['unanswered', ...request])
        }),
      address,
      path,
    )
  const film = `${service.origin}/media/lesson.mp4`
  const file = join(app.folder, 'courseware/7/lesson.mp4')
  expect(await download(film, file)).toEqual(['completed', film])
  const kept = await main.evaluate(async () => {
    const { status, headers } = await fetch('/courseware/7/lesson.mp4')
    return [status, headers.get('content-security-policy')]
  })
  // A sandbox policy without exceptions keeps a downloaded file from running scripts or acting
  // with the client's origin when it is opened as a page.
  expect(kept).toEqual([200, 'sandbox'])
  expect(await download(film, join(app.folder, 'config.json'))).toEqual(['interrupted', film])
  // Pages are no courseware, and a file that is there stays until the new one is whole.
  expect(await download(outside, file)).toEqual(['interrupted', outside])
  service.control.disturb('/media/', { delay: Infinity })
  // Not awaited yet, as the cancel has to come while it is under way. The query tells this request
  // from the earlier one for the same film, which would otherwise end the wait below at once.
  const waiting = download(`${film}?slow`, file)
  await waitFor('the request', () => service.control.received('/media/').some(({ query }) => 'slow' in query))
  await main.evaluate(() => tavomiDesktop!.send('cancel_mainWindow_download'))
  expect((await waiting)[0]).toBe('cancelled')
  // Neither the refused page nor the cancelled film leaves a partial file beside the finished one.
  expect(readdirSync(dirname(file))).toEqual(['lesson.mp4'])

  // The service outlives every restart from inside.
  for (const restart of [1, 2]) {
    // Taken before the restart, so that the wait below knows which windows belong to the old run.
    // Without it, app.page could pick up a window that is about to go.
    const before = await app.pages()
    const page = await app.page('main')
    // The page may go before it has answered.
    await page.evaluate(() => tavomiDesktop!.send('reload_app')).catch(() => {})
    await waitFor(`restart ${restart}`, () => before.every(([, page]) => page.isClosed()))
    await app.page('lookup')
    // The viewing window is back after the restart without a further start. The next round sends
    // its message from a main window, which this start asks for.
    await app.startAgain()
  }
  await app.windows('lookup', 'main')
  // Any status will do: an answer at all shows that the service still listens.
  expect((await fetch(`http://127.0.0.1:${port}`)).status).toBeGreaterThan(0)

  // With its last window the application ends, and the service with it.
  for (const [, page] of await app.pages()) await pressClose(page)
  await app.ended()
  // Fetch rejects only when no answer comes, so even an error status from a service left running
  // would fail the test.
  await expect(fetch(`http://127.0.0.1:${port}`)).rejects.toThrow()
})

test('the splash covers the start', async ({ service, open }) => {
  // The page cannot finish its start while this answer is held, which leaves time to measure the
  // splash.
  const answer = service.control.disturb('get_unix', { delay: Infinity })
  const { account } = service.control.areas
  const token = service.control.sessions.start(account.first.id)
  const page = await open(`renderer/index.html?token=${token}`)
  expect(await page.$eval('#flashScreen', splash => splash.clientHeight)).toBe(800)
  answer()
  await page.waitForFunction(() => !document.getElementById('flashScreen'), { polling: 200 })
})

// A row holds what is missing, the switches, the additions to the environment and the words
// expected. /bin/false ends with an error at once, /bin/true with success, and the two must lead
// to different advice.
test.for([
  ['a display', [], {}, /没有显示器.*--headless/],
  [
    'a browser that works',
    ['--headless'],
    { TAVOMI_BROWSER: '/bin/false' },
    /浏览器无法启动.*\/bin\/false.*TAVOMI_BROWSER/,
  ],
  // Under such a rule it ends well, each time.
  [
    'a browser that others may use',
    ['--headless'],
    { TAVOMI_BROWSER: '/bin/true' },
    /有一条规则.*请安装没有这条规则的 Chrome 或 Edge/,
  ],
] as const)('who has a computer without %s is told the way', ([_lack, switches, more, way]) => {
  // Without these two variables no row has a display. The rows about browsers pass --headless to
  // get beyond that check.
  const { DISPLAY: _, WAYLAND_DISPLAY: __, ...environment } = process.env
  const { status, stderr } = spawnSync(process.execPath, [join(dist, 'main/main.js'), ...switches], {
    env: { ...environment, ...more, TAVOMI_FOLDER: mkdtempSync(join(tmpdir(), 'tavomi-app-')) },
    encoding: 'utf8',
  })
  expect(status).toBe(1)
  // One element means one line: the advice stands alone, with no stack trace around it.
  expect(stderr.trim().split('\n')).toEqual([expect.stringMatching(way)])
})
