// `node scripts/lesson-picture.js`: takes the README's picture of a lesson anew, from the running application.
import { join } from 'node:path'
import { root, setUp } from './setup.js'

setUp()
const { build } = await import('./build.js')
await build()
const { createServer } = await import('vite')
// It stays: the service loads its films only when a page asks for them.
const server = await createServer({
  configFile: false,
  logLevel: 'error',
  root,
  appType: 'custom',
  server: { middlewareMode: true, ws: false, watch: null },
})
const { default: takePicture } = await server.ssrLoadModule('/test/lesson-picture.ts')
await takePicture(join(root, 'lesson.png'))
process.exit()
