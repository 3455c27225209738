import { UpgradeKind } from '#common/school/upgrade'

/** What follows an answered check. Only "ask" and "download" keep the class launches waiting. */
export type Outcome = 'ask' | 'download' | 'useWeb' | 'checkFolders'

interface Situation {
  upgrade?: number
  /** A class starts within 5 minutes or has begun. */
  classNear: boolean
  /** Only an installation can be replaced. */
  installation: boolean
}

export function outcomeOf({ upgrade, classNear, installation }: Situation): Outcome {
  if (upgrade === UpgradeKind.useWeb) return 'useWeb'
  if (upgrade === UpgradeKind.force && installation) return classNear ? 'useWeb' : 'download'
  if (upgrade === UpgradeKind.canAvailable && installation && !classNear) return 'ask'
  return 'checkFolders'
}
