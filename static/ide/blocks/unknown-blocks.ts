import * as Blockly from 'blockly/core'
import type { VariableKind } from '#common/blocks/row'
import { blockRow, variableKindOf } from '#common/blocks/table'
import { styleOfColours } from './block-look'
import { variableLabel } from './fields/variable'
import type { BlockHooks } from './hooks'

const grey = styleOfColours({ primary: '#8d91a5', secondary: '#74788d', tertiary: '#5f6376' })

/** All that a document tells about an opcode that nobody knows. */
interface Found {
  reporter: boolean
  /** By name; true for a script inside. */
  inputs: Map<string, boolean>
  /** By name, with the kind of variable where the field names one. */
  fields: Map<string, VariableKind | undefined>
}

const unknown = new Map<string, Found>()

function children(element: Element, ...names: string[]) {
  return [...element.children].filter(child => names.includes(child.nodeName.toLowerCase()))
}

const isUnknown = (type: string) => !Blockly.Blocks[type] || unknown.has(type)

/** Whether this input of a block holds a script. The VM writes "value" for both kinds. */
function holdsScript(input: Element): boolean {
  const name = input.getAttribute('name') ?? ''
  if (input.nodeName.toLowerCase() === 'statement' || name.startsWith('SUBSTACK')) return true
  const [child] = children(input, 'block')
  const shape = blockRow(child?.getAttribute('type') ?? '')?.shape
  return shape === 'stack' || shape === 'cap'
}

function read(element: Element, found: Found) {
  const place = element.parentElement
  if (place?.nodeName.toLowerCase() === 'value' && !holdsScript(place)) found.reporter = true
  for (const input of children(element, 'value', 'statement'))
    found.inputs.set(input.getAttribute('name') ?? '', holdsScript(input))
  for (const field of children(element, 'field')) {
    const name = field.getAttribute('name') ?? ''
    const kind = (field.getAttribute('variabletype') ?? variableKindOf(name)) as VariableKind | undefined
    found.fields.set(name, field.id ? (kind ?? '') : undefined)
  }
}

/**
 * A project may hold blocks that this system doesn't have, such as those of an extension. They are shown in grey, as
 * the document has them, and go back into the project unchanged.
 */
export function defineUnknownBlocks(document: Element, hooks: BlockHooks) {
  for (const element of document.querySelectorAll('block, shadow')) {
    const type = element.getAttribute('type')
    if (!type || !isUnknown(type)) continue
    const found = unknown.get(type) ?? { reporter: false, inputs: new Map(), fields: new Map() }
    read(element, found)
    unknown.set(type, found)
    Blockly.Blocks[type] = definition(type, found, hooks)
  }
}

/** An extension has brought the real block. */
export function forgetUnknownBlock(type: string) {
  unknown.delete(type)
}

function definition(type: string, found: Found, hooks: BlockHooks) {
  // Kept for each block, as it came.
  const mutations = new WeakMap<Blockly.Block, Element>()
  return {
    init(this: Blockly.BlockSvg) {
      const args = [
        ...[...found.fields].map(([name, kind]) =>
          kind === undefined
            ? { type: 'field_label_serializable', name, text: '' }
            : variableLabel({ name, kind, hooks }),
        ),
        ...[...found.inputs].map(([name, script]) => ({
          type: script ? 'input_statement' : 'input_value',
          name,
        })),
      ]
      this.jsonInit({
        message0: [type, ...args.map((_, index) => `%${index + 1}`)].join(' '),
        args0: args,
        inputsInline: true,
        style: grey,
        ...(found.reporter ? { output: null } : { previousStatement: null, nextStatement: null }),
      })
    },
    domToMutation(this: Blockly.Block, element: Element) {
      mutations.set(this, element.cloneNode(true) as Element)
    },
    mutationToDom(this: Blockly.Block) {
      return mutations.get(this) ?? null
    },
  }
}
