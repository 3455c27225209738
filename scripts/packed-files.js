// What an installation holds of the clone that it is made from.
import { chmodSync, existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join, relative } from 'node:path'

const built = ['renderer', 'static', 'main'].map(name => `dist/${name}`)

/** Packages with native parts are no part of the built program. */
const native = ['node-pty', 'serialport']

/** The prebuilt native parts that each system takes, by their folders. */
const prebuilds = {
  linux: ['linux-x64'],
  win32: ['win32-x64'],
  darwin: ['darwin-x64', 'darwin-arm64', 'darwin-x64+arm64'],
}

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

export const nativePackages = root => withDependencies(root, native).map(name => `node_modules/${name}`)

/** Of a package only what runs: neither sources, types, texts nor what was compiled here. */
const runs = /\.([cm]?js|json|node|dll|exe)$|\/spawn-helper$/

/** Neither debugging data, the web site's IDE nor what other systems run. */
function isNeeded(place, system) {
  if (!place.startsWith('node_modules/')) return !/\.map$|\/static\/web\/ide\//.test(place)
  if (!runs.test(place) || /\.test\.js$|\/(build|deps|third_party|node-pty\/(scripts|src))\//.test(place))
    return false
  const prebuilt = /\/prebuilds\/([^/]+)\//.exec(place)
  return !prebuilt || prebuilds[system].includes(prebuilt[1])
}

/**
 * Each with its place in the installation. The operator adds `tools/deployment.json`, which names the school's services,
 * and in `tools/SYSTEM` what that system needs.
 */
export function packedFiles(root, system) {
  const placed = (folder, start) =>
    filesOf(join(root, folder)).map(file => ({
      place: join(start, relative(join(root, folder), file)).replaceAll('\\', '/'),
      file,
    }))
  const own = [...built, ...nativePackages(root)]
    .flatMap(folder => placed(folder, folder))
    .filter(({ place }) => isNeeded(place, system))
  const added = placed(join('tools', system), 'static')
  const deployment = join(root, 'tools/deployment.json')
  if (existsSync(deployment)) added.push({ place: 'deployment.json', file: deployment })
  return [...own, ...added]
}

/** On macOS the terminal starts a program of its own, which comes without the right to run. */
export function allowTerminal(root) {
  for (const file of filesOf(join(root, 'node_modules/node-pty/prebuilds')))
    if (file.endsWith('spawn-helper')) chmodSync(file, 0o755)
}
