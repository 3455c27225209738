// `node scripts/lesson-picture.js`: takes the README's picture of a lesson anew, from the running application.
import { join } from 'node:path'
import { root, setUp } from './setup.js'

setUp()
const { build } = await import('./build.js')
await build()
const { runnerImport } = await import('vite')
const file = join(root, 'test/lesson-picture.ts')
const { module } = await runnerImport(file, { configFile: false, logLevel: 'error', root })
await module.default(join(root, 'lesson.png'))
process.exit()
