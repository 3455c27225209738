import { cloudRows } from './cloud'
import { controlRows } from './control'
import { dataRows } from './data'
import { eventRows } from './event'
import { locationRows } from './location'
import { looksRows } from './looks'
import { motionRows } from './motion'
import { operatorRows } from './operators'
import { procedureRows } from './procedures'
import type { BlockRow, VariableKind } from './row'
import { sensingRows } from './sensing'
import { soundRows } from './sound'
import { valueRows } from './values'

const table = [
  ...motionRows,
  ...looksRows,
  ...soundRows,
  ...eventRows,
  ...controlRows,
  ...sensingRows,
  ...operatorRows,
  ...dataRows,
  ...cloudRows,
  ...locationRows,
  ...procedureRows,
  ...valueRows,
] as const satisfies readonly BlockRow[]

type TableRow = (typeof table)[number]
type RowsByOpcode = { [R in TableRow as R['opcode']]: R }

/** The opcode of every block that the system knows, extensions aside. */
export type Opcode = TableRow['opcode']

type NameOf<A> = A extends { input: infer N } | { field: infer N } ? N : never

/** The names of a block's inputs and fields: `ArgumentName<'motion_gotoxy'>` is "X" or "Y". */
export type ArgumentName<O extends Opcode> = NameOf<RowsByOpcode[O]['args'][number]>

/** The one place that knows the blocks. */
export const blockRows: readonly (BlockRow & { readonly opcode: Opcode })[] = table

const byOpcode = new Map<string, BlockRow>(blockRows.map(row => [row.opcode, row]))

export function blockRow<O extends Opcode>(opcode: O): BlockRow & { readonly opcode: O }
export function blockRow(opcode: string): BlockRow | undefined
export function blockRow(opcode: string) {
  return byOpcode.get(opcode)
}

const kinds = new Map<string, VariableKind>()
const valueFields = new Map<string, string>()
for (const row of blockRows) {
  for (const arg of row.args)
    if ('field' in arg && arg.variable !== undefined) kinds.set(arg.field, arg.variable)
  const fields = row.args.filter(arg => !('image' in arg))
  const [field] = fields
  if (fields.length === 1 && field && 'field' in field && (row.shadow || field.kind === 'label'))
    valueFields.set(row.opcode, field.field)
}

/** The kind of variable that a field of this name holds, if it holds one: "LIST" is "list", "VARIABLE" is "". */
export function variableKindOf(field: string): VariableKind | undefined {
  return kinds.get(field)
}

/** The field of a block that is nothing but its value: "math_number" has "NUM", "data_variable" "VARIABLE". */
export function valueFieldOf(opcode: string): string | undefined {
  return valueFields.get(opcode)
}
