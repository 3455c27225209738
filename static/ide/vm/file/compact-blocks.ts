/*
 * Turns the blocks of a target from their working records into the form of a file and back.
 * Encoding takes two passes: every block is first stored under its own id, then the compact ones
 * move into the inputs that name them. Decoding goes down through the inputs and adds each compact
 * block it meets to the one map that all the decode functions share. What encodeCompact writes and
 * decodeCompact reads must stay in step, above all the codes and the length of the list.
 */
import { type ArgumentName, type Opcode, variableKindOf } from '#common/blocks/table'
import type { BlockRecord, FieldRecord, InputRecord } from '../block-records'
import { uniqueId } from '../unique-id'
import type {
  CompactBlock,
  StoredBlock,
  StoredField,
  StoredInput,
  StoredInputElement,
  StoredValue,
} from './document'

/** Blocks that only hold a value or a name are stored as [code, value] in the input that they sit in. */
const compactForms: Record<string, { code: number; field: string }> = {
  math_number: { code: 4, field: 'NUM' },
  math_positive_number: { code: 5, field: 'NUM' },
  math_whole_number: { code: 6, field: 'NUM' },
  math_integer: { code: 7, field: 'NUM' },
  math_angle: { code: 8, field: 'NUM' },
  colour_picker: { code: 9, field: 'COLOUR' },
  text: { code: 10, field: 'TEXT' },
  event_broadcast_menu: { code: 11, field: 'BROADCAST_OPTION' },
  data_variable: { code: 12, field: 'VARIABLE' },
  data_listcontents: { code: 13, field: 'LIST' },
} satisfies { [O in Opcode]?: { code: number; field: ArgumentName<O> } }
/**
 * The way back from code to opcode. Codes must differ, or the later entry would take the place of
 * the earlier.
 */
const opcodeOfCode = new Map(Object.entries(compactForms).map(([opcode, { code }]) => [code, opcode]))
/**
 * From this code on, a compact block carries an id after its value.
 */
const firstNamingCode = 11
/**
 * From this code on, a compact block may also lie loose and carry its position.
 */
const firstLooseCode = 12

type BlockMap = Record<string, BlockRecord>
type StoredBlockMap = Record<string, StoredBlock | CompactBlock>

export function encodeBlocks(blocks: BlockMap): StoredBlockMap {
  const stored: StoredBlockMap = {}
  // A block without a compact form, or without the field that form needs, is written in full.
  for (const block of Object.values(blocks))
    stored[block.id] = encodeCompact(block) ?? encodeBlock(block, blocks)
  // Ids are gathered and deleted only at the end, so that a block named by two inputs is found by
  // both.
  const inPlace = new Set<string>()
  for (const block of Object.values(stored)) {
    if (Array.isArray(block)) continue
    for (const input of Object.values(block.inputs!)) {
      // Place 0 of an input is its kind; the blocks stand at 1 and 2.
      for (const at of [1, 2] as const) {
        const id = input[at]
        const compact = typeof id === 'string' ? stored[id] : undefined
        if (!Array.isArray(compact)) continue
        input[at] = compact
        inPlace.add(id as string)
      }
    }
  }
  // Compact blocks that no input holds stay under their own id, as a loose variable does.
  for (const id of inPlace) delete stored[id]
  return stored
}

function encodeCompact(block: BlockRecord): CompactBlock | undefined {
  // Asking for an own key keeps an opcode such as constructor from finding what every object
  // inherits.
  const form = Object.hasOwn(compactForms, block.opcode) ? compactForms[block.opcode]! : undefined
  const field = form && block.fields[form.field]
  if (!field) return undefined
  if (form.code < firstNamingCode) return [form.code, field.value]
  const named: CompactBlock = [form.code, field.value, field.id]
  if (block.topLevel && form.code >= firstLooseCode) {
    // A missing or NaN position becomes 0. A variable at 10.4 and 20.6 ends in 10, 21, and the
    // five entries tell decodeCompact that it is loose.
    named.push(Math.round(block.x ?? 0) || 0, Math.round(block.y ?? 0) || 0)
  }
  return named
}

function encodeBlock(block: BlockRecord, blocks: BlockMap): StoredBlock {
  const stored: StoredBlock = {
    opcode: block.opcode,
    next: block.next ?? null,
    parent: block.parent ?? null,
    inputs: {},
    fields: {},
    topLevel: block.topLevel,
    shadow: block.shadow,
  }
  for (const [name, input] of Object.entries(block.inputs)) {
    const element = encodeInput(input, blocks)
    // An input that holds nothing is left out.
    if (element) stored.inputs![name] = element
  }
  for (const [name, { value, id }] of Object.entries(block.fields)) {
    stored.fields![name] = id === undefined ? [value] : [value, id]
  }
  if (block.topLevel) {
    if (typeof block.x === 'number') stored.x = Math.round(block.x)
    if (typeof block.y === 'number') stored.y = Math.round(block.y)
    if (block.isLock !== undefined) stored.isLock = block.isLock
  }
  // The mutation is passed on, not copied, so the stored form and the record share one object.
  if (block.mutation) stored.mutation = block.mutation
  if (block.comment) stored.comment = block.comment
  return stored
}

