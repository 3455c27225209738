// What an installation holds of the clone that it is made from, at the same places.
import { chmodSync, existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'

const built = ['renderer', 'static', 'main'].map(name => `dist/${name}`)

/** Packages with native parts are no part of the built program. */
const native = ['node-pty', 'serialport']

/** What the operator adds, where it is there. */
const added = ['static/arduino/avr', 'static/Python3']

export function filesOf(folder) {
  if (!existsSync(folder)) return []
  return readdirSync(folder, { recursive: true })
    .map(name => join(folder, name))
    .filter(file => statSync(file, { throwIfNoEntry: false })?.isFile())
}

function withDependencies(root, names, found = new Set()) {
  for (const name of names) {
    const file = join(root, 'node_modules', name, 'package.json')
    if (found.has(name) || !existsSync(file)) continue
    found.add(name)
    withDependencies(root, Object.keys(JSON.parse(readFileSync(file, 'utf8')).dependencies ?? {}), found)
  }
  return [...found]
}

/** A package runs on the system that it was made on; it needs neither sources, debugging data nor the web site's IDE. */
function isNeeded(path, platform) {
  const file = path.replaceAll('\\', '/')
  if (/\.(pdb|map|gyp|o|d)$|\/node-pty\/(deps|src|third_party)\/|\/obj\.target\//.test(file)) return false
  if (file.includes('/static/web/ide/')) return false
  const prebuilt = /\/prebuilds\/([^/]+)\//.exec(file)
  return !prebuilt || prebuilt[1].startsWith(platform)
}

export function packedFiles(root, platform = process.platform) {
  const packages = withDependencies(root, native).map(name => `node_modules/${name}`)
  const own = [...built, ...packages].flatMap(folder => filesOf(join(root, folder)))
  return [
    ...own.filter(file => isNeeded(file, platform)),
    ...added.flatMap(folder => filesOf(join(root, folder))),
  ]
}

/** On macOS the terminal starts a program of its own, which comes without the right to run. */
export function allowTerminal(root) {
  for (const file of filesOf(join(root, 'node_modules/node-pty/prebuilds')))
    if (file.endsWith('spawn-helper')) chmodSync(file, 0o755)
}
