import { escapeXml } from '#common/xml-text'
import { uniqueId } from './unique-id'

/** Spelled so in project files. */
export type VariableType = '' | 'list' | 'cloud_variable' | 'cloud_list' | 'broadcast_msg'
/** Spelled so in project files and by the cloud-data server. */
export type CloudType = 'pri_variable' | 'pub_variable' | 'pri_list' | 'pub_list'
export type Scalar = number | string | boolean
export type VariableValue = Scalar | Scalar[]

const initialValues: Record<VariableType, (name: string) => VariableValue> = {
  '': () => 0,
  list: () => [],
  cloud_variable: () => 0,
  cloud_list: () => [],
  broadcast_msg: name => name,
}

/** The one value holder of a program: a variable, a list or a broadcast message. */
export class Variable {
  static readonly SCALAR_TYPE = ''
  static readonly LIST_TYPE = 'list'
  static readonly CLOUD_SCALAR_TYPE = 'cloud_variable'
  static readonly CLOUD_LIST_TYPE = 'cloud_list'
  static readonly BROADCAST_MESSAGE_TYPE = 'broadcast_msg'

  id: string
  name: string
  type: VariableType
  isCloud: boolean
  cloudType: CloudType | undefined
  cloudVersion: number
  value: VariableValue
  /** Of a list: nothing has changed since its monitor took the copy. */
  _monitorUpToDate = false
  _monitorCopy: readonly Scalar[] = []

  constructor(
    id: string | null | undefined,
    name: string,
    type: VariableType,
    isCloud = false,
    cloudType?: CloudType,
    cloudVersion = 0,
  ) {
    if (!Object.hasOwn(initialValues, type)) throw new Error(`Invalid variable type: ${type}`)
    this.id = id || uniqueId()
    this.name = name
    this.type = type
    this.isCloud = isCloud
    this.cloudType = cloudType
    this.cloudVersion = cloudVersion
    this.value = initialValues[type](name)
  }

  /** The declaration for the blocks workspace. */
  static toXML(variable: Variable, isLocal: boolean): string {
    return `<variable type="${escapeXml(variable.type)}" id="${escapeXml(variable.id)}" islocal="${isLocal === true}">${escapeXml(variable.name)}</variable>`
  }
}

/** A value of its own: lists are copied, their items are plain. */
export function copyValue(value: VariableValue): VariableValue {
  return Array.isArray(value) ? value.slice() : value
}

/** What a list's monitor shows: another copy after each change and else the same, so that changes are seen at once. */
export function monitorList(list: Variable): readonly Scalar[] {
  if (!list._monitorUpToDate) {
    list._monitorUpToDate = true
    list._monitorCopy = (list.value as Scalar[]).slice()
  }
  return list._monitorCopy
}

/** Kinds of argument that an extension's block may declare. */
export const ArgumentType = {
  ANGLE: 'angle',
  BOOLEAN: 'Boolean',
  COLOR: 'color',
  NUMBER: 'number',
  STRING: 'string',
  MATRIX: 'matrix',
} as const
