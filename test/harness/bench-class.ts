import type { Page } from 'puppeteer-core'
import { deploymentAt } from '#common/deployment'
import type { RoomEntry } from '#common/school/media-room'
import type { Service } from '#service/core/service'
import { account as teacher } from '#service/teacher'
import type { PersonPage } from '../pages/teacher'
import { type TestApp, waitFor } from './app'
import { lookAt } from './look-at'
import { advanceClock } from './set-clock'
import { click, sees } from './sign-in'
import { home } from './waits'

declare const person: PersonPage

const minutes = 600_000

/** From the home page into the class page, ten minutes before the lesson. */
export async function waitForClass(app: TestApp, service: Service): Promise<Page> {
  const { account, lessons } = service.control.areas
  const main = await home(app)
  lessons.set(account.first.id, [{ startsIn: minutes, title: '小猫捉迷藏' }])
  await main.reload()
  await sees(main, '开课提醒')
  await click(main, '进入课堂')
  const page = await app.page('class')
  await sees(page, '准备上课')
  return page
}

/** The lesson begins, and the child sees the teacher, who comes with the given page. */
export async function beginClass(page: Page, teacherPage: Page, service: Service): Promise<void> {
  const { account, lessons, liveClass, rtc } = service.control.areas
  const { id } = account.first
  service.control.setClockOffset(minutes)
  await page.evaluate(advanceClock, minutes)
  await sees(page, '正式开始上课啦')
  await click(page, '确认')
  const lesson = lessons.tables.lessons.find(({ student }) => student === id)!
  await enterRoom(teacherPage, service, rtc.entry(teacher, lesson.course))
  liveClass.setStatus(id, { teacherCameraStatus: true, teacherAudioStatus: true })
  await waitFor("the teacher's picture", async () => (await page.evaluate(lookAt, '[title=教师摄像头]'))[1])
}

/** Somebody with camera and microphone comes into the room, and sees and hears the others. */
export async function enterRoom(page: Page, service: Service, entry: RoomEntry): Promise<void> {
  await page.evaluateOnNewDocument(
    settings => void Object.assign(globalThis, { tavomiDeployment: settings, tavomiRelay: true }),
    deploymentAt(service.origin),
  )
  await page.goto('http://127.0.0.1/test/pages/teacher.html')
  await page.waitForFunction(() => 'person' in globalThis)
  await page.evaluate(own => person.enter(own), entry)
}
