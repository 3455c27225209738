/*
 * Turns block records into the XML of the blocks workspace and back. Writing starts at a script's
 * first block, follows `next` in a loop and goes into inputs by recursion, with comments,
 * mutations and fields added to each block on the way. Reading takes the same route in reverse and
 * collects the records in one flat list, linked by id. Both directions agree on how an input and
 * its shadow are stored, so a change to one side usually needs its match on the other.
 */
import { escapeXml } from '#common/xml-text'
import type { BlockContainer } from './block-container'
import type { BlockRecord, FieldRecord, InputRecord, MutationRecord } from './block-records'
import type { WorkspaceComment } from './workspace-comment'

type Comments = Record<string, WorkspaceComment>

/** Names from project files become elements and attributes, so nothing but a plain name may pass. */
const plainName = /^[A-Za-z_][\w.-]*$/

/** The browser reads 5,000 levels of elements, two for each block, and the blocks library ends at about as many. */
const mostLevels = 2000

/** Each block lies inside the one above it. */
export function isTooLongToShow(blocks: BlockContainer, script: string, levelsAbove = 0): boolean {
  // Counts down the stack as well as into inputs: 2,000 plain blocks in a stack still pass, and
  // one more does not. An input on the third block starts from level 3, so its first block is at
  // 4. Since the level only rises, the walk ends even if links form a ring.
  let level = levelsAbove
  for (let id: string | null = script; id; id = blocks.getNextBlock(id)) {
    if (++level > mostLevels) return true
    for (const { block } of Object.values(blocks.getBlock(id)?.inputs ?? {}))
      if (block && isTooLongToShow(blocks, block, level)) return true
  }
  return false
}

/** Of all scripts that can be shown: one that is too long would take the others with it. */
export function scriptsToXML(blocks: BlockContainer, comments?: Comments): string {
  // The test comes before any writing, because `blockToXML` has no limit of its own.
  return blocks
    .getScripts()
    .filter(id => !isTooLongToShow(blocks, id))
    .map(id => blockToXML(blocks, id, comments))
    .join('')
}

/** One block with everything inside and below it. */
export function blockToXML(blocks: BlockContainer, blockId: string, comments?: Comments): string {
  // The blocks of a stack lie inside each other, so their closing tags wait for the last one.
  let xml = ''
  // Built from the inside out: for A above B it ends up as the end of B, the end of `next`, the
  // end of A.
  let closing = ''
  for (let id: string | null = blockId; id; ) {
    const block = blocks.getBlock(id)
    if (!block) {
      // A link to a block that is not there ends the stack at this point. The closing tags are
      // still added, so the XML stays well-formed.
      reportMissing(id)
      break
    }
    const tag = block.shadow ? 'shadow' : 'block'
    xml += `<${tag}${blockAttributes(block)}>${blockContent(blocks, block, comments)}`
    closing = `</${tag}>${closing}`
    id = block.next
    if (id) {
      xml += '<next>'
      closing = `</next>${closing}`
    }
  }
  return xml + closing
}

/** The blocks workspace reads no exponents: 1e-14 would be 1. */
function plainPlace(place: unknown): number {
  // A missing or unreadable place counts as 0. JavaScript writes numbers below 1e-6 with an
  // exponent, and at that size 0 makes no visible difference.
  const number = Number(place) || 0
  return Math.abs(number) < 1e-6 ? 0 : number
}

function blockAttributes({ id, opcode, isLock, topLevel, x, y }: BlockRecord): string {
  const lock = isLock ? ' isLock="true"' : ''
  // Only a script's first block has a place; the others follow from what they are attached to.
  const place = topLevel ? ` x="${plainPlace(x)}" y="${plainPlace(y)}"` : ''
  return ` id="${escapeXml(id)}" type="${escapeXml(opcode)}"${lock}${place}`
}

function blockContent(blocks: BlockContainer, block: BlockRecord, comments?: Comments): string {
  let xml = ''
  if (block.comment) {
    // A comment that cannot be found costs only a warning; the block itself is still written.
    if (!comments) {
      console.warn(`Cannot serialize comment with id: ${block.comment}; no comment descriptions provided.`)
    } else if (!Object.hasOwn(comments, block.comment)) {
      console.warn(`Could not find comment with id: ${block.comment} in provided comment descriptions.`)
    } else xml += comments[block.comment]!.toXML()
  }
  if (block.mutation) xml += mutationToXML(block.mutation)
  for (const input of Object.values(block.inputs)) {
    if (!input.block && !input.shadow) continue
    const inner = input.block ? blockToXML(blocks, input.block, comments) : ''
    // Written separately only when another block covers it. If both ids are equal, the line above
    // has already written it, as a shadow by its own flag.
    const shadow =
      input.shadow && input.shadow !== input.block ? blockToXML(blocks, input.shadow, comments) : ''
    xml += `<value name="${escapeXml(input.name)}">${inner}${shadow}</value>`
  }
  for (const { name, id, variableType, value } of Object.values(block.fields)) {
    const idAttribute = id ? ` id="${escapeXml(id)}"` : ''
    const typeAttribute = typeof variableType === 'string' ? ` variabletype="${escapeXml(variableType)}"` : ''
    xml += `<field name="${escapeXml(name)}"${idAttribute}${typeAttribute}>${escapeXml(value)}</field>`
  }
  return xml
}

