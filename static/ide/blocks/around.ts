import * as Blockly from 'blockly/core'
import { LockedChecker, takesBlocks } from './locks'

/** The first place for a script inside a block. */
const mouthOf = ({ inputList }: Blockly.Block) =>
  inputList.find(({ type }) => type === Blockly.inputs.inputTypes.STATEMENT)?.connection as
    | Blockly.RenderedConnection
    | undefined

const hasEmptyMouth = (block: Blockly.Block) => mouthOf(block)?.isConnected() === false

/** Whoever puts an empty loop into a script means the blocks below: it goes around them. */
export function takeInBlocksBelow(block: Blockly.BlockSvg) {
  const { lastConnectionInStack, unplug } = block
  // Here the library hangs what has been below.
  block.lastConnectionInStack = ignoreShadows =>
    hasEmptyMouth(block) && !block.getNextBlock()
      ? mouthOf(block)!
      : lastConnectionInStack.call(block, ignoreShadows)
  block.unplug = healStack => {
    // What only shows where the loop would be gives the blocks back.
    const taken = healStack && block.isInsertionMarker() ? mouthOf(block)?.targetConnection : null
    const above = block.previousConnection?.targetConnection
    unplug.call(block, healStack)
    if (!taken || !above) return
    taken.disconnect()
    above.connect(taken)
  }
}

const isForSignature = (connection: Blockly.Connection) =>
  connection.getCheck()?.includes('Signature') ?? false

export class ScriptChecker extends LockedChecker {
  /** Values without a type fit everywhere else. In the hat of a custom block they would take its signature's place. */
  override doTypeChecks(one: Blockly.Connection, other: Blockly.Connection): boolean {
    return isForSignature(one) === isForSignature(other) && super.doTypeChecks(one, other)
  }

  /** Also a loop without an end may stand in the middle of a script, since it goes around the rest. */
  override doDragChecks(
    held: Blockly.RenderedConnection,
    other: Blockly.RenderedConnection,
    distance: number,
  ): boolean {
    if (super.doDragChecks(held, other, distance)) return true
    const loop = held.getSourceBlock()
    const above = other.getSourceBlock()
    return (
      takesBlocks(above) &&
      other.type === Blockly.ConnectionType.NEXT_STATEMENT &&
      other.targetBlock()?.isMovable() === true &&
      !loop.nextConnection &&
      hasEmptyMouth(loop) &&
      !above.isInsertionMarker() &&
      above.getRootBlock() !== loop &&
      held.distanceFrom(other) <= distance
    )
  }
}
