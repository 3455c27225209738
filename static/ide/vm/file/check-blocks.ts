import type { StoredBlock, StoredTarget } from './document'

/** Nobody puts so many blocks into each other, and no page can draw them. */
const deepest = 500

/**
 * Says what is wrong with the way in which a target's blocks hang together, or nothing. Whoever follows blocks that
 * contain themselves never comes to an end, and blocks that stand in many places become ever more on the way.
 */
export function checkBlocks({
  name,
  blocks = {},
}: Pick<StoredTarget, 'name' | 'blocks'>): string | undefined {
  const blockOf = (id: unknown): StoredBlock | undefined => {
    const block = typeof id === 'string' && Object.hasOwn(blocks, id) ? blocks[id] : undefined
    return Array.isArray(block) ? undefined : block
  }
  const ids = Object.keys(blocks)
  // Untidy files name some blocks twice.
  let left = 2 * ids.length
  // A definition runs wherever it stands.
  const begins = (id: string) => blockOf(id)?.topLevel || blockOf(id)?.opcode === 'procedures_definition'
  const waiting = ids.filter(begins).map(id => ({ id, depth: 1 }))
  for (let place = waiting.pop(); place; place = waiting.pop()) {
    if (left-- === 0) return `${name}: blocks contain themselves`
    const { id, depth } = place
    if (depth > deepest) return `${name}: more than ${deepest} blocks lie in each other`
    const { next, inputs = {} } = blockOf(id)!
    if (blockOf(next)) waiting.push({ id: next!, depth })
    for (const [, ...held] of Object.values(inputs)) {
      for (const inner of new Set(held))
        if (blockOf(inner)) waiting.push({ id: inner as string, depth: depth + 1 })
    }
  }
  const rooted = new Set<string>()
  for (const start of ids) {
    const line = new Set<string>()
    for (
      let id: string | null | undefined = start;
      blockOf(id) && !rooted.has(id!);
      id = blockOf(id)!.parent
    ) {
      if (line.has(id!)) return `${name}: blocks are their own parents`
      line.add(id!)
    }
    for (const id of line) rooted.add(id)
  }
  return undefined
}
