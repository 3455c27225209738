import { UserData } from '#ide/vm/devices/user-data'
import { ControlBlocks } from '#ide/vm/packages/control'
import { DataBlocks } from '#ide/vm/packages/data'
import { OperatorBlocks } from '#ide/vm/packages/operators'
import type { Profile } from '#ide/vm/profile'

/** The robot runs its programs itself: here they are only edited. */
export const robotProfile: Profile = {
  packages: {
    control: ControlBlocks,
    operators: OperatorBlocks,
    data: DataBlocks,
  },
  devices: () => ({ userData: new UserData() }),
  runsPrograms: false,
  // What means nothing to the robot stays in the project, and is a comment in its sketch.
  extensions: 'any',
  opensOldProjects: false,
  savedAssets: 'costumes',
  highlightsSprites: false,
  withoutEdits: [
    'duplicateCostume',
    'duplicateSound',
    'renameCostume',
    'deleteCostume',
    'addSound',
    'deleteSprite',
    'duplicateSprite',
    'lockSprite',
    'shareSoundToTarget',
  ],
}
