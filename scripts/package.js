// `npm run package -- [--version 1.28.0] [--output folder] [--installation folder] [--store]`: makes the package of a
// version, the packages of its page folders and, when asked for, an installation that runs it.
import { createHash } from 'node:crypto'
import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join, relative, resolve, sep } from 'node:path'
import { parseArgs } from 'node:util'
import { packedFiles } from './packed-files.js'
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

const packed = packedFiles(root)

function archived(files, base) {
  return Object.fromEntries(
    files.map(file => [
      relative(base, file).replaceAll('\\', '/'),
      [new Uint8Array(readFileSync(file)), { level }],
    ]),
  )
}

const entries = archived(packed, root)
const text = content => [new TextEncoder().encode(content), { level }]
entries['package.json'] = text(JSON.stringify({ name: 'tavomi', version, type: 'module' }))

const pages = join(output, 'updatePackets')
mkdirSync(pages, { recursive: true })
const versions = {}
for (const name of ['web', 'ide']) {
  const folder = join(root, 'dist/static', name)
  const archive = zipSync(
    archived(
      packed.filter(file => file.startsWith(folder + sep)),
      folder,
    ),
  )
  writeFileSync(join(pages, `${name}.zip`), archive)
  versions[name] = { md5: createHash('md5').update(archive).digest('hex'), version }
}
writeFileSync(join(pages, 'version.json'), JSON.stringify(versions))
entries['dist/static/version.json'] = text(JSON.stringify(versions))
writeFileSync(join(output, `tavomi-${version}.zip`), zipSync(entries))

if (values.installation) {
  const folder = join(values.installation, 'versions', version)
  rmSync(folder, { recursive: true, force: true })
  // A link would lead back to this clone.
  for (const file of packed) cpSync(file, join(folder, relative(root, file)), { dereference: true })
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ name: 'tavomi', version, type: 'module' }))
  writeFileSync(join(folder, 'dist/static/version.json'), JSON.stringify(versions))
  cpSync(join(root, 'scripts/start-installation.js'), join(values.installation, 'start.js'))
  writeFileSync(join(values.installation, 'package.json'), JSON.stringify({ type: 'module' }))
  writeFileSync(join(values.installation, 'current.json'), JSON.stringify({ version, folder: version }))
}
console.log(join(output, `tavomi-${version}.zip`))
