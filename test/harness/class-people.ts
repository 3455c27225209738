import type { Page } from 'puppeteer-core'
import type { RoomEntry } from '#common/school/media-room'
import type { Service } from '#service/core/service'
import type { BookedLesson } from '#service/lessons/control'
import { account as teacher } from '#service/teacher'
import type { PersonPage } from '../pages/teacher'
import type { TestApp } from './app'
import { countVoices } from './count-voices'
import { lookAt } from './look-at'
import { click, enterLesson, sees, signIn } from './sign-in'
import { expect } from './test'

declare const person: PersonPage

export const classmate = 'u-2001'

interface ClassParts {
  service: Service
  /** What is special about the lesson. */
  lesson?: Partial<BookedLesson>
  /** Runs before the child comes in. */
  before?(page: Page): Promise<void>
  app: TestApp
  open(path: string): Promise<Page>
}

/** What a page gets of somebody whose picture and voice it has asked for. */
export async function getsOf(page: Page, person: string): Promise<{ sees: boolean; hears: boolean }> {
  const [, sees] = await page.evaluate(lookAt, `#video-${person}`)
  return { sees, hears: (await page.evaluate(countVoices, `#audio-${person}`)) > 0 }
}

/** The child presses the notice of the lesson's begin away, and is in class. */
export async function takePart(page: Page, { control }: Service): Promise<void> {
  const { liveClass } = control.areas
  const before = liveClass.joins.length
  await sees(page, '正式开始上课啦')
  await click(page, '确认')
  await expect.poll(() => liveClass.joins.length).toBe(before + 1)
}

/** A class with the child in the application, and teacher and classmate in another browser. */
export async function startClass({ service, app, open, lesson: fields, before }: ClassParts) {
  const { account, lessons, liveClass, rtc } = service.control.areas
  const id = account.first.id
  const [lesson] = lessons.set(id, [{ startsIn: -60_000, title: '小猫捉迷藏', ...fields }])
  const main = await app.page('main')
  await signIn(main, service)
  await enterLesson(main)

  const enter = async (name: string) => {
    const page = await open('test/pages/teacher.html')
    await page.waitForFunction(() => 'person' in globalThis)
    await page.evaluate((entry: RoomEntry) => person.enter(entry), rtc.entry(name, lesson!.course))
    return page
  }
  const teacherPage = await enter(teacher)
  const classmatePage = await enter(classmate)
  const page = await app.page('class')
  await sees(page, '正式开始上课啦')
  await before?.(page)
  await takePart(page, service)
  liveClass.setStatus(id, { teacherCameraStatus: true, teacherAudioStatus: true })
  return { id, page, teacherPage, classmatePage, room: lesson!.course }
}
