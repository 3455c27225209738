import type { FieldArg } from '#common/blocks/row'
import { type ArgumentName, blockRow, type Opcode, valueFieldOf, variableKindOf } from '#common/blocks/table'

/** What a block holds: a value that stands in it, a block that reports one, or the script inside. */
export type Held = string | number | ScriptBlock | Script

/** A block, and what it holds by the names of its inputs and fields. */
export type ScriptBlock =
  | {
      [O in Opcode]: readonly [opcode: O, holds?: { readonly [N in ArgumentName<O> | 'SUBSTACK']?: Held }]
    }[Opcode]
  | OtherBlock

/** Pen and robot have blocks that stand in no common table. */
type OtherBlock = readonly [
  opcode:
    | 'pen_clear'
    | 'pen_penDown'
    | 'pen_penUp'
    | 'pen_setPenColorToColor'
    | 'pen_setPenSizeTo'
    | 'rovik_start',
  holds?: { readonly COLOR?: string; readonly SIZE?: number },
]

export type Script = readonly ScriptBlock[]

interface Stored {
  opcode: string
  inputs: Record<string, unknown[]>
  fields: Record<string, unknown[]>
  next: string | null
  parent: string | null
  topLevel: boolean
  shadow: boolean
  x?: number
  y?: number
}

const isBlock = (held: Held): held is ScriptBlock => Array.isArray(held) && typeof held[0] === 'string'

const penShadows: Record<string, string> = { COLOR: 'colour_picker', SIZE: 'math_number' }

function shadowOf(opcode: string, name: string): { shadow?: string; value?: string } {
  const arg = blockRow(opcode)?.args.find(arg => 'input' in arg && arg.input === name)
  return arg && 'input' in arg ? arg : { shadow: penShadows[name]! }
}

const isField = (opcode: string, name: string) =>
  blockRow(opcode)?.args.some(arg => (arg as FieldArg).field === name) ?? false

/** Variables and messages are called by their names alone, which are their ids, too. */
const fieldOf = (name: string, value: unknown) => [value, variableKindOf(name) === undefined ? null : value]

/** Lines that a script takes in the workspace. */
const linesOf = (script: Script): number =>
  script.reduce((lines, [, holds = {}]) => {
    const inside = (holds as Record<string, Held>).SUBSTACK as Script | undefined
    return lines + 1 + (inside ? linesOf(inside) + 1 : 0)
  }, 0)

/** The blocks of a sprite as a project's file has them, one script below the other. */
export function storeScripts(scripts: readonly Script[], sprite: string): Record<string, Stored> {
  const blocks: Record<string, Stored> = {}
  const add = (block: Stored) => {
    const id = `${sprite}-${Object.keys(blocks).length}`
    blocks[id] = block
    return id
  }

  function store([opcode, holds = {}]: ScriptBlock, parent: string | null): string {
    const block: Stored = {
      opcode,
      inputs: {},
      fields: {},
      next: null,
      parent,
      topLevel: parent === null,
      shadow: false,
    }
    const id = add(block)
    const addShadow = (opcode: string, value: unknown) => {
      const field = valueFieldOf(opcode)!
      const fields = { [field]: fieldOf(field, String(value)) }
      return add({ ...block, opcode, inputs: {}, fields, parent: id, topLevel: false, shadow: true })
    }
    for (const [name, held] of Object.entries(holds as Record<string, Held>)) {
      if (isField(opcode, name)) {
        block.fields[name] = fieldOf(name, held)
        continue
      }
      const { shadow, value = '' } = shadowOf(opcode, name)
      if (isBlock(held)) {
        const reporter = store(held, id)
        // It comes out again when the child takes the reporter away.
        block.inputs[name] = shadow ? [3, reporter, addShadow(shadow, value)] : [2, reporter]
      } else if (Array.isArray(held)) block.inputs[name] = [2, storeScript(held, id)]
      else block.inputs[name] = [1, addShadow(shadow!, held)]
    }
    return id
  }

  function storeScript(script: Script, parent: string | null): string {
    let above = parent
    let first = ''
    for (const block of script) {
      const id = store(block, above)
      if (first) blocks[above!]!.next = id
      first ||= id
      above = id
    }
    return first
  }

  let y = 80
  for (const script of scripts) {
    Object.assign(blocks[storeScript(script, null)]!, { x: 80, y })
    y += 60 + 50 * linesOf(script)
  }
  return blocks
}
