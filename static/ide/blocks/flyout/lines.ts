import * as Blockly from 'blockly/core'
import { FieldMenu } from '../fields/menu'

type ItemInfo = Blockly.utils.toolbox.FlyoutItemInfo

/** One thing in the palette, with the gap below it. */
export interface Line {
  /** What it was made from, ids included. */
  definition: string
  items: Blockly.FlyoutItem[]
  values: string
}

const isProjectMenu = (field: Blockly.Field): field is FieldMenu =>
  field instanceof FieldMenu && field.changesWithTarget

function fieldsOf({ items: [item] }: Pick<Line, 'items'>): Blockly.Field[] {
  const block = item?.getElement()
  if (!(block instanceof Blockly.BlockSvg)) return []
  return block.getDescendants(false).flatMap(part => [...part.getFields()])
}

/** What has been typed or chosen, but for what is written anew for each sprite: its menus, and shadows with an id. */
function valuesOf(line: Pick<Line, 'items' | 'definition'>): string {
  const isWritten = (field: Blockly.Field) => {
    const block = field.getSourceBlock()
    return isProjectMenu(field) || (block?.isShadow() && line.definition.includes(`id="${block.id}"`))
  }
  return JSON.stringify(fieldsOf(line).map(field => (isWritten(field) ? null : field.getValue())))
}

export function definitionOf(info: ItemInfo): string {
  const xml = 'blockxml' in info ? info.blockxml : undefined
  return xml instanceof Element ? xml.outerHTML : JSON.stringify(info)
}

export function lineOf(definition: string, items: Blockly.FlyoutItem[]): Line {
  return { definition, items, values: valuesOf({ definition, items }) }
}

/** Whether the next palette may have it as it is. */
export function mayStay(line: Line): boolean {
  return fieldsOf(line).every(field => !field.referencesVariables()) && valuesOf(line) === line.values
}

/** Menus of the project begin with another entry. */
export function renew(line: Line): Line {
  for (const field of fieldsOf(line)) if (isProjectMenu(field)) field.chooseFirst()
  return line
}
