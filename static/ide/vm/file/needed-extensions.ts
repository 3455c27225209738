import type { StoredMonitor, StoredTarget } from './document'

const corePrefixes = new Set([
  'argument',
  'colour',
  'control',
  'data',
  'event',
  'looks',
  'math',
  'motion',
  'operator',
  'location',
  'procedures',
  'sensing',
  'sound',
])

/** The extension that a block belongs to, or nothing for the built-in blocks. */
export function getExtensionIdForOpcode(opcode: string): string | undefined {
  const prefix = opcode.slice(0, Math.max(0, opcode.indexOf('_')))
  return prefix && !corePrefixes.has(prefix) ? prefix : undefined
}

/**
 * The extensions that a document needs. It is refused when one of them is unknown: nothing that a file names is ever
 * fetched.
 */
export function checkExtensions(
  known: readonly string[] | 'any',
  targets: Iterable<StoredTarget>,
  monitors: Iterable<StoredMonitor> = [],
): Set<string> {
  const ids = extensionsOfTargets(targets)
  for (const { opcode } of monitors) {
    const id = getExtensionIdForOpcode(opcode)
    if (id) ids.add(id)
  }
  for (const id of ids)
    if (known !== 'any' && !known.includes(id)) throw new Error(`Unknown extension: ${id}`)
  return ids
}

/** The extensions that stored blocks belong to, in the order met. */
export function extensionsOfTargets(targets: Iterable<Pick<StoredTarget, 'blocks'>>): Set<string> {
  const ids = new Set<string>()
  for (const { blocks = {} } of targets) {
    for (const block of Object.values(blocks)) {
      const id = Array.isArray(block) ? undefined : getExtensionIdForOpcode(block.opcode)
      if (id) ids.add(id)
    }
  }
  return ids
}
