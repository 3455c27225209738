/*
 * Cuts, delays and refuses the connections of running class pages, and checks that lessons,
 * pictures, films and stars still arrive. There are two tools for this: a line from openLine,
 * whose origin takes the place of the service's and whose connections die together, and the
 * service's own control, which disturbs, drops or sends away chosen paths. A test first waits
 * until the page has reached a known state, then breaks something, then polls for the recovery.
 * Whatever is counted on the service's side, such as joins or received requests, proves that the
 * page really came back.
 */
import type { Page } from 'puppeteer-core'
import { deploymentAt } from '#common/deployment'
import { classSocketPath } from '#common/school/class-socket'
import type { Course } from '#common/school/lesson'
import { mediaRoomPath } from '#common/school/media-room'
import { messagingPath } from '#common/school/messages'
import { AgoraSocketEvents } from '#common/school/second-class'
import type { Service } from '#service/core/service'
import { bookByName } from '#service/lessons/announce'
import { startSecondTeacher } from '#service/second-teacher'
import { pausesAt, startTeacher, account as teacher } from '#service/teacher'
import { relayOrigins } from '#test/harness/browser'
import { uncoveredIde } from '#test/harness/class-ide'
import { takePart } from '#test/harness/class-people'
import { openLine } from '#test/harness/line'
import { click, enterLesson, sees, signIn } from '#test/harness/sign-in'
import { expect, type OpenOptions, picture, test } from '#test/harness/test'
import { begin, takesPart } from '#test/harness/whole-lesson'

type Open = (path: string, options?: OpenOptions) => Promise<Page>

test.for(['blocks', 'second'] as const)(
  'connections that die in silence under an open question cost no lesson: %s',
  { timeout: 400_000 },
  async (kind, { service, startApp }) => {
    const { control } = service
    // One factor shortens the pauses of both teachers and the sign-in time together, so the lesson
    // runs faster without one part overtaking another.
    const quick = 30
    startTeacher(service, pausesAt(quick))
    startSecondTeacher(service, pausesAt(quick))
    control.areas.lessons.signingIn /= quick
    bookByName(control, kind)
    const line = await openLine(service.origin)
    // The app gets the line's origin as its service, so its requests travel over connections that
    // the test can kill.
    const environment = { TAVOMI_SERVICE: line.origin }
    const app = await startApp({ screen: [1280, 800], environment, errorsExpected: true })
    const main = await app.page('main')
    await signIn(main, service)
    await enterLesson(main)
    const page = await app.page('class')
    await begin(page)
    await sees(page, '该用哪一块积木')
    // Stars that were asked for on a dead connection are asked for again when the child wants it.
    await page.evaluate(() => {
      setInterval(() => {
        const boxes = [...document.querySelectorAll<HTMLElement>('[role=alertdialog]')]
        const failed = boxes.find(({ innerText }) => innerText.includes('获取积分失败'))
        failed?.querySelector<HTMLElement>('footer button')?.click()
      }, 500)
    })
    // The question is already on the screen here, so the child's answers and the rest of the
    // lesson have to get through after the connections are gone.
    line.die()
    await takesPart[kind](page)
    await sees(page, '这节课已经结束')
    const { liveClass, secondClass } = control.areas
    // The two kinds of class record a join in different places: one in a list of its own, the
    // other as a received socket event.
    const joins = kind === 'blocks' ? liveClass.joins : secondClass.received(AgoraSocketEvents.STU_JOIN)
    // The first join came before the line died, so a second one shows that the page joined again.
    expect(joins.length).toBeGreaterThan(1)
    await picture(page, `poor-line-${kind}`)
    line.close()
  },
)

test('a picture comes although all idle connections have died', async ({ service, open }) => {
  const line = await openLine(service.origin)
  const page = await open('test/pages/picture.html')
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90"><circle r="90" /></svg>'
  // The path comes from the service's assets but the origin is the line's, so the image is fetched
  // over connections that die later.
  const picture = line.origin + service.control.areas.assets.put('circle.svg', drawing)
  // As many at once as a browser opens to one host.
  service.control.disturb('circle', { delay: 500, times: 6 })
  // The number in the query makes six different addresses, from ?0 to ?5, so the browser cannot
  // answer five of them from the first. With each reply held for 500 ms, they overlap and need six
  // connections.
  await page.evaluate(async address => {
    const first = Array.from({ length: 6 }, (_, at) => {
      const image = new Image()
      image.src = `${address}?${at}`
      return image.decode()
    })
    // All six must be decoded before the line dies, so that their connections are idle and not in
    // the middle of a reply.
    await Promise.all(first)
  }, picture)
  line.die()
  await page.evaluate(
    address => (globalThis as unknown as { show(src: string): void }).show(address),
    picture,
  )
  // The browser may try one dead connection after another before it opens a new one, hence the
  // long timeout.
  await page.waitForFunction(() => document.querySelector('img')?.checkVisibility(), { timeout: 30_000 })
  line.close()
})

