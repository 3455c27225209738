// `node scripts/lesson-picture.js`: takes the README's picture of a lesson anew, from the running application.
import { join } from 'node:path'
import { root, setUp } from './setup.js'

setUp()
const { build } = await import('./build.js')
await build()
const { loadSource } = await import('./load-source.js')
const { default: takePicture } = await loadSource('test/lesson-picture.ts')
await takePicture(join(root, 'lesson.png'))
process.exit()
