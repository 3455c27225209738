import { homedir } from 'node:os'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { areas } from './areas'
import { startService } from './core/service'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8610' },
    folder: { type: 'string', default: join(homedir(), '.tavomi-service') },
  },
})

// The built service lies beside the pages.
const pages = join(import.meta.dirname, '..')
const service = await startService({ folder: values.folder, port: Number(values.port), areas, pages })
console.log(`本地服务：${service.origin}`)
