import { Emitter, type EventMap } from '#common/emitter'
import type { BlockContainer } from './block-container'
import type { Runtime } from './runtime'
import { uniqueId } from './unique-id'
import { copyValue, Variable, type VariableType, type VariableValue } from './variable'
import { WorkspaceComment } from './workspace-comment'

/** What every target has: blocks, variables, comments, and the state that block packages keep for it. */
export abstract class Target<Events extends EventMap = EventMap> extends Emitter<Events> {
  id: string
  abstract isStage: boolean
  variables: Record<string, Variable> = {}
  comments: Record<string, WorkspaceComment> = {}
  /** State objects of block packages, by package. */
  _customState: Record<string, unknown> = {}
  #edgeActivatedValues = new Map<string, boolean>()

  constructor(
    readonly runtime: Runtime,
    readonly blocks: BlockContainer,
    id?: string,
  ) {
    super()
    this.id = id || uniqueId()
  }

  #stage(): Target | undefined {
    return this.isStage ? undefined : this.runtime.getTargetForStage()
  }

  /** The target's own variables come first, then the stage's. */
  lookupVariableById(id: string): Variable | undefined {
    const variables = this.variables
    if (Object.hasOwn(variables, id)) return variables[id]
    return this.#stage()?.lookupVariableById(id)
  }

  lookupVariableByNameAndType(name: string, type: VariableType, ownOnly = false): Variable | undefined {
    const own = Object.values(this.variables).find(
      variable => variable.name === name && variable.type === type,
    )
    return own ?? (ownOnly ? undefined : this.#stage()?.lookupVariableByNameAndType(name, type))
  }

  getAllVariableNamesInScopeByType(type: VariableType, ownOnly = false): string[] {
    const names = Object.values(this.variables)
      .filter(variable => variable.type === type)
      .map(variable => variable.name)
    return ownOnly ? names : [...names, ...(this.#stage()?.getAllVariableNamesInScopeByType(type) ?? [])]
  }

  createVariable(id: string, name: string, type: VariableType): void {
    if (Object.hasOwn(this.variables, id)) return
    this.variables[id] = new Variable(id, name, type)
  }

  renameVariable(id: string, name: string): void {
    const variable = Object.hasOwn(this.variables, id) ? this.variables[id]! : undefined
    if (!variable) return
    variable.name = name
    this.runtime.monitorBlocks.renameVariable(variable, this.runtime)
  }

  deleteVariable(id: string): void {
    if (!Object.hasOwn(this.variables, id)) return
    delete this.variables[id]
    this.runtime.monitorBlocks.deleteBlock(id)
    this.runtime.requestRemoveMonitor(id)
  }

  /** Drops all variables with their monitors, when the target goes. */
  clearVariable(): void {
    for (const id of Object.keys(this.variables)) this.deleteVariable(id)
  }

  /** Copies with the same ids and values, for a clone, which runs the same blocks. */
  copyVariables(): Record<string, Variable> {
    const copies: Record<string, Variable> = {}
    for (const variable of Object.values(this.variables)) copies[variable.id] = copyOf(variable, variable.id)
    return copies
  }

  /**
   * Copies with their values. For a duplicate they get ids of their own, which its blocks then name.
   * @param values by id, in place of the present ones
   */
  duplicateVariables(
    duplicate?: Target,
    values?: ReadonlyMap<string, VariableValue>,
  ): Record<string, Variable> {
    if (!duplicate) return this.copyVariables()
    const copies: Record<string, Variable> = {}
    // A watching IDE that copies the sprite, too, comes to the same ids.
    const newId = ({ id }: Variable) => `${duplicate.id}.${id.replace(`${this.id}.`, '')}`
    for (const variable of Object.values(this.variables)) {
      // Messages are known to the whole project by their id.
      const isMessage = variable.type === Variable.BROADCAST_MESSAGE_TYPE
      const copy = copyOf(variable, isMessage ? variable.id : newId(variable), values?.get(variable.id))
      copies[copy.id] = copy
      duplicate.blocks.replaceVariable(variable.id, copy)
    }
    return copies
  }

  createComment(
    id: string,
    blockId: string | null | undefined,
    text: string,
    x: number,
    y: number,
    width?: number,
    height?: number,
    minimized?: boolean,
  ): void {
    if (Object.hasOwn(this.comments, id)) return
    const comment = new WorkspaceComment(id, text, x, y, width, height, minimized)
    this.comments[comment.id] = comment
    if (!blockId) return
    comment.blockId = blockId
    const block = this.blocks.getBlock(blockId)
    if (block) block.comment = comment.id
    else console.warn(`Could not find block with id ${blockId} associated with commentId: ${comment.id}`)
  }

  /** Those of a target with the same blocks. */
  copyComments({ comments }: Target): void {
    for (const { id, blockId, text, x, y, width, height, minimized } of Object.values(comments))
      this.createComment(id, blockId, text, x, y, width, height, minimized)
  }

  /** Remembers what an edge-activated hat reads, and answers what it read before. */
  updateEdgeActivatedValue(blockId: string, value: boolean): boolean | undefined {
    const previous = this.#edgeActivatedValues.get(blockId)
    this.#edgeActivatedValues.set(blockId, value)
    return previous
  }

  /** A clone goes on with what its original has read: otherwise each new one would run those scripts again. */
  copyEdgeActivatedValues(from: Target): void {
    this.#edgeActivatedValues = new Map(from.#edgeActivatedValues)
  }

  clearEdgeActivatedValues(): void {
    this.#edgeActivatedValues.clear()
  }
}

function copyOf(variable: Variable, id: string, value = variable.value): Variable {
  const { name, type, isCloud, cloudType, cloudVersion } = variable
  const copy = new Variable(id, name, type, isCloud, cloudType, cloudVersion)
  copy.value = copyValue(value)
  return copy
}
