// `npm start [-- --headless] [--lesson [kind]] [address]`: sets up, builds and opens the client.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { root, setUp } from './setup.js'

setUp()
const { build } = await import('./build.js')
await build(['renderer', 'web', 'ide', 'web_ide', 'ide_rovik', 'main', 'service'])

// What the service is told; the client knows nothing of it.
const at = process.argv.indexOf('--lesson')
const lesson = at < 0 ? [] : process.argv.splice(at, /^\w+$/.test(process.argv[at + 1] ?? '') ? 2 : 1)

let started
/** The client asks for the local service when its settings name no other one. It ends with the client. */
globalThis.startLocalService = port => (started ??= startService(port))
function startService(port) {
  const script = join(root, 'dist/service/serve.js')
  // Asked for once more, it must not book another lesson in the place of the one that is on.
  const service = spawn(process.execPath, [script, '--port', port, ...lesson.splice(0)], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const end = () => service.kill()
  process.on('exit', end)
  service.stdout.pipe(process.stdout)
  service.once('exit', () => {
    process.off('exit', end)
    started = undefined
  })
  return new Promise(done => {
    service.stdout.once('data', done)
    service.once('exit', done)
  })
}

// A client that runs already is to find its lesson when it comes to the front.
if (lesson.length)
  await startLocalService(new URL(process.env.TAVOMI_SERVICE || 'http://127.0.0.1:8610').port)

// Told to end, npm ends the shell between us, and we would stay.
if (process.env.npm_lifecycle_event) {
  const starter = process.ppid
  setInterval(() => process.ppid === starter || process.kill(process.pid, 'SIGTERM'), 500).unref()
}

// In this process, since starting another one takes longer than everything before it.
process.argv[1] = join(root, 'dist/main/main.js')
await import(pathToFileURL(process.argv[1]).href)
