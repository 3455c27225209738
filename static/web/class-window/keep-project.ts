import type { IdeHandle } from './ide-adapter'

/** From here on the open project is kept on this computer with each edit, and each save: what is saved is not lost. */
export function keepProject(ide: IdeHandle): void {
  const keep = () => void ide.keepAsItIs()
  ide.addListener('autoSaveLisener', keep)
  // What is kept must not count as unsaved any more.
  ide.addListener('savedListener', keep)
}
