// Types and style, side by side.
import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { root } from './setup.js'

const tools = [
  ['node_modules/vue-tsc/bin/vue-tsc.js', '--noEmit'],
  ['node_modules/@biomejs/biome/bin/biome', 'check', '--diagnostic-level=error', '--max-diagnostics=60'],
]

export async function check() {
  const codes = await Promise.all(
    tools.map(
      tool =>
        new Promise(done => spawn(process.execPath, tool, { cwd: root, stdio: 'inherit' }).on('close', done)),
    ),
  )
  if (codes.some(code => code !== 0)) process.exit(1)
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await check()
