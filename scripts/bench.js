// `npm run bench [word in the file's name …]`: runs every `*.bench.ts` and prints its figures, each as a ratio
// against a baseline measured in the same run. A bench file exports a function that resolves with
// `{ name, ratio, limit? }[]`.
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { root, setUp } from './setup.js'

setUp()
const { build } = await import('./build.js')
await build()
const { loadSource } = await import('./load-source.js')

const wanted = process.argv.slice(2)
const files = ['common', 'main', 'platform', 'renderer', 'service', 'static', 'test'].flatMap(folder =>
  readdirSync(join(root, folder), { recursive: true })
    .filter(name => name.endsWith('.bench.ts'))
    .map(name => join(folder, name)),
)
let slow = 0
for (const file of files.sort()) {
  if (wanted.length && !wanted.some(word => file.includes(word))) continue
  const { default: measure } = await loadSource(file)
  for (const { name, ratio, limit } of await measure()) {
    const tooSlow = limit !== undefined && ratio > limit
    if (tooSlow) slow++
    console.log(`${name}: ${ratio.toFixed(2)} ×${limit ? ` (${tooSlow ? 'over' : 'within'} ${limit})` : ''}`)
  }
}
process.exit(slow ? 1 : 0)
