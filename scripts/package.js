// `npm run package -- [--version 1.28.0] [--output folder] [--installation folder] [--store]`: makes the package of a
// version, the packages of its page folders and, when asked for, an installation that runs it.
import { createHash } from 'node:crypto'
import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { join, relative, resolve } from 'node:path'
import { parseArgs } from 'node:util'
import { root, setUp } from './setup.js'

const { values } = parseArgs({
  options: {
    version: { type: 'string' },
    output: { type: 'string', default: 'dist/packages' },
    installation: { type: 'string' },
    /** Without compression, for tests. */
    store: { type: 'boolean', default: false },
  },
})

setUp()
const { zipSync } = await import('fflate')
const { build } = await import('./build.js')
await build(['renderer', 'web', 'ide', 'ide_rovik', 'main'])

const { version: ownVersion } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
const version = values.version ?? ownVersion
const output = resolve(root, values.output)
const level = values.store ? 0 : 6

/** Packages with native parts are no part of the built program. */
const native = ['node-pty', 'serialport']

function withDependencies(names, found = new Set()) {
  for (const name of names) {
    const file = join(root, 'node_modules', name, 'package.json')
    if (found.has(name) || !existsSync(file)) continue
    found.add(name)
    withDependencies(Object.keys(JSON.parse(readFileSync(file, 'utf8')).dependencies ?? {}), found)
  }
  return [...found]
}

function filesOf(folder) {
  if (!existsSync(folder)) return []
  return readdirSync(folder, { recursive: true })
    .map(name => join(folder, name))
    .filter(file => statSync(file).isFile())
}

/** A package runs on the system that it was made on; it needs neither sources, debugging data nor the web site's IDE. */
function isNeeded(file) {
  if (/\.(pdb|map|gyp|o|d)$|\/node-pty\/(deps|src|third_party)\/|\/obj\.target\//.test(file)) return false
  if (file.includes('/static/web/ide/')) return false
  const built = /\/prebuilds\/([^/]+)\//.exec(file)
  return !built || built[1].startsWith(process.platform)
}

function pack(folders, base) {
  const files = folders.flatMap(filesOf).filter(file => isNeeded(file.replaceAll('\\', '/')))
  return Object.fromEntries(
    files.map(file => [
      relative(base, file).replaceAll('\\', '/'),
      [new Uint8Array(readFileSync(file)), { level }],
    ]),
  )
}

const built = ['renderer', 'static', 'main'].map(name => join(root, 'dist', name))
const packages = withDependencies(native).map(name => join(root, 'node_modules', name))
const entries = pack([...built, ...packages], root)
const text = content => [new TextEncoder().encode(content), { level }]
entries['package.json'] = text(JSON.stringify({ name: 'tavomi', version, type: 'module' }))

const pages = join(output, 'updatePackets')
mkdirSync(pages, { recursive: true })
const versions = {}
for (const name of ['web', 'ide']) {
  const folder = join(root, 'dist/static', name)
  const archive = zipSync(pack([folder], folder))
  writeFileSync(join(pages, `${name}.zip`), archive)
  versions[name] = { md5: createHash('md5').update(archive).digest('hex'), version }
}
writeFileSync(join(pages, 'version.json'), JSON.stringify(versions))
entries['dist/static/version.json'] = text(JSON.stringify(versions))
writeFileSync(join(output, `tavomi-${version}.zip`), zipSync(entries))

if (values.installation) {
  const folder = join(values.installation, 'versions', version)
  rmSync(folder, { recursive: true, force: true })
  for (const file of [...built, ...packages].flatMap(filesOf))
    if (isNeeded(file.replaceAll('\\', '/'))) cpSync(file, join(folder, relative(root, file)))
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ name: 'tavomi', version, type: 'module' }))
  writeFileSync(join(folder, 'dist/static/version.json'), JSON.stringify(versions))
  cpSync(join(root, 'scripts/start-installation.js'), join(values.installation, 'start.js'))
  writeFileSync(join(values.installation, 'package.json'), JSON.stringify({ type: 'module' }))
  writeFileSync(join(values.installation, 'current.json'), JSON.stringify({ version, folder: version }))
}
console.log(join(output, `tavomi-${version}.zip`))
