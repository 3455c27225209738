// `npm run package -- [--version 1.28.0] [--output folder] [--system linux …] [--updates | --installation folder]`: makes
// the packages by which installations update themselves, and what a family installs: for every system, unless told for
// which. `--installation` makes the Linux folder alone, ready to run.
import { createHash } from 'node:crypto'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { parseArgs } from 'node:util'
import { packedFiles } from './packed-files.js'
import { root, setUp } from './setup.js'

const { values } = parseArgs({
  options: {
    version: { type: 'string' },
    output: { type: 'string', default: 'dist/packages' },
    system: { type: 'string', multiple: true },
    updates: { type: 'boolean', default: false },
    installation: { type: 'string' },
    /** A command that signs the Windows file whose path follows it. */
    sign: { type: 'string' },
    /** Without compression, for tests. */
    store: { type: 'boolean', default: false },
  },
})

setUp()
const { zipSync } = await import('fflate')
const { build } = await import('./build.js')
const { linuxTerminal } = await import('./installers/node-program.js')
const { notices } = await import('./notices.js')
const parts = ['renderer', 'web', 'ide', 'ide_rovik', 'main']
await build(parts)

const { version: ownVersion } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
const version = values.version ?? ownVersion
const output = resolve(root, values.output)
const level = values.store ? 0 : 6
const installers = { linux: 'linux.js', win32: 'windows.js', darwin: 'macos.js' }

const archived = (files, start = '') =>
  Object.fromEntries(
    files
      .filter(({ place }) => place.startsWith(start))
      .map(({ place, file }) => [place.slice(start.length), [new Uint8Array(readFileSync(file)), { level }]]),
  )

/** The page folders are packed apart, too. They are the same for every system. */
const pages = ['web', 'ide'].map(name => {
  const archive = zipSync(archived(packedFiles(root, 'linux'), `dist/static/${name}/`))
  return { name, archive, version: { md5: createHash('md5').update(archive).digest('hex'), version } }
})
const pageVersions = JSON.stringify(Object.fromEntries(pages.map(({ name, version }) => [name, version])))

const terminal = { place: 'node_modules/node-pty/prebuilds/linux-x64/pty.node', file: linuxTerminal() }
const licences = notices(parts)

/** What an installation of the system holds of this version. */
const contentFor = system => ({
  version,
  files: [...packedFiles(root, system), ...(system === 'linux' ? [terminal] : [])],
  texts: {
    'LICENSES.txt': licences,
    'package.json': JSON.stringify({ name: 'tavomi', version, type: 'module', os: [system] }),
    'dist/static/version.json': pageVersions,
  },
})

function writeUpdate(system, { files, texts }) {
  const written = Object.entries(texts).map(([place, text]) => [
    place,
    [new TextEncoder().encode(text), { level }],
  ])
  const file = join(output, `tavomi-${version}-${system}.zip`)
  writeFileSync(file, zipSync({ ...archived(files), ...Object.fromEntries(written) }))
  console.log(file)
}

async function writeInstaller(system, content) {
  const folder = join(output, 'installers')
  mkdirSync(folder, { recursive: true })
  const scratch = mkdtempSync(join(root, '.cache/installer-'))
  const { makeInstaller } = await import(`./installers/${installers[system]}`)
  console.log(await makeInstaller(folder, content, { scratch, sign: values.sign }))
  rmSync(scratch, { recursive: true })
}

if (values.installation) {
  const { writeLinuxFolder } = await import('./installers/linux.js')
  writeLinuxFolder(resolve(values.installation), contentFor('linux'))
} else {
  mkdirSync(join(output, 'updatePackets'), { recursive: true })
  for (const { name, archive } of pages) writeFileSync(join(output, 'updatePackets', `${name}.zip`), archive)
  writeFileSync(join(output, 'updatePackets/version.json'), pageVersions)
  for (const system of values.system ?? Object.keys(installers)) {
    const content = contentFor(system)
    writeUpdate(system, content)
    if (!values.updates) await writeInstaller(system, content)
  }
}
