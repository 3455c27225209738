// `npm start [-- --headless] [address]`: sets up, builds and opens the client.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { root, setUp } from './setup.js'

setUp()
const { build } = await import('./build.js')
await build(['renderer', 'web', 'ide', 'web_ide', 'ide_rovik', 'main', 'service'])

let service

/** The client asks for the local service when its settings name no other one. */
function startService(port) {
  service = spawn(process.execPath, [join(root, 'dist/service/serve.js'), '--port', port], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  service.stdout.pipe(process.stdout)
  return new Promise(done => {
    service.stdout.once('data', done)
    service.once('exit', done)
  })
}

const client = spawn(process.execPath, [join(root, 'dist/main/main.js'), ...process.argv.slice(2)], {
  stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
})
client.stdout.pipe(process.stdout)
client.on('message', ({ localService }) => startService(localService).then(() => client.send('ready')))
// A client that starts itself again keeps the stream open, so this comes at the very end.
client.on('close', code => {
  service?.kill()
  process.exitCode = code ?? 1
})
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => client.kill(signal))