function encodeInput(input: InputRecord, blocks: BlockMap): StoredInput | undefined {
  // An id without a block in this map counts as empty, so the file gets no reference that leads
  // nowhere.
  const held = (id: string | null) => (id !== null && Object.hasOwn(blocks, id) ? id : null)
  const [block, shadow] = [held(input.block), held(input.shadow)]
  if (block === null) return shadow === null ? undefined : [1, shadow]
  if (shadow === null) return [2, block]
  // With a as block, shadow a gives [1, a] and shadow b gives [3, a, b], b being covered. Without
  // a shadow it is [2, a].
  return block === shadow ? [1, block] : [3, block, shadow]
}

/** The blocks of a stored target. Compact blocks inside others get fresh ids, since a file keeps none for them. */
export function decodeBlocks(stored: StoredBlockMap): BlockMap {
  const blocks: BlockMap = {}
  for (const [id, block] of Object.entries(stored)) {
    // A compact block at this level has an id in the file and keeps it.
    if (Array.isArray(block)) decodeCompact(block, null, false, blocks, id)
    else blocks[id] = decodeBlock(id, block, blocks)
  }
  return blocks
}

function decodeBlock(id: string, stored: StoredBlock, blocks: BlockMap): BlockRecord {
  const block: BlockRecord = {
    id,
    opcode: stored.opcode,
    inputs: {},
    fields: {},
    next: stored.next ?? null,
    parent: stored.parent ?? null,
    topLevel: stored.topLevel === true,
    shadow: stored.shadow === true,
  }
  for (const [name, input] of Object.entries(stored.inputs ?? {})) {
    // Compact blocks inside the input are added to blocks on the way, with this block as their
    // parent.
    block.inputs[name] = decodeInput(name, input, id, blocks)
  }
  for (const [name, field] of Object.entries(stored.fields ?? {}))
    block.fields[name] = decodeField(name, field)
  if (stored.x !== undefined) block.x = stored.x
  if (stored.y !== undefined) block.y = stored.y
  if (stored.isLock !== undefined) block.isLock = stored.isLock === true
  if (stored.mutation) block.mutation = stored.mutation as BlockRecord['mutation']
  if (stored.comment) block.comment = stored.comment
  return block
}

function decodeInput(name: string, stored: StoredInput, parent: string, blocks: BlockMap): InputRecord {
  const [kind, first, second = null] = stored
  if (kind === 1) {
    const shadow = decodeElement(first, parent, true, blocks)
    // Both places name the same block. Decoding the element twice would make two blocks with
    // different ids.
    return { name, block: shadow, shadow }
  }
  const block = decodeElement(first, parent, false, blocks)
  // Any kind but 1 and 3 is read as a block without a shadow.
  return { name, block, shadow: kind === 3 ? decodeElement(second, parent, true, blocks) : null }
}

function decodeElement(
  element: StoredInputElement,
  parent: string,
  isShadow: boolean,
  blocks: BlockMap,
): string | null {
  // An id is passed on as it is, whether or not the file has a block for it.
  return Array.isArray(element) ? decodeCompact(element, parent, isShadow, blocks) : element
}

function decodeCompact(
  compact: CompactBlock,
  parent: string | null,
  isShadow: boolean,
  blocks: BlockMap,
  id = uniqueId(),
): string | null {
  const [code, value, variable, x, y] = compact
  const opcode = opcodeOfCode.get(code)
  if (!opcode) {
    console.warn(`Unknown compact block in the project: ${JSON.stringify(compact)}`)
    // Nothing is added for an unknown code: an input is left empty there, and a loose block is
    // dropped.
    return null
  }
  const name = compactForms[opcode]!.field
  blocks[id] = {
    id,
    opcode,
    inputs: {},
    fields: { [name]: decodeField(name, code < firstNamingCode ? [value] : [value, variable]) },
    next: null,
    parent,
    topLevel: false,
    shadow: isShadow,
  }
  // Only a list of exactly five entries has a position; it overrides the topLevel set above.
  if (compact.length === 5) Object.assign(blocks[id], { topLevel: true, x, y })
  return id
}

function decodeField(name: string, [value, id]: StoredField | [StoredValue]): FieldRecord {
  const field: FieldRecord = { name, value }
  // A null from the file is kept; only a missing id leaves the key out.
  if (id !== undefined) field.id = id
  const variableType = variableKindOf(name)
  if (variableType !== undefined) field.variableType = variableType
  return field
}
