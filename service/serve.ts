import { homedir } from 'node:os'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { announceAccounts } from './account/announce'
import { hasCompiler } from './arduino/compiler'
import { areas } from './areas'
import { startService } from './core/service'
import { bringEarlierLesson } from './earlier-lesson'
import { announceLessons, bookByName } from './lessons/announce'
import { announcePayments } from './orders/announce'
import { startSecondTeacher } from './second-teacher'
import { pausesAt, startTeacher } from './teacher'
import { startAfterClass } from './teacher-after-class'

const {
  values,
  positionals: [kind = 'blocks'],
} = parseArgs({
  allowPositionals: true,
  options: {
    port: { type: 'string', default: '8610' },
    folder: {
      type: 'string',
      default: process.env.TAVOMI_SERVICE_FOLDER || join(homedir(), '.tavomi-service'),
    },
    /** Books a lesson that begins in three minutes. Its kind may stand behind it. */
    lesson: { type: 'boolean', default: false },
    /** Lessons that are booked so come and go on so many times sooner, to see a whole one quickly. */
    pace: { type: 'string', default: process.env.TAVOMI_SERVICE_PACE || '1' },
    /** The service's clock runs so many minutes ahead, to try a lesson before its time. */
    ahead: { type: 'string', default: '0' },
    /** Requests whose path contains this fail. */
    fail: { type: 'string', multiple: true, default: [] },
  },
})

/** The lesson is for whoever uses the service that runs already. */
async function bookThere(origin: string): Promise<string> {
  const reply = await fetch(`${origin}/lessons/walk-in?kind=${encodeURIComponent(kind)}`, { method: 'POST' })
  return reply.ok ? (await reply.json()).data.text : `无法约课：${reply.status}`
}

// The built service lies beside the pages.
const pages = join(import.meta.dirname, '..')
try {
  const service = await startService({ folder: values.folder, port: Number(values.port), areas, pages })
  const pace = Number(values.pace)
  service.control.keepsRequests = false
  service.control.setClockOffset(Number(values.ahead) * 60_000)
  for (const path of values.fail) service.control.disturb(path, { status: 500 })
  await bringEarlierLesson(service)
  startTeacher(service, pausesAt(pace))
  startSecondTeacher(service, pausesAt(pace))
  startAfterClass(service, pace)
  announceAccounts(service)
  service.control.areas.lessons.signingIn /= pace
  if (values.lesson) console.log(bookByName(service.control, kind))
  else announceLessons(service)
  announcePayments(service)
  console.log(`本地服务：${service.origin}`)
  if (!hasCompiler()) console.log('没有机器人程序的编译器：请安装 arduino-core-avr，不然机器人作品无法上传。')
  for (const signal of ['SIGINT', 'SIGTERM'])
    process.once(signal, () => void service.close().then(() => process.exit()))
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
  const origin = `http://127.0.0.1:${values.port}`
  // First of all: who has started us waits for the first line.
  if (values.lesson) console.log(await bookThere(origin))
  console.log(`本地服务已经在运行：${origin}`)
  process.exit()
}
