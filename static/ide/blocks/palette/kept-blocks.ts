import * as Blockly from 'blockly/core'
import { FieldMenu } from '../fields/menu'

type ItemInfo = Blockly.utils.toolbox.FlyoutItemInfo

/** One thing in the palette, with the gap below it. */
export interface Line {
  /** What it was made from, ids included. */
  definition: string
  items: Blockly.FlyoutItem[]
  /** Those that list what the project has. */
  menus: FieldMenu[]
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

const variableName = /(<field [^>]*variabletype=[^>]*>)[^<]*/g

/** Under another name a variable keeps its blocks: new ones could not have their ids. */
export function definitionOf(info: ItemInfo): string {
  const xml = 'blockxml' in info ? info.blockxml : undefined
  return xml instanceof Element ? xml.outerHTML.replaceAll(variableName, '$1') : JSON.stringify(info)
}

export function lineOf(definition: string, items: Blockly.FlyoutItem[]): Line {
  const menus = fieldsOf({ items }).filter(isProjectMenu)
  return { definition, items, menus, values: valuesOf({ definition, items }) }
}

/** The first message exists only in the palette until its block is used: it goes then, and its blocks with it. */
const isKnown = (field: Blockly.Field) => {
  const workspace = field.getSourceBlock()?.workspace
  const id = `${field.getValue()}`
  return (
    !!workspace?.getVariableMap().getVariableById(id) &&
    !workspace.getPotentialVariableMap()?.getVariableById(id)
  )
}

/** Whether the next palette may have it as it is. What the student has chosen there counts for the same sprite only. */
export function mayStay(line: Line, isSameSprite: boolean): boolean {
  const variables = fieldsOf(line).filter(field => field.referencesVariables())
  return isSameSprite ? variables.every(isKnown) : !variables.length && valuesOf(line) === line.values
}

/** Menus of another sprite begin with another entry, and a variable may have another name. */
export function renew(line: Line, isSameSprite: boolean): Line {
  for (const field of fieldsOf(line)) if (field.referencesVariables()) field.forceRerender()
  if (isSameSprite) refreshMenus(line)
  else for (const menu of line.menus) menu.chooseFirst()
  return line
}

/** What a menu shows may be gone, or be the first of its kind. */
export function refreshMenus({ menus }: Pick<Line, 'menus'>) {
  for (const menu of menus) if (!menu.isListed()) menu.chooseFirst()
}
