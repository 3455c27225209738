import type { Runtime } from './runtime'
import { usesIn } from './variable-uses'

/** Whether a script that its author has locked names the variable, in any sprite. */
export const usedByLocked = ({ targets }: Runtime, variableId: string): boolean =>
  targets.some(({ blocks }) =>
    usesIn(blocks, variableId).some(({ id }) => blocks.getBlock(blocks.getTopLevelScript(id))?.isLock),
  )
