/*
 * Turns nested tuples into workspace XML, so that tests can write programs briefly. Each block
 * writes its arguments inside itself, and the rest of its stack nested in its next element. The
 * kind of an argument is read from its shape alone, and ids come from one counter shared by all
 * scripts, so generated ones do not repeat.
 */
import { escapeXml } from '#common/xml-text'

/**
 * Writes small programs as workspace XML. A block is `[opcode, arguments]`; an argument is a number or text (put into a
 * shadow), a block, a list of blocks (a branch), or a field by `field('x')`. `variable('id')` names a variable.
 */
export type Block = readonly [opcode: string, args?: Record<string, Argument>, mutation?: string]
export type Argument = number | string | Field | Block | readonly Block[]

export interface Field {
  text: string
  id?: string
  variableType?: string
}

export const field = (text: string): Field => ({ text })
/**
 * The empty variable type is still written as an attribute; a plain field has none, as its type is
 * undefined.
 */
export const variable = (id: string, name = id): Field => ({ text: name, id, variableType: '' })
export const list = (id: string, name = id): Field => ({ text: name, id, variableType: 'list' })
export const message = (id: string, name = id): Field => ({ text: name, id, variableType: 'broadcast_msg' })

let lastId = 0

/** @param id of the script's first block */
export function script(blocks: readonly Block[], id = `script${++lastId}`): string {
  return stack(blocks, id, ' x="0" y="0"')
}

/**
 * An empty stack gives no XML. Ids are taken going down the stack before the arguments: in a first
 * script of two blocks they are script1 and block2, and shadows follow.
 */
function stack([first, ...rest]: readonly Block[], id = `block${++lastId}`, place = ''): string {
  if (!first) return ''
  const [opcode, args = {}, mutation = ''] = first
  const next = rest.length > 0 ? `<next>${stack(rest)}</next>` : ''
  const inner = Object.entries(args).map(([name, argument]) => xmlOf(name, argument))
  // The first id in the text is that of the first block, which addScript in run.ts relies on. The
  // mutation goes in as it is and has to be finished XML.
  return `<block type="${opcode}" id="${id}"${place}>${mutation}${inner.join('')}${next}</block>`
}

function xmlOf(name: string, argument: Argument): string {
  if (typeof argument === 'number') return value(name, shadow('math_number', 'NUM', String(argument)))
  if (typeof argument === 'string') return value(name, shadow('text', 'TEXT', argument))
  // Has to come before the block test, which reads index 0 and is meant for arrays.
  if (isField(argument)) {
    const { text, id, variableType } = argument
    const attributes =
      (id ? ` id="${escapeXml(id)}"` : '') +
      (variableType === undefined ? '' : ` variabletype="${variableType}"`)
    return `<field name="${name}"${attributes}>${escapeXml(text)}</field>`
  }
  if (isBlock(argument)) return value(name, stack([argument]))
  return `<statement name="${name}">${stack(argument)}</statement>`
}

const isField = (argument: Argument): argument is Field => typeof argument === 'object' && 'text' in argument
/**
 * An empty list is not a block and so becomes an empty branch.
 */
const isBlock = (argument: Block | readonly Block[]): argument is Block => typeof argument[0] === 'string'

const value = (name: string, inner: string) => `<value name="${name}">${inner}</value>`

function shadow(opcode: string, fieldName: string, text: string): string {
  return `<shadow type="${opcode}" id="block${++lastId}"><field name="${fieldName}">${escapeXml(text)}</field></shadow>`
}
