// `npm start [-- --headless] [address]`: sets up, builds and opens the client.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { root, setUp } from './setup.js'

setUp()
const { build } = await import('./build.js')
await build(['renderer', 'web', 'ide', 'web_ide', 'ide_rovik', 'main', 'service'])

/** The client asks for the local service when its settings name no other one. It ends with the client. */
globalThis.startLocalService = port => {
  const service = spawn(process.execPath, [join(root, 'dist/service/serve.js'), '--port', port], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  process.on('exit', () => service.kill())
  service.stdout.pipe(process.stdout)
  return new Promise(done => {
    service.stdout.once('data', done)
    service.once('exit', done)
  })
}

// Told to end, npm ends the shell between us, and we would stay.
if (process.env.npm_lifecycle_event) {
  const starter = process.ppid
  setInterval(() => process.ppid === starter || process.kill(process.pid, 'SIGTERM'), 500).unref()
}

// In this process, since starting another one takes longer than everything before it.
process.argv[1] = join(root, 'dist/main/main.js')
await import(pathToFileURL(process.argv[1]).href)
