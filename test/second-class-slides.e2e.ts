/*
 * Plays one live lesson on shared slides, from watching to drawing to a reload. A simulated
 * teacher and classmate draw through the service's controls, while the child uses mouse and
 * keyboard in the real page. What is seen is read from canvas pixels, and what was sent is read
 * from the lists the service holds. The steps build on one another: the teacher's arrow and the
 * child's first square stay on the first slide and serve as witnesses in later checks, so the
 * order matters.
 */
import type { Page } from 'puppeteer-core'
import { AgoraSocketEvents as events } from '#common/school/second-class'
import type { BoardEntry, Point } from '#common/school/slide-board'
import { oddEntries, writeOddly } from '#test/harness/odd-messages'
import { beginLesson, command, drawOnSlide, enterSecondClass } from '#test/harness/second-class'
import { comeBackReleased } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

const classmate = 'u-2001'

/** The colour that is seen there, as far as somebody has drawn. */
const colorAt = (page: Page, { x, y }: Point) =>
  page.$$eval(
    '[aria-label="ppt上课"] canvas',
    (layers, left, top) => {
      // One entry per canvas, in document order. An alpha of 200 or less counts as not drawn,
      // which keeps faint edges of a stroke from passing as a colour.
      const pixels = layers.map(layer => {
        const { data } = (layer as HTMLCanvasElement).getContext('2d')!.getImageData(left, top, 1, 1)
        // The pixel 6, 214, 160 becomes '06d6a0'. Without the padding it would be '6d6a0' and
        // match no expected colour.
        return data[3]! > 200 ? [...data.slice(0, 3)].map(part => part.toString(16).padStart(2, '0')) : []
      })
      // The last canvas with a colour wins, and where none has one the answer is an empty string.
      return pixels.findLast(({ length }) => length)?.join('') ?? ''
    },
    x,
    y,
  )

