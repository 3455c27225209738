import { RecyclableBlockFlyoutInflater } from '@blockly/continuous-toolbox'
import * as Blockly from 'blockly/core'
import { FieldMenu } from '../fields/menu'
import { away } from './labels'

interface Made {
  definition: string
  values: string
}

function fieldsOf(block: Blockly.Block): Blockly.Field[] {
  return block.getDescendants(false).flatMap(part => [...part.getFields()])
}

const isProjectMenu = (field: Blockly.Field): field is FieldMenu =>
  field instanceof FieldMenu && field.changesWithTarget

/** What has been typed or chosen, but for menus whose entries change with the sprite. */
function valuesOf(block: Blockly.Block): string {
  return JSON.stringify(fieldsOf(block).map(field => (isProjectMenu(field) ? null : field.getValue())))
}

/**
 * Makes the blocks of the palette, and takes them over into the next one where the definition is the very same, ids
 * included: most of a palette stays when another sprite is chosen, and drawing blocks is what takes the time.
 */
export class PaletteInflater extends RecyclableBlockFlyoutInflater {
  private readonly made = new WeakMap<Blockly.BlockSvg, Made>()
  private kept = new Map<string, Blockly.BlockSvg[]>()

  override createBlock(
    info: Blockly.utils.toolbox.BlockInfo,
    workspace: Blockly.WorkspaceSvg,
  ): Blockly.BlockSvg {
    const xml = info.blockxml
    const definition = xml
      ? typeof xml === 'string'
        ? xml
        : (xml as Element).outerHTML
      : JSON.stringify(info)
    const kept = this.kept.get(definition)?.pop()
    if (kept) {
      kept.moveBy(away, 0)
      for (const field of fieldsOf(kept)) if (isProjectMenu(field)) field.chooseFirst()
      return kept
    }
    const block = super.createBlock(info, workspace)
    this.made.set(block, { definition, values: valuesOf(block) })
    return block
  }

  protected override blockIsRecyclable() {
    return false
  }

  override disposeItem(item: Blockly.FlyoutItem) {
    const block = item.getElement()
    const made = block instanceof Blockly.BlockSvg && this.made.get(block)
    if (!made || !this.recyclingEnabled || !this.mayStay(block, made)) return super.disposeItem(item)
    this.removeListeners(block.id)
    const { x, y } = block.getRelativeToSurfaceXY()
    block.moveBy(-x - away, -y)
    this.kept.set(made.definition, [...(this.kept.get(made.definition) ?? []), block])
  }

  private mayStay(block: Blockly.BlockSvg, made: Made) {
    return fieldsOf(block).every(field => !field.referencesVariables()) && valuesOf(block) === made.values
  }

  /** The library would drop them after the first portion. */
  override emptyRecycledBlocks() {}

  /** Drops what the new palette had no use for. An open menu would close with it: then the next one does. */
  dropKept() {
    if (Blockly.WidgetDiv.isVisible()) return
    for (const blocks of this.kept.values()) for (const block of blocks) block.dispose(false, false)
    this.kept.clear()
  }
}
