// Writes what the client checks its page folders against: a sum for every script, and their versions.
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { root } from './setup.js'

/** A build takes it away first, so that it never tells of other scripts. */
export const manifest = join(root, 'dist/static/staticInfo.json')
const staticFolder = dirname(manifest)
const folders = ['web', 'ide']
/** The web site's IDE lies in the class client's folder, and in no installation. */
const isForWebSite = (folder, path) => folder === 'web' && /^ide[\\/]/.test(path)

const md5 = text => createHash('md5').update(text).digest('hex')

export function writeManifest() {
  const sums = {}
  for (const folder of folders) {
    const home = join(staticFolder, folder)
    if (!existsSync(home)) return
    for (const path of readdirSync(home, { recursive: true })) {
      if (!path.endsWith('.js') || isForWebSite(folder, path)) continue
      const name = basename(path)
      const sum = md5(readFileSync(join(home, path), 'utf8'))
      // The sums stand under bare names, so one of two different scripts of a name would always count as damaged.
      if (sums[name] && sums[name] !== sum) throw new Error(`Two different scripts are named ${name}`)
      sums[name] = sum
    }
  }
  const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
  const versions = Object.fromEntries(folders.map(name => [name, { md5: '', version }]))
  writeFileSync(join(staticFolder, 'version.json'), JSON.stringify(versions))
  writeFileSync(manifest, JSON.stringify({ md5: sums, staticInfo: {} }))
}
