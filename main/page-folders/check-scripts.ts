/*
 * Sends the main window one 'ideOrWebMd5Unusual' per damaged script, without its name, and a
 * single 'staticInfo' with both folder reports if there is a manifest.
 */
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { type Application, sendTo } from '../application'
import { staticFolder } from '../static-folder'
import { pageFolders } from './replace'
import { damagedScripts, folderReport, manifestName } from './script-sums'

/** Compares the scripts of the page folders with their sums and reports the folders' sizes. */
export async function checkScripts(app: Application): Promise<void> {
  const manifest = join(staticFolder, manifestName)
  const [web, ide] = pageFolders.map(name => join(staticFolder, name)) as [string, string]
  // Not awaited, so the sizes need not wait for the comparison; checkScripts may be done before
  // these messages go out.
  void damagedScripts(manifest, [web, ide]).then(files => {
    for (const _ of files) sendTo(app.mainWindow, 'ideOrWebMd5Unusual')
  })
  const [ideFolderInfo, webFolderInfo] = await Promise.all([folderReport(ide), folderReport(web)])
  if (existsSync(manifest))
    sendTo(app.mainWindow, 'staticInfo', { webFolderInfo, ideFolderInfo, isErr: false })
}
