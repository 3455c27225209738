// What every installation has, whatever its system: the first version, and what starts the newest one.
import { copyFileSync, cpSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { root } from '../setup.js'

export const title = '塔沃米优'

/** @param content the number of the version, its `files` with their places, and the `texts` that are written for it */
export function writeInstallation(folder, { version, files, texts }) {
  const target = join(folder, 'versions', version)
  rmSync(target, { recursive: true, force: true })
  for (const { place, file } of files) {
    mkdirSync(dirname(join(target, place)), { recursive: true })
    // A link would lead back to this clone.
    copyFileSync(file, join(target, place))
  }
  for (const [place, text] of Object.entries(texts)) writeFileSync(join(target, place), text)
  cpSync(join(root, 'scripts/start-installation.js'), join(folder, 'start.js'))
  cpSync(join(root, 'common/icon.svg'), join(folder, 'icon.svg'))
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ type: 'module' }))
  writeFileSync(join(folder, 'current.json'), JSON.stringify({ version, folder: version }))
}
