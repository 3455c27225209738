import { homedir } from 'node:os'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { announceAccounts } from './account/announce'
import { hasCompiler } from './arduino/compiler'
import { areas } from './areas'
import { startService } from './core/service'
import { bringEarlierLesson } from './earlier-lesson'
import { announcePayments } from './orders/announce'
import { startTeacher } from './teacher'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8610' },
    folder: {
      type: 'string',
      default: process.env.TAVOMI_SERVICE_FOLDER || join(homedir(), '.tavomi-service'),
    },
    /** The service's clock runs so many minutes ahead, to try a lesson before its time. */
    ahead: { type: 'string', default: '0' },
    /** Requests whose path contains this fail. */
    fail: { type: 'string', multiple: true, default: [] },
  },
})

// The built service lies beside the pages.
const pages = join(import.meta.dirname, '..')
try {
  const service = await startService({ folder: values.folder, port: Number(values.port), areas, pages })
  service.control.keepsRequests = false
  service.control.setClockOffset(Number(values.ahead) * 60_000)
  for (const path of values.fail) service.control.disturb(path, { status: 500 })
  await bringEarlierLesson(service)
  startTeacher(service)
  announceAccounts(service)
  announcePayments(service)
  console.log(`本地服务：${service.origin}`)
  if (!hasCompiler()) console.log('没有机器人程序的编译器：请安装 arduino-core-avr，不然机器人作品无法上传。')
  for (const signal of ['SIGINT', 'SIGTERM'])
    process.once(signal, () => void service.close().then(() => process.exit()))
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
  console.log(`本地服务已经在运行：http://127.0.0.1:${values.port}`)
  process.exit()
}