test('teacher and children draw on the slides', { timeout: 300_000 }, async ({ service, startApp }) => {
  const { control } = service
  const { secondClass } = control.areas
  // What leaves while the connection breaks shows in the console.
  const app = await startApp({ screen: [1280, 800], errorsExpected: true })
  // Neither the list of slides nor the second one's picture comes at once.
  const slides = ['/lessons/pictures/course-1.svg', '/lessons/pictures/course-2.svg?slide']
  control.disturb('getCourseware', { status: 500, times: 1 })
  const { page, student, channel } = await enterSecondClass(service, app, { slides })
  await beginLesson(page)

  // Teacher and child draw on the slide.
  const host = secondClass.teacherOf(student)
  command(service, student, '加入ppt画板', '1000', '562', '0')
  await page.waitForSelector('[aria-label="ppt上课"] img')
  const arrow = { x: 400, y: 100, x1: 380, y1: 80, x2: 380, y2: 120, x3: 200, y3: 100 }
  host.draw({ method: 'mergeArrow', color: '#ef476f', size: 8, params: arrow })
  // Halfway between the arrow's ends at x 400 and x 200, on its axis.
  const onArrow = { x: 300, y: 100 }
  await expect.poll(() => colorAt(page, onArrow)).toBe('ef476f')
  // Before the invitation the child may watch but has no tools. The arrow is already visible here,
  // so the board has had its chance to show them.
  expect(await page.$('[title="矩形"]')).toBeNull()
  await picture(page, 'slides-watching')
  command(service, student, '邀请ppt画板')
  host.helps(student, true)
  // An update carries the slide's whole list, not just the new stroke: after the word it reads '0
  // mergeRect fillText', with the slide's index in front.
  const lists = () =>
    secondClass
      .received<{ info: string; index: number }>(events.HELPER_CANVAS_UPDATE, student)
      .map(({ info, index }) =>
        [index, ...JSON.parse(info).map(({ method }: BoardEntry) => method)].join(' '),
      )
  // The release is never heard.
  await page.locator('[title="矩形"]').click()
  // The mouse wants page coordinates, so the corner of the cover is added. colorAt counts from the
  // canvas's own corner.
  const { x, y } = (await (await page.$('#cover'))!.boundingBox())!
  await page.mouse.move(x + 100, y + 200)
  await page.mouse.down()
  await page.mouse.move(x + 300, y + 300, { steps: 4 })
  await comeBackReleased(page, x + 310, y + 300)
  // The button is still down for the driver, so this entry proves that the stroke ended without a
  // release. The late release below must not add a second one.
  await expect.poll(lists).toEqual(['0 mergeRect'])
  await page.mouse.up()
  await drawOnSlide(page, '文本', { x: 500, y: 400 })
  await page.waitForFunction(() => document.activeElement?.getAttribute('aria-label') === '文本')
  await page.keyboard.type('小猫')
  await picture(page, 'slides-writing')
  await page.keyboard.press('Enter')
  await expect.poll(lists).toEqual(['0 mergeRect', '0 mergeRect fillText'])
  // On the left edge of the child's square, which runs from 100, 200 to 300, 300.
  const onSquare = { x: 100, y: 250 }
  // The first undo concerns the word, so the square stays. Clearing takes it away, and the next
  // undo brings it back, as clearing is itself a step that can be undone.
  for (const [deed, seen] of [
    ['撤销', '073b4c'],
    ['清空', ''],
    ['撤销', '073b4c'],
  ] as const) {
    await page.click(`[title="${deed}"]`)
    await expect.poll(() => colorAt(page, onSquare)).toBe(seen)
    expect(await colorAt(page, onArrow)).toBe('ef476f')
  }

  // The teacher takes back one stroke, not all of them.
  const onWord = { x: 700, y: 60 }
  host.draw({ method: 'mergeRect', color: '#06d6a0', size: 9, params: { left: 700, top: 20, w: 80, h: 80 } })
  await expect.poll(() => colorAt(page, onWord)).toBe('06d6a0')
  host.undo()
  await expect.poll(() => colorAt(page, onWord)).toBe('')
  expect(await colorAt(page, onArrow)).toBe('ef476f')

  // The teacher's light stays until the teacher draws again.
  const lit = { x: 600, y: 350 }
  host.point(lit.x, lit.y)
  await expect.poll(() => colorAt(page, lit)).toBe('fb3c3c')
  // Undoing ends the light as well, and takes the arrow with it, since the green square was
  // already undone.
  host.undo()
  await expect.poll(() => colorAt(page, onArrow)).toBe('')
  expect(await colorAt(page, lit)).toBe('')
  host.draw({ method: 'mergeArrow', color: '#ef476f', size: 8, params: arrow })
  await expect.poll(() => colorAt(page, onArrow)).toBe('ef476f')

  // Child and classmate draw at the same moment, again and again.
  const others: BoardEntry[] = []
  // Eight columns, at x 100, 200 and so on up to 800.
  const places = Array.from({ length: 8 }, (_, index) => 100 + index * 100)
  for (const left of places) {
    // Not awaited yet, so that the classmate's three lists arrive while the child's mouse is still
    // dragging.
    const mine = drawOnSlide(page, '矩形', { x: left, y: 440 }, { x: left + 50, y: 480 })
    for (const top of [330, 360, 390]) {
      const params = { left, top, w: 50, h: 10 }
      others.push({ method: 'mergeRect', color: '#ffd166', size: 5, params })
      // The list is sent whole and grows to 24 entries. A copy goes out because more is pushed
      // later.
      host.drawAs(classmate, [...others])
      await new Promise(done => setTimeout(done, 60))
    }
    await mine
  }
  const drawn = () => host.drawnBy(student, 0).length
  // The square from the beginning and the eight new ones make nine.
  await expect.poll(drawn).toBe(1 + places.length)
  const colors = (top: number) => Promise.all(places.map(x => colorAt(page, { x, y: top })))
  // The lowest yellow row spans y 390 to 400 and the child's squares y 440 to 480, so 395 and 460
  // hit their left edges halfway down.
  await expect.poll(() => colors(395)).toEqual(places.map(() => 'ffd166'))
  expect(await colors(460)).toEqual(places.map(() => '073b4c'))
  await picture(page, 'slides-together')

  // Whatever the classmate sends with a client of their own, the slides go on, and so does the class.
  const failures: unknown[] = []
  page.on('pageerror', failure => failures.push(failure))
  for (const to of [student, channel]) writeOddly(service, classmate, to)
  // The list without its last rectangle makes the effect visible: y 395 in the last column goes
  // blank while 365 stays, so the good entries were taken in spite of the odd ones.
  host.drawAs(classmate, [...(oddEntries as BoardEntry[]), ...others.slice(0, -1)])
  const last = places.at(-1)!
  await expect.poll(() => colorAt(page, { x: last, y: 395 })).toBe('')
  expect(await colorAt(page, { x: last, y: 365 })).toBe('ffd166')
  host.drawAs(classmate, others)
  await expect.poll(() => colorAt(page, { x: last, y: 395 })).toBe('ffd166')
  expect(failures).toEqual([])

  // A stroke belongs to the slide on which it was drawn.
  const turn = async (slide: number) => {
    host.openSlide(slide)
    command(service, student, '切换ppt画板')
    await page.waitForFunction(
      name => {
        // A picture that failed to load has a natural width of 0, so the name in the address alone
        // is not enough. Slide 0 shows course-1.
        const image = document.querySelector<HTMLImageElement>('[aria-label="ppt上课"] img')
        return image?.src.includes(name) && image.naturalWidth > 0
      },
      { polling: 100 },
      `course-${slide + 1}`,
    )
  }
  control.disturb('course-2.svg', { status: 500, times: 1 })
  // The slide turns right after the circle, so its entry may still be under way. It must count for
  // slide 0 and leave slide 1 empty.
  await drawOnSlide(page, '圆形', { x: 850, y: 250 }, { x: 900, y: 300 })
  await turn(1)
  await expect.poll(() => colorAt(page, onArrow)).toBe('')
  await turn(0)
  await expect.poll(drawn).toBe(2 + places.length)
  expect(host.drawnBy(student, 1)).toEqual([])

  // Without a connection the child draws on.
  const release = control.disturb('socket', { cut: true })
  control.drop('socket')
  await drawOnSlide(
    page,
    '笔',
    { x: 600, y: 200 },
    { x: 650, y: 260 },
    { x: 700, y: 200 },
    { x: 750, y: 260 },
  )
  release()
  await expect.poll(drawn).toBe(3 + places.length)

  // A page that is loaded anew comes back to the slides, also to one that the teacher has added.
  host.addSlide(`${service.origin}/lessons/pictures/course-3.svg`)
  await turn(2)
  await turn(0)
  const isBack = async () => {
    await expect.poll(() => colors(460)).toEqual(places.map(() => '073b4c'))
    await expect.poll(() => colors(395)).toEqual(places.map(() => 'ffd166'))
    await expect.poll(() => colorAt(page, onArrow)).toBe('ef476f')
  }
  await isBack()
  command(service, student, '刷新')
  // The old page must be gone first, or the checks could pass on what it still shows.
  await page.waitForFunction(() => !document.querySelector('[aria-label="ppt上课"]'), { polling: 100 })
  await beginLesson(page)
  await isBack()
  // The right to draw has survived the reload too.
  await page.waitForSelector('[title="矩形"]')
  expect(drawn()).toBe(3 + places.length)
  await turn(2)

  // It goes when the teacher comes back.
  host.openSlide(0)
  // No command to turn the slide goes out here. The page stood on the third slide and has to find
  // the first by itself.
  secondClass.teacherJoins()
  await page.waitForSelector('[aria-label="ppt上课"] img[src*="course-1"]')
  // Emptied and refilled in place, so that errors of another kind remain in the same array.
  app.errors.splice(0, Infinity, ...app.errors.filter(error => !/socket|500/.test(error)))
})
