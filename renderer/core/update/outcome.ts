import { UpgradeKind } from '#common/school/upgrade'

/** What follows an answered check. Only "ask" and "download" keep the class launches waiting. */
export type Outcome = 'ask' | 'download' | 'useWeb' | 'checkFolders'

interface Situation {
  upgrade?: number
  /** A class starts within 5 minutes or has begun. */
  classNear: boolean
  /** An installation runs, and the package is for its system. */
  replaceable: boolean
  /** Only another account of the computer may replace it. */
  isOthers?: boolean
}

export function outcomeOf({ upgrade, classNear, replaceable, isOthers }: Situation): Outcome {
  if (upgrade === UpgradeKind.useWeb) return 'useWeb'
  const waits = classNear || isOthers
  if (upgrade === UpgradeKind.force && replaceable) return waits ? 'useWeb' : 'download'
  if (upgrade === UpgradeKind.canAvailable && replaceable && !waits) return 'ask'
  return 'checkFolders'
}
