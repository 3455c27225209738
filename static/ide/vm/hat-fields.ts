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
  return wanted.every(
    ([name, value]) => Object.hasOwn(fields, name) && isSameName(fields[name]!.value, value),
  )
}

/** In any letter case. */
export function isSameName(one: unknown, other: unknown): boolean {
  return String(one).toUpperCase() === String(other).toUpperCase()
}
