/*
 * Goes through the site as a child with a tablet would, with a finger in place of the mouse.
 * onTablet prepares a page before its own scripts run: it signs the child in by a token and
 * removes browser features, so code that needs one of them fails here. swipe sends bare touch
 * events and leaves it to the browser whether they scroll, drag or navigate. Where onTablet is
 * used it goes in through `before`, since its changes reach only documents loaded later.
 */
import type { Page } from 'puppeteer-core'
import { bookByName } from '#service/lessons/announce'
import { startSecondTeacher } from '#service/second-teacher'
import { pausesAt, startTeacher } from '#service/teacher'
import { type Ide, place, run } from '#test/harness/blocks'
import { uncoveredIde } from '#test/harness/class-ide'
import { openCostumes, PaintDialog } from '#test/harness/paint'
import { standInForSite } from '#test/harness/secure-site'
import { click, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import { begin, takesPart } from '#test/harness/whole-lesson'

const app = 'Mozilla/5.0 (iPad) AppleWebKit/605.1.15 tavomi/2.3.1'

/** The page has the tablet app's object, and lacks what the engine of tablets has not had for long, or never. */
async function onTablet(page: Page, token: string) {
  await page.setUserAgent({ userAgent: app })
  await page.evaluateOnNewDocument(value => {
    // This also runs in frames. A blank document has no host, and reading its localStorage could
    // throw.
    if (!location.host) return
    localStorage.setItem('token', JSON.stringify(value))
    const global = globalThis as Record<string, unknown>
    // The app's object is for the top page alone; frames inside it do without.
    if (parent === self) global.tavomi = { LoginManager: {}, UIManager: {}, exports: {} }
    for (const name of ['requestIdleCallback', 'cancelIdleCallback', 'scheduler']) delete global[name]
    for (const [owner, names] of [
      [AbortSignal, ['any']],
      [Map, ['groupBy']],
      [Object, ['groupBy']],
      [Promise, ['try', 'withResolvers']],
      [URL, ['canParse', 'parse']],
      [Set.prototype, ['difference', 'intersection', 'isSubsetOf', 'union']],
      [Element.prototype, ['checkVisibility']],
      [CanvasRenderingContext2D.prototype, ['filter', 'reset']],
      [MouseEvent.prototype, ['movementX', 'movementY']],
      [PointerEvent.prototype, ['getCoalescedEvents']],
      [Navigator.prototype, ['connection', 'getBattery']],
    ] as const)
      for (const name of names) delete (owner as unknown as Record<string, unknown>)[name]
  }, token)
}

/** A finger that goes from one place to another, as broad as a child's: the browser looks for what it means. */
async function swipe(page: Page, x: number, y: number, right: number, down: number) {
  const session = await page.createCDPSession()
  const touch = (type: 'touchStart' | 'touchMove', part: number) =>
    session.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: [{ x: x + right * part, y: y + down * part, radiusX: 10, radiusY: 10 }],
    })
  await touch('touchStart', 0)
  // Adding 0.1 repeatedly ends slightly below 1, and the next sum is about 1.1. The bound of 1.05
  // lies between them, so there are ten moves whatever the rounding.
  for (let part = 0.1; part < 1.05; part += 0.1) await touch('touchMove', part)
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await session.detach()
}

/**
 * The flyout's scrollY falls as it scrolls down; the minus makes the number grow instead.
 */
const scrolled = (ide: Ide) => run<number>(ide, 'return -flyout.scrollY')
const turns = (ide: Ide) => run<number>(ide, `return workspace.getBlocksByType('motion_turnright').length`)

