import { $vmessage } from '../shell/services/toast'
import type { IdeHandle } from './ide-adapter'

/**
 * Opens what was kept for this class or window. False when there is nothing; the student hears when it cannot be opened.
 * From here on the open project is kept on this computer with each edit, and each save: what is saved is not lost.
 */
export async function openKept(ide: IdeHandle): Promise<boolean | undefined> {
  const opened = await ide.loadLocalProject().catch(() => void $vmessage.error('上次的作品载入失败'))
  const keep = () => void ide.keepAsItIs()
  ide.addListener('autoSaveLisener', keep)
  // What is kept must not count as unsaved any more.
  ide.addListener('savedListener', keep)
  return opened
}
