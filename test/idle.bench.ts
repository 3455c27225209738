import type { Page } from 'puppeteer-core'
import { deploymentAt } from '#common/deployment'
import type { RoomEntry } from '#common/school/media-room'
import type { IdePage } from '#ide/gui/page'
import { script } from '#ide/vm/test-kit/script'
import type { Service } from '#service/core/service'
import { pressClose, type TestApp, waitFor } from './harness/app'
import { relayOrigins, startTestBrowser, testSwitches, withoutAnimations } from './harness/browser'
import { ideOf } from './harness/class-ide'
import { lookAt } from './harness/look-at'
import { processorTime } from './harness/processor-time'
import { click, sees } from './harness/sign-in'
import { home, press, withApp } from './harness/waits'
import type { PersonPage } from './pages/teacher'

declare const person: PersonPage

/** Ten seconds in which nobody does anything. */
const seconds = 10
/** What the school's pages may take beside an empty page: 2 % of a core. */
const allowance = 0.02 * seconds
/** Until everything that follows an opening is done. */
const settling = 8000
const minutes = 600_000

/** What the application takes while nothing happens: all processes of its browser, beside those of another one. */
export default async () => {
  const other = await startTestBrowser()
  const teachers = await startTestBrowser()
  const figures: { name: string; ratio: number; limit: number }[] = []
  try {
    const [bare] = await other.browser.pages()
    /** Both in the same seconds: other work on the machine slows down both. */
    const compare = async (name: string, page: Page, least: string, allowed: number, limit: number) => {
      await new Promise(done => setTimeout(done, settling))
      const [ours, bareTime] = await Promise.all([
        processorTime(page, seconds),
        processorTime(bare!, seconds),
      ])
      figures.push({
        name: `ten idle seconds of ${name} (${ours.toFixed(2)} s of a processor), against ${least} (${bareTime.toFixed(2)} s)`,
        ratio: ours / (bareTime + allowed),
        limit,
      })
    }
    const againstEmpty = (name: string, page: Page) =>
      compare(name, page, 'an empty page and 2 % of a core', allowance, 1)

    await withApp(
      async (app, service) => {
        await press(await home(app), '图形编程')
        const editor = await app.page('class')
        const ide = await ideOf(editor)
        await againstEmpty('the editor with its first project', editor)
        await ide.evaluate(runOnly, script([['event_whenflagclicked'], ['control_wait', { DURATION: 600 }]]))
        await againstEmpty('the editor with a program that waits', editor)
        await pressClose(editor)
        await editor.waitForSelector('[role=alertdialog]')
        await press(editor, '不保存')

        const page = await waitForClass(app, service)
        await againstEmpty('a class before its beginning', page)

        relayOrigins.add(service.origin)
        const { account, liveClass, rtc } = service.control.areas
        const id = account.first.id
        service.control.setClockOffset(minutes)
        await page.evaluate(advanceClock, minutes)
        await sees(page, '正式开始上课啦')
        await click(page, '确认')
        const [lesson] = service.control.areas.lessons.tables.lessons.filter(({ student }) => student === id)
        await enter(await teachers.browser.newPage(), service, rtc.entry('t-301', lesson!.course))
        liveClass.setStatus(id, { teacherCameraStatus: true, teacherAudioStatus: true })
        await waitFor(
          "the teacher's picture",
          async () => (await page.evaluate(lookAt, '[title=教师摄像头]'))[1],
        )
        // Somebody else sees the same with nothing around it, and is seen too.
        await enter(await teachers.browser.newPage(), service, rtc.entry('t-301', 1))
        await enter(bare!, service, rtc.entry('u-2001', 1))
        await waitFor('the bare picture', async () => (await bare!.evaluate(lookAt, '#video-t-301'))[1])
        await compare("a class with the teacher's picture", page, 'the bare video element', 0, 1.3)
        relayOrigins.delete(service.origin)
      },
      { switches: testSwitches.filter(name => name !== withoutAnimations) },
    )
  } finally {
    await Promise.all([other.close(), teachers.close()])
  }
  return figures
}

/** Runs in the IDE: puts the script in the place of all others, and presses the flag. */
function runOnly(xml: string): void {
  const { vm } = (globalThis as unknown as IdePage).store!.getState().scratchGui
  for (const { blocks } of vm!.runtime.targets)
    for (const id of [...blocks.getScripts()]) blocks.deleteBlock(id)
  vm!.blockListener({ type: 'create', blockId: /id="([^"]+)"/.exec(xml)![1]!, xml })
  vm!.greenFlag()
}

/** Into the class page, ten minutes before the lesson. */
async function waitForClass(app: TestApp, service: Service): Promise<Page> {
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

/** Runs in a page: so many milliseconds pass at once. */
function advanceClock(milliseconds: number): void {
  const { now } = Date
  Date.now = () => now() + milliseconds
}

/** Somebody with camera and microphone comes into the room, and sees and hears the others. */
async function enter(page: Page, service: Service, entry: RoomEntry): Promise<void> {
  await page.evaluateOnNewDocument(
    settings => void Object.assign(globalThis, { tavomiDeployment: settings, tavomiRelay: true }),
    deploymentAt(service.origin),
  )
  await page.goto('http://127.0.0.1/test/pages/teacher.html')
  await page.waitForFunction(() => 'person' in globalThis)
  await page.evaluate(own => person.enter(own), entry)
}