test('a child with a tablet goes from the home page to the blocks, and finds and takes them with a finger', async ({
  service,
  open,
}) => {
  const { account, lessons } = service.control.areas
  lessons.set(account.first.id, [])
  const token = service.control.sessions.start(account.first.id)
  const page = await open('renderer/', { size: [1280, 960], before: page => onTablet(page, token) })
  await sees(page, '欢迎来到塔沃米优王国')
  await standInForSite(page, `${service.origin}/scratch`)
  await click(page, '图形编程')

  const ide = await uncoveredIde(page)
  const block = await place(ide, 'motion_turnright', 'flyout')
  const before = await scrolled(ide)
  await swipe(page, block.x, block.y, 10, -60)
  // A precision of -1 allows a difference below 5, so 60 pixels of finger must give nearly 60 of
  // scrolling.
  await expect.poll(() => scrolled(ide)).toBeCloseTo(before + 60, -1)
  expect(await turns(ide)).toBe(0)
  // The block has moved up with the flyout, so the finger starts 60 higher. This time it goes
  // mostly sideways, which takes the block out.
  await swipe(page, block.x, block.y - 60, 300, 200)
  await expect.poll(() => turns(ide)).toBe(1)
  await picture(page, 'tablet')
})

test('a finger beside the bars of a zoomed paint board moves it, and neither paints nor presses', async ({
  service,
  open,
}) => {
  const token = service.control.sessions.start(service.control.areas.account.first.id)
  const { page, frame } = await openCostumes(`token=${token}`, (path, { before }) =>
    open(path, {
      errorsExpected: true,
      // The harness may have preparations of its own for the page; both have to be done before it
      // loads.
      before: page => Promise.all([before?.(page), onTablet(page, token)]),
    }),
  )
  const paint = new PaintDialog(page, frame)
  await paint.open('可乐1')
  // The board has to be larger than its window for the bars to have room to move.
  for (let times = 0; times < 2; times++) await paint.press('放大')
  const placeOf = async (bar: string) => (await (await frame.$(`[class*=${bar}] > div`))!.boundingBox())!
  const across = await placeOf('across')
  // The finger lands one pixel below the bar, not on it. With a radius of 10 it still overlaps the
  // bar.
  await swipe(page, across.x + across.width / 2, across.y + across.height + 1, 40, 0)
  await expect.poll(async () => (await placeOf('across')).x).toBeGreaterThan(across.x + 20)
  const down = await placeOf('down')
  await swipe(page, down.x - 1, down.y + down.height / 2, 0, 40)
  await expect.poll(async () => (await placeOf('down')).y).toBeGreaterThan(down.y + 20)
  // The pointer of the paint history would have moved on with a stroke.
  expect((await paint.state()).pointer, 'nothing was painted').toBe(0)
  await picture(page, 'tablet-paint-board')
})

test.for(['renderer/', 'static/web/', 'static/ide/'])(
  'a finger that draws to the side on %s does not lead back to the page before',
  async (path, { open }) => {
    const page = await open('test/pages/', { errorsExpected: true })
    // The browser leads back only to a page that somebody has touched.
    await page.touchscreen.tap(20, 700)
    // This second page gives the history an entry to go back to, without which the swipe would
    // prove nothing.
    await page.goto(`http://127.0.0.1/${path}`)
    await swipe(page, 50, 700, 900, 0)
    // That would take a moment.
    await page.evaluate(() => new Promise(done => setTimeout(done, 300)))
    expect(page.url()).toContain(path)
  },
)

test.for(['blocks', 'second'] as const)(
  'a child with only its fingers gets through a whole lesson: %s',
  { timeout: 400_000 },
  async (kind, { service, open }) => {
    const { control, origin } = service
    const quick = 30
    // For the child's own work there is time, as in any lesson.
    startTeacher(service, { ...pausesAt(quick), practising: pausesAt(1).practising })
    startSecondTeacher(service, pausesAt(quick))
    control.areas.lessons.signingIn /= quick
    bookByName(control, kind)
    const token = control.sessions.start(control.areas.account.first.id)
    const page = await open('static/web/', { size: [1280, 960], before: page => onTablet(page, token) })
    await page.setViewport({ width: 1280, height: 960, isMobile: true, hasTouch: true })
    // Helpers that click through page.mouse now tap, so the lesson runs without a mouse click from
    // them.
    page.mouse.click = (x, y) => page.touchscreen.tap(x, y)
    await page.goto(`${origin}/scratch?token=${token}`)
    await begin(page)
    await takesPart[kind](page)
    await sees(page, '这节课已经结束')
    await picture(page, `tablet-lesson-over-${kind}`)
  },
)
