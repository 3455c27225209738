import type { Page } from 'puppeteer-core'
import type { Point } from '#common/school/slide-board'
import type { Service } from '#service/core/service'
import type { BookedLesson } from '#service/lessons/control'
import { account as teacher } from '#service/teacher'
import { type TestApp, waitFor } from './app'
import { click, enterLesson, sees, signIn } from './sign-in'

export interface SecondClass {
  /** The class window. */
  page: Page
  /** "u-" and the student's id. */
  student: string
  /** Of messages as well as of sound and picture. */
  channel: string
}

/**
 * Signs in and presses "上课" for a lesson in the second live classroom, which begins `startsIn` after the entry.
 * @param beforeEntry what the student does on the block class page, which comes first
 */
export async function enterSecondClass(
  service: Service,
  app: TestApp,
  lesson: Partial<BookedLesson> = {},
  beforeEntry?: (page: Page) => Promise<unknown>,
): Promise<SecondClass> {
  const { control } = service
  const { account, lessons } = control.areas
  const { id } = account.first
  const booked = { startsIn: -60_000, title: '小猫捉迷藏', tim_rtc_sdk: true, ...lesson }
  const [set] = lessons.set(id, [booked])
  const path = '/login_tim'
  const entry = control.disturb(path, { delay: Infinity })
  const main = await app.page('main')
  await signIn(main, service)
  await enterLesson(main)
  const page = await app.page('class')
  await waitFor('the entry', () => control.received(path).length)
  await beforeEntry?.(page)
  set!.start = control.now() + booked.startsIn
  entry()
  await page.waitForFunction(() => location.hash.startsWith('#/agora'))
  return { page, student: `u-${id}`, channel: `class-${set!.series * 10}` }
}

/** Presses the notice away, until the device test behind it is done too. */
export async function beginLesson(page: Page): Promise<void> {
  await sees(page, '正式开始上课啦')
  await click(page, '确定')
  await page.waitForFunction(() => !document.querySelector('[role=dialog], [role=progressbar]'), {
    polling: 100,
  })
}

/** Plays the teacher: the description names the command. */
export function command(service: Service, student: string, ...fields: string[]): void {
  const description = fields.join('||')
  service.control.areas.messaging.command(teacher, student, { messageType: 'RAW', description })
}

/** The child draws on the open slide. */
export async function drawOnSlide(page: Page, tool: string, ...points: Point[]): Promise<void> {
  await page.locator(`[title="${tool}"]`).click()
  const { left, top } = await page.$eval('#cover', cover => cover.getBoundingClientRect().toJSON())
  const [first, ...others] = points.map(({ x, y }) => [left + x, top + y] as const)
  await page.mouse.move(...first!)
  await page.mouse.down()
  for (const point of others) await page.mouse.move(...point, { steps: 4 })
  await page.mouse.up()
}
