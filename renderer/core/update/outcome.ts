import { UpgradeKind } from '#common/school/upgrade'

/** What follows an answered check. Only "ask" and "download" keep the class launches waiting. */
export type Outcome = 'ask' | 'download' | 'useWeb' | 'checkFolders'

interface Situation {
  upgrade?: number
  /** A class starts within 5 minutes or has begun. */
  classNear: boolean
  /** An installation runs, and the package is for its system. */
  replaceable: boolean
}

export function outcomeOf({ upgrade, classNear, replaceable }: Situation): Outcome {
  if (upgrade === UpgradeKind.useWeb) return 'useWeb'
  if (upgrade === UpgradeKind.force && replaceable) return classNear ? 'useWeb' : 'download'
  if (upgrade === UpgradeKind.canAvailable && replaceable && !classNear) return 'ask'
  return 'checkFolders'
}
