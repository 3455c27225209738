// Builds what has changed: `node scripts/build.js [part …]`. Each client is built whole into its own folder.
import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { manifest, writeManifest } from './manifest.js'
import { root } from './setup.js'

/**
 * What each part is made from. `pages` folders hold one HTML file for each entry, and are built into the folder of that
 * name unless there is an `output`; what another part builds into it, it `keeps`. `start` takes the place of `start.ts`.
 * One that `startsWhole` has what it starts with in one script, where its pages would share dozens of small ones.
 */
export const parts = {
  renderer: { pages: 'renderer', from: ['renderer'], startsWhole: true },
  web: { pages: 'static/web', from: ['static/web'], keeps: ['ide'] },
  ide: { pages: 'static/ide', from: ['static/ide'] },
  web_ide: { pages: 'static/ide', start: 'start-web.ts', output: 'static/web/ide', from: ['static/ide'] },
  // With pictures of its own for the blocks: each IDE is replaced as a folder.
  ide_rovik: {
    pages: 'static/ide_rovik',
    public: 'static/ide/public',
    from: ['static/ide_rovik', 'static/ide'],
  },
  test: { pages: 'test/pages', from: ['test/pages', 'static/ide', 'static/web', 'renderer'] },
  main: { module: 'main/main.ts', from: ['main', 'static/arduino'] },
  service: { module: 'service/serve.ts', from: ['service'] },
}
/** Lists the folders of the packages that are built into the part. */
export const packagesOf = name => join(root, '.cache', `packages-${name}.json`)

const shared = ['common', 'platform', 'scripts', 'package.json', 'tsconfig.json']

/** Each with what changes when it is written. */
function files(path) {
  const found = statSync(path, { throwIfNoEntry: false })
  if (!found?.isDirectory()) return found ? [[path, found.size, found.mtimeMs, found.ctimeMs]] : []
  return readdirSync(path)
    .sort()
    .flatMap(name => files(join(path, name)))
}

const sha256 = () => createHash('sha256')

const sumsFile = join(root, '.cache', 'source-sums.json')

/** By folder: how its files looked when they were last read, and the sum of what they held. */
let sums
/** Several parts are made from the same folders. */
const looked = new Set()

function readSums() {
  try {
    return JSON.parse(readFileSync(sumsFile, 'utf8'))
  } catch {
    return {}
  }
}

function sumOf(folder) {
  sums ??= readSums()
  if (!looked.has(folder)) {
    const found = files(join(root, folder)).filter(([file]) => !/\.test\.tsx?$/.test(file))
    const looks = sha256().update(found.join('\n')).digest('hex')
    if (sums[folder]?.looks !== looks) {
      const hash = sha256()
      for (const [file] of found) hash.update(file.slice(root.length)).update(readFileSync(file))
      sums[folder] = { looks, sum: hash.digest('hex') }
      writeFileSync(sumsFile, JSON.stringify(sums))
    }
    looked.add(folder)
  }
  return sums[folder].sum
}

const fingerprint = part => [...part.from, ...shared].map(sumOf).join()

async function buildPart(name) {
  const part = parts[name]
  const stamp = join(root, '.cache', `built-${name}`)
  const print = fingerprint(part)
  const output = join(root, 'dist', part.output ?? part.pages ?? part.module.split('/')[0])
  if (existsSync(stamp) && existsSync(output) && readFileSync(stamp, 'utf8') === print) return
  for (const file of [stamp, manifest]) rmSync(file, { force: true })
  await new Promise((done, fail) => {
    const child = spawn(process.execPath, [join(root, 'scripts/build-part.js'), name], { cwd: root })
    let text = ''
    for (const stream of [child.stdout, child.stderr]) stream.on('data', data => (text += data))
    child.on('close', code => (code === 0 ? done() : fail(new Error(`${name}: the build failed\n${text}`))))
  })
  writeFileSync(stamp, print)
}

export async function build(names = Object.keys(parts)) {
  mkdirSync(join(root, '.cache'), { recursive: true })
  const results = await Promise.allSettled(names.map(buildPart))
  const failed = results.filter(result => result.status === 'rejected')
  for (const { reason } of failed) console.error(reason.message)
  if (failed.length) process.exit(1)
  if (!existsSync(manifest)) writeManifest()
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const names = process.argv.slice(2)
  await build(names.length ? names : undefined)
}
