import type { BlockRow, InputArg } from '#common/blocks/row'
import { blockRow } from '#common/blocks/table'
import { escapeXml } from '#common/xml-text'
import { messageText } from './messages'

/** The shadow of an input where it differs from the block's row. */
export interface PaletteInput {
  id?: string
  shadow?: string
  value?: string
  /** The shadow's field, where its row doesn't say. */
  field?: string
}

export interface PaletteBlock {
  /** Opcode. */
  type: string
  id?: string
  inputs?: Record<string, PaletteInput>
  /** Fields of the block itself; variables are named by their ids. */
  fields?: Record<string, { text: string; id?: string; variabletype?: string }>
  mutation?: Element
}

/** An opcode stands for the block as its row has it; `xml` is placed as it comes. */
export type PaletteItem = string | PaletteBlock | { sep: true } | { label: string } | { xml: string }

export interface PaletteCategory {
  /** A literal name, or a reference such as "%{BKY_CATEGORY_MOTION}". */
  name: string
  id: string
  colour: string
  secondaryColour: string
  /** The library fills the category itself. */
  custom?: string
  attributes?: Record<string, string>
  items?: readonly PaletteItem[]
}

export const sep = { sep: true } as const

type RowOf = (opcode: string) => BlockRow | undefined

/** An element; attributes without a value are left out. */
function element(name: string, attributes: Record<string, string | undefined>, ...content: string[]): string {
  const written = Object.entries(attributes)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => ` ${key}="${escapeXml(value!)}"`)
    .join('')
  return `<${name}${written}>${content.join('')}</${name}>`
}

export const separator = element('sep', { gap: '36' })

function shadowXml(arg: InputArg, own: PaletteInput, rowOf: RowOf): string {
  const type = own.shadow ?? arg.shadow
  if (!type) return ''
  const value = own.value ?? arg.value
  const [field] = rowOf(type)?.args ?? []
  const name = own.field ?? (field && 'field' in field ? field.field : undefined)
  const content =
    value === undefined || !name ? '' : element('field', { name }, escapeXml(messageText(value)))
  return element('value', { name: arg.input }, element('shadow', { type, id: own.id }, content))
}

export function blockXml(block: PaletteBlock, rowOf: RowOf = blockRow): string {
  const { type, id, inputs = {}, fields = {}, mutation } = block
  const args = rowOf(type)?.args ?? []
  // Blocks of another table still get the inputs that the palette gives them.
  const named = args.filter((arg): arg is InputArg => 'input' in arg)
  const others = Object.keys(inputs).filter(name => !named.some(arg => arg.input === name))
  return element(
    'block',
    { type, id },
    mutation?.outerHTML ?? '',
    ...Object.entries(fields).map(([name, { text, ...attributes }]) =>
      element('field', { name, ...attributes }, escapeXml(text)),
    ),
    ...[...named, ...others.map(input => ({ input }))].map(arg =>
      shadowXml(arg, inputs[arg.input] ?? {}, rowOf),
    ),
  )
}

function itemXml(item: PaletteItem, rowOf: RowOf): string {
  if (typeof item === 'string') return blockXml({ type: item }, rowOf)
  if ('sep' in item) return separator
  if ('label' in item) return element('label', { text: item.label })
  if ('xml' in item) return item.xml
  return blockXml(item, rowOf)
}

export function categoryXml(category: PaletteCategory, rowOf: RowOf = blockRow): string {
  const { items = [], attributes, ...own } = category
  return element('category', { ...own, ...attributes }, ...items.map(item => `\n${itemXml(item, rowOf)}`))
}

/** The whole document; the parts are categories and whatever stands between them. */
export function toolboxXml(parts: readonly string[], attributes: Record<string, string> = {}): string {
  return element('xml', { ...attributes, style: 'display: none' }, `\n${parts.join('\n')}\n`)
}
