import { AgoraSocketEvents } from '#common/school/second-class'
import { bookByName } from '#service/lessons/announce'
import { startSecondTeacher } from '#service/second-teacher'
import { pausesAt, startTeacher } from '#service/teacher'
import { openLine } from '#test/harness/line'
import { enterLesson, sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import { begin, takesPart } from '#test/harness/whole-lesson'

test.for(['blocks', 'second'] as const)(
  'connections that die in silence under an open question cost no lesson: %s',
  { timeout: 400_000 },
  async (kind, { service, startApp }) => {
    const { control } = service
    const quick = 30
    startTeacher(service, pausesAt(quick))
    startSecondTeacher(service, pausesAt(quick))
    control.areas.lessons.signingIn /= quick
    bookByName(control, kind)
    const line = await openLine(service.origin)
    const environment = { TAVOMI_SERVICE: line.origin }
    const app = await startApp({ screen: [1280, 800], environment, errorsExpected: true })
    const main = await app.page('main')
    await signIn(main, service)
    await enterLesson(main)
    const page = await app.page('class')
    await begin(page)
    await sees(page, '该用哪一块积木')
    line.die()
    await takesPart[kind](page)
    await sees(page, '这节课已经结束')
    const { liveClass, secondClass } = control.areas
    const joins = kind === 'blocks' ? liveClass.joins : secondClass.received(AgoraSocketEvents.STU_JOIN)
    expect(joins.length).toBeGreaterThan(1)
    await picture(page, `poor-line-${kind}`)
    line.close()
  },
)

test('a picture comes although all idle connections have died', async ({ service, open }) => {
  const line = await openLine(service.origin)
  const page = await open('test/pages/picture.html')
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90"><circle r="90" /></svg>'
  const picture = line.origin + service.control.areas.assets.put('circle.svg', drawing)
  // As many at once as a browser opens to one host.
  service.control.disturb('circle', { delay: 500, times: 6 })
  await page.evaluate(async address => {
    const first = Array.from({ length: 6 }, (_, at) => {
      const image = new Image()
      image.src = `${address}?${at}`
      return image.decode()
    })
    await Promise.all(first)
  }, picture)
  line.die()
  await page.evaluate(
    address => (globalThis as unknown as { show(src: string): void }).show(address),
    picture,
  )
  await page.waitForFunction(() => document.querySelector('img')?.checkVisibility(), { timeout: 30_000 })
  line.close()
})
