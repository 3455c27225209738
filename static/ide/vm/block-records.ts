/** What a program is made of: plain records, as the blocks workspace reports them and project files hold them. */

export interface FieldRecord {
  name: string
  value: string | number | boolean
  /** Of the variable, list or message that the field names. */
  id?: string | null
  variableType?: string
}

/** The field of a block that names a variable or a list, of the cloud's too. */
export function variableFieldOf(fields: Record<string, FieldRecord>): FieldRecord | undefined {
  return fields.VARIABLE ?? fields.LIST ?? fields.CLOUD_VARIABLE ?? fields.CLOUD_LIST
}

export interface InputRecord {
  name: string
  /** The block in the input; the same as `shadow` when nothing covers the shadow. */
  block: string | null
  shadow: string | null
}

/** Every other key is an attribute of the mutation's XML element, spelled as in project files. */
export interface MutationRecord {
  tagName: string
  children: MutationRecord[]
  [attribute: string]: unknown
}

export interface BlockRecord {
  id: string
  opcode: string
  inputs: Record<string, InputRecord>
  fields: Record<string, FieldRecord>
  next: string | null
  parent: string | null
  topLevel: boolean
  shadow: boolean
  x?: number
  y?: number
  mutation?: MutationRecord
  comment?: string
  isMonitored?: boolean
  /** Target of a monitor that shows one sprite's value. */
  targetId?: string | null
  /** The script that starts here is locked in the workspace. */
  isLock?: boolean
}

/** Inputs that hold the branches of loops and conditions: "SUBSTACK", "SUBSTACK2" … */
export const BRANCH_INPUT_PREFIX = 'SUBSTACK'
