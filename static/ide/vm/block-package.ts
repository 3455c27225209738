import type { Category } from '#common/blocks/row'
import { type ArgumentName, blockRows, type Opcode } from '#common/blocks/table'
import type { DrawableTarget } from './drawable-target'
import type { BlockUtility } from './engine/block-utility'
import type { CompiledBlock } from './engine/code'
import type { Runtime } from './runtime'

/** How an operation sees a variable, list, cloud variable or message field. */
export interface NamedId {
  id: string
  name: string
}

/** A block's arguments by name: inputs as values, fields as text or, when they name a variable or message, as `NamedId`. */
// biome-ignore lint/suspicious/noExplicitAny: each operation knows the kinds of its own arguments
export type ArgumentsOf<O extends Opcode> = Record<ArgumentName<O>, any>

/**
 * What a block does. A reporter answers its value. A returned promise is waited for; a block that has to wait itself
 * calls `util.again()` and is run again in the next step with the same arguments.
 */
// biome-ignore lint/suspicious/noExplicitAny: as above; extensions have arguments of their own
export type Operation<Arguments = any> = (args: Arguments, util: BlockUtility) => unknown

/** Blocks that steer the script or have to be fast are compiled instead. */
export type BlockOperation = Operation | CompiledBlock

/** Operations of the system's own blocks: a wrong opcode or argument does not compile. */
export type Operations = { [O in Opcode]?: Operation<ArgumentsOf<O>> | CompiledBlock }

export interface HatRecord {
  /** The hat tests its condition in each step, and its script runs when the test turns true. */
  edgeActivated?: boolean
  /** A script that still runs starts anew. */
  restartExistingThreads?: boolean
}

/** Hats among the system's own blocks. */
export type Hats = { [O in Opcode]?: HatRecord }

export interface MonitoredBlock {
  /** Each sprite has a monitor of its own. */
  isSpriteSpecific: boolean
  /** The id of the block's monitor, which is also that of the block in the palette. */
  getId(targetId: string | null, fields?: Record<string, { value: unknown }>): string
}

/** The operations behind one category of blocks. Every part is optional; extensions use the same form. */
export interface BlockPackage {
  getPrimitives?(): Record<string, BlockOperation>
  getHats?(): Record<string, HatRecord>
  getMonitored?(): Record<string, MonitoredBlock>
  /** A run of this target is undone, or the target goes: take away what the package shows for it. */
  releaseTarget?(target: DrawableTarget): void
}

export type BlockPackageClass = new (runtime: Runtime) => BlockPackage

/** The monitors of one category, as the palette names them. */
export function monitoredBlocks(category: Category): Record<string, MonitoredBlock> {
  const blocks: Record<string, MonitoredBlock> = {}
  for (const { opcode, monitor, category: other } of blockRows) {
    if (other !== category || !monitor || !('id' in monitor)) continue
    const { id, perSprite } = monitor
    blocks[opcode] = {
      isSpriteSpecific: perSprite,
      getId: targetId => (perSprite ? `${targetId}_${id}` : id),
    }
  }
  return blocks
}