/** Opens the class page of a lesson that has begun, and comes in. */
async function comeIn(service: Service, open: Open, origin = service.origin) {
  const { account, lessons } = service.control.areas
  // The film test names this id, 31, in its VIDEO command, so the two must stay the same.
  const courseFields = { videos: [{ id: 31 }] } as Partial<Course>
  const [lesson] = lessons.set(account.first.id, [{ startsIn: -60_000, title: '小猫学走路', courseFields }])
  const token = service.control.sessions.start(account.first.id)
  const settings = deploymentAt(origin)
  const page = await open(`static/web/index.html?token=${token}#/scratch`, {
    errorsExpected: true,
    // The settings must be in place before the page's own scripts run, so they are assigned on
    // each new document and not after loading.
    before: page =>
      page.evaluateOnNewDocument(own => Object.assign(globalThis, { tavomiDeployment: own }), settings),
  })
  await takePart(page, service)
  return { page, course: lesson!.course }
}

test.for(['blocks', 'second'] as const)(
  'whom the service refuses works alone, comes in by itself, and comes back after the next refusal: %s',
  async (kind, { service, open }) => {
    const { control } = service
    const { account, lessons, messaging, rtc } = control.areas
    const { id } = account.first
    const student = `u-${id}`
    const isSecond = kind === 'second'
    const [lesson] = lessons.set(id, [{ startsIn: -60_000, title: '小猫学走路', tim_rtc_sdk: isSecond }])
    // The room follows from the kind of lesson: a series of 7 gives class-70, while the other kind
    // uses the course itself.
    const room = isSecond ? `class-${lesson!.series * 10}` : lesson!.course
    const isInRoom = () => rtc.members(room).some(({ person }) => person === student)
    // The refusal lasts until the returned function is called, so the child can work alone for as
    // long as the test needs.
    const refused = control.disturb('/login_tim', { status: 500 })
    const page = await open(`static/web/index.html?token=${control.sessions.start(id)}#/scratch`, {
      errorsExpected: true,
    })
    await click(page, '先自己创作')
    await (await uncoveredIde(page)).locator('[aria-label=运行]').click()
    await picture(page, `refused-${kind}`)
    refused()
    await sees(page, '正式开始上课啦')
    await click(page, isSecond ? '确定' : '确认')
    await expect.poll(isInRoom).toBe(true)

    // All logins have run out.
    control.setClockOffset(48 * 3_600_000)
    // The clock is 48 hours ahead by now. Both connections are cut only after that, so coming back
    // needs a login that the service no longer accepts.
    control.sendAway(messagingPath)
    control.drop(mediaRoomPath)
    messaging.write(teacher, student, '你还在吗？')
    await sees(page, '你还在吗？')
    // The message has arrived, so messaging has recovered, yet the room stays empty until the
    // clock is set back.
    expect(isInRoom()).toBe(false)
    control.setClockOffset(0)
    await expect.poll(isInRoom).toBe(true)
    await picture(page, `back-${kind}`)
  },
)

test('a socket that gets no answer, or is sent away, keeps the child out of its class for seconds only', async ({
  service,
  open,
}) => {
  const { control } = service
  await comeIn(service, open)
  // The delay is set before the drop, so the very next attempt to connect is the one that hangs.
  // It holds for one attempt, and a later one gets through.
  control.disturb(classSocketPath, { delay: Infinity, times: 1 })
  control.drop(classSocketPath)
  // The join from comeIn is the first; the hanging attempt adds none, so 2 means that the page
  // gave up waiting and tried again.
  await expect.poll(() => control.areas.liveClass.joins.length).toBe(2)
  control.sendAway(classSocketPath)
  await expect.poll(() => control.areas.liveClass.joins.length).toBe(3)
})

test('a connection that is away at the lesson’s end costs no child its stars', async ({ service, open }) => {
  const { control } = service
  const { account, grantStars, messaging } = control.areas
  const { id } = account.first
  const { page, course } = await comeIn(service, open)
  // What comes before the first ones counts as old.
  const stars = grantStars(id, course, 1)
  await page.waitForFunction(
    all => Number(document.querySelector('.total b')?.textContent) === all,
    {},
    stars,
  )
  // The six stars are granted while the socket is down, and the end of the class comes by
  // messaging, a different way.
  control.drop(classSocketPath)
  grantStars(id, course, 6)
  messaging.command(teacher, `u-${id}`, { type: 'CLASS_OVER' })
  await sees(page, '恭喜你本节课一共获得了')
})

test('a film goes on although its beginning, loaded ahead, and a later piece have died on their way', async ({
  service,
  open,
}) => {
  const { control } = service
  const line = await openLine(service.origin)
  // The page itself comes from another origin than the line, so the line's is registered here and
  // taken out again at the end.
  relayOrigins.add(line.origin)
  control.disturb('lesson-0.ts', { delay: Infinity, times: 1 })
  control.disturb('lesson-1.ts', { bytesPerSecond: 10_000, times: 1 })
  const { page } = await comeIn(service, open, line.origin)
  // The first piece must have been asked for, and be hanging, before the film starts; otherwise
  // the film's own request would meet the delay.
  await expect.poll(() => control.received('lesson-0.ts').length).toBe(1)
  const film = { type: 'VIDEO', id: 31, name: '小猫学走路' }
  control.areas.messaging.command(teacher, `u-${control.areas.account.first.id}`, film)
  await expect.poll(() => control.received('lesson-1.ts').length).toBe(1)
  // Its first bytes have come.
  await new Promise(done => setTimeout(done, 1000))
  line.die()
  // Passing five seconds needs pieces that arrived after the line died.
  await page.waitForFunction(() => document.querySelector<HTMLVideoElement>('.player video')!.currentTime > 5)
  relayOrigins.delete(line.origin)
  line.close()
})