export function mutationToXML(mutation: MutationRecord): string {
  // A bad element name drops the mutation with all its children, while a bad attribute name drops
  // just that attribute.
  if (!plainName.test(mutation.tagName)) return ''
  const attributes = Object.entries(mutation)
    .filter(([name]) => name !== 'tagName' && name !== 'children' && plainName.test(name))
    .map(([name, value]) => ` ${name}="${escapeXml(value)}"`)
  const children = (mutation.children ?? []).map(mutationToXML)
  return `<${mutation.tagName}${attributes.join('')}>${children.join('')}</${mutation.tagName}>`
}

function reportMissing(id: string): void {
  // The tracker is an optional global; without it the report is silently left out.
  const { tracker } = globalThis as { tracker?: { warn(record: object): void } }
  tracker?.warn({
    event_id: 'exception_block',
    tags: ['ide', 'exception'],
    code: 0,
    message: `${id}: no block, why?`,
    payload: {},
  })
}

/** The elements of a piece of workspace XML: a text may hold several side by side, or one `xml` element around them. */
function elementsOf(xml: string | Element): Element[] {
  if (typeof xml !== 'string') return xml.localName === 'xml' ? [...xml.children] : [xml]
  // The added root lets several elements stand side by side, which XML alone does not allow. If
  // the text brought its own `xml` element, that one is now the only child and is unwrapped at the
  // end.
  const root = new DOMParser().parseFromString(`<xml>${xml}</xml>`, 'text/xml').documentElement
  // `DOMParser` does not throw on broken XML but answers a document with a `parsererror` element.
  if (root.querySelector('parsererror') || root.localName !== 'xml') {
    console.warn('Cannot read the blocks: the workspace sent broken XML')
    return []
  }
  const only = root.children.length === 1 ? root.children[0]! : root
  return only.localName === 'xml' ? [...only.children] : [...root.children]
}

/** The block records in a piece of workspace XML, each script's first block before the rest. */
export function blocksFromXML(xml: string | Element): BlockRecord[] {
  const records: BlockRecord[] = []
  for (const element of elementsOf(xml)) {
    // Other elements at this level are passed over. The `null` parent marks the block as the start
    // of a script.
    if (isBlock(element)) readBlock(element, null, records)
  }
  return records
}

const isBlock = ({ localName }: Element) => localName === 'block' || localName === 'shadow'

/** Adds the records of a block, of everything inside it and of the stack below it. Answers the block's id. */
function readBlock(first: Element, firstParent: string | null, records: BlockRecord[]): string {
  let parent = firstParent
  for (let element: Element | undefined = first; element; ) {
    const record = emptyBlock(element, parent)
    // Added before its inputs are read, so a block always comes before those inside it.
    records.push(record)
    let next: Element | undefined
    for (const child of element.children) {
      const kind = child.localName
      if (kind === 'field') {
        const field = readField(child)
        record.fields[field.name] = field
      } else if (kind === 'value' || kind === 'statement') {
        const input = readInput(child, record.id, records)
        record.inputs[input.name] = input
      } else if (kind === 'next') next = [...child.children].find(isBlock)
      else if (kind === 'mutation') record.mutation = mutationFromXML(child)
      else if (kind === 'comment' && child.getAttribute('id')) record.comment = child.getAttribute('id')!
    }
    // The next block is only noted during the loop above and read in the following round. Long
    // stacks therefore need no recursion, and everything inside a block is listed before the block
    // below it.
    if (next) record.next = next.getAttribute('id')
    parent = record.id
    element = next
  }
  return first.getAttribute('id') ?? ''
}

function emptyBlock(element: Element, parent: string | null): BlockRecord {
  const record: BlockRecord = {
    id: element.getAttribute('id') ?? '',
    opcode: element.getAttribute('type') ?? '',
    inputs: {},
    fields: {},
    next: null,
    parent,
    topLevel: parent === null,
    shadow: element.localName === 'shadow',
  }
  if (parent === null) {
    record.x = Number(element.getAttribute('x')) || 0
    record.y = Number(element.getAttribute('y')) || 0
  }
  if (element.getAttribute('isLock') === 'true') record.isLock = true
  return record
}

/**
 * The value is always text here, even for numbers. An empty id is dropped but an empty variable
 * type is kept, the same distinction that `blockContent` makes when writing.
 */
function readField(element: Element): FieldRecord {
  const field: FieldRecord = { name: element.getAttribute('name') ?? '', value: element.textContent ?? '' }
  const id = element.getAttribute('id')
  const variableType = element.getAttribute('variabletype')
  if (id) field.id = id
  if (variableType !== null) field.variableType = variableType
  return field
}

function readInput(element: Element, parent: string, records: BlockRecord[]): InputRecord {
  const input: InputRecord = { name: element.getAttribute('name') ?? '', block: null, shadow: null }
  for (const child of element.children) {
    if (child.localName === 'shadow') input.shadow = readBlock(child, parent, records)
    else if (child.localName === 'block') input.block = readBlock(child, parent, records)
  }
  // With nothing covering the shadow, both ids name it. This waits for the end of the loop because
  // block and shadow may come in either order.
  input.block ??= input.shadow
  return input
}

export function mutationFromXML(xml: string | Element): MutationRecord {
  const element = typeof xml === 'string' ? elementsOf(xml)[0] : xml
  const record: MutationRecord = { tagName: element?.localName ?? 'mutation', children: [] }
  // Text that holds no element gives an empty mutation rather than an error.
  if (!element) return record
  for (const { name, value } of element.attributes) if (name !== 'xmlns') record[name] = value
  // Set after the attributes, so that one named `children` cannot replace the list.
  record.children = [...element.children].map(mutationFromXML)
  return record
}
