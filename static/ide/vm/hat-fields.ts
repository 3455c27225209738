import type { BlockContainer } from './block-container'
import type { FieldRecord } from './block-records'

/** The hat's own fields count, or those of the menus inside it when it has none. */
export function hatMatches(blocks: BlockContainer, hat: string, wanted: [string, unknown][]): boolean {
  if (wanted.length === 0) return true
  const block = blocks.getBlock(hat)!
  const fields: Record<string, FieldRecord> =
    Object.keys(block.fields).length > 0
      ? block.fields
      : Object.assign({}, ...Object.values(block.inputs).map(input => blocks.getBlock(input.block)?.fields))
  return wanted.every(([name, value]) => Object.hasOwn(fields, name) && holds(fields[name]!, value))
}

/** Messages are told apart by their ids where both sides have one; any other text by its letters in any case. */
function holds(field: FieldRecord, wanted: unknown): boolean {
  const { id, name } = (typeof wanted === 'object' && wanted !== null ? wanted : { name: wanted }) as {
    id?: string
    name: unknown
  }
  if (id && field.id) return id === field.id
  return String(field.value).toUpperCase() === String(name).toUpperCase()
}
