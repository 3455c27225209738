/*
 * Holds the blocks of one script area as a flat table by id, next to an ordered list of the blocks
 * that start scripts. Blocks link to each other by id in both directions, `next` or an input
 * downwards and `parent` upwards, so an edit that moves a block has to change both ends. Lookups
 * of hats, inputs and procedures are worked out on first use and kept in one shared cache. Edits
 * of links, opcodes or variable ids end in `resetCache`, which drops that cache and raises
 * `edition`; edits that only replace a name inside a field do without it.
 */
import {
  type BlockRecord,
  BRANCH_INPUT_PREFIX,
  type FieldRecord,
  type InputRecord,
  type MutationRecord,
  variableFieldOf,
} from './block-records'
import { blockToXML, mutationToXML, scriptsToXML } from './block-xml'
import { type BlockChange, changeBlock } from './change-block'
import type { Code } from './engine/code'
import type { Runtime } from './runtime'
import type { Variable } from './variable'
import type { WorkspaceComment } from './workspace-comment'
import { applyWorkspaceEvent, type WorkspaceEvent } from './workspace-events'

/**
 * Both ends are optional. Without `newParent`, or with one that is not in the container, the block
 * becomes the start of a script. A parent without an input name means the connection below that
 * block, its `next`.
 */
export interface BlockMove {
  id: string
  oldParent?: string | null
  oldInput?: string | null
  newParent?: string | null
  newInput?: string | null
  newCoordinate?: { x: number; y: number } | null
}

/**
 * Holds the block's own field record and not a copy, so writing to it changes the block.
 */
export interface VariableReference {
  referencingField: FieldRecord
  type: '' | 'list'
}

export type AssetKind = 'costume' | 'sound' | 'backdrop' | 'sprite'

/**
 * The fields in which a block can name an asset of each kind. `updateAssetName` takes the first
 * one that a block has.
 */
const assetFields: Record<AssetKind, string[]> = {
  costume: ['COSTUME'],
  sound: ['SOUND_MENU'],
  backdrop: ['BACKDROP'],
  sprite: [
    'TOWARDS',
    'TO',
    'OBJECT',
    'VIDEOONMENU2',
    'DISTANCETOMENU',
    'DIRECTIONTOMENU',
    'TOUCHINGOBJECTMENU',
    'CLONE_OPTION',
  ],
}

/**
 * In the two procedure maps `null` means searched and not found, while a missing key means not
 * searched yet, so a failed search is not repeated before the next reset. For `hats` and
 * `monitored`, `null` means not built yet.
 */
interface Cache {
  inputs: Map<string, Record<string, InputRecord>>
  procedureParamNames: Map<string, [names: string[], ids: string[]] | null>
  procedureDefinitions: Map<string, string | null>
  /** Compiled scripts by their first block. */
  _executeCached: Map<string, Code>
  /** Top-level blocks by opcode: how hats are found. */
  hats: Map<string, string[]> | null
  /** Ticked reporters. */
  monitored: readonly BlockRecord[] | null
}

const emptyCache = (): Cache => ({
  inputs: new Map(),
  procedureParamNames: new Map(),
  procedureDefinitions: new Map(),
  _executeCached: new Map(),
  hats: null,
  monitored: null,
})

/** The blocks of one script area, kept in step with the blocks workspace. */
export class BlockContainer {
  static readonly BRANCH_INPUT_PREFIX = BRANCH_INPUT_PREFIX

  _blocks: Record<string, BlockRecord> = {}
  /** First blocks of the scripts. */
  _scripts: string[] = []
  /**
   * Only declared: a real class field could create the property as enumerable, and
   * `defineProperty` in the constructor would then leave it so.
   */
  declare _cache: Cache
  /** Counts the edits, so that running scripts notice them. */
  declare edition: number

  constructor(readonly forceNoGlow = false) {
    // Neither copied nor serialised.
    Object.defineProperty(this, '_cache', { value: emptyCache(), writable: true })
    // Properties defined this way are not enumerable unless asked, but `writable` has to be given,
    // since `resetCache` assigns to both.
    Object.defineProperty(this, 'edition', { value: 0, writable: true })
  }

  /**
   * Takes missing ids too, so a `parent` or `next` can be passed unchecked. The `hasOwn` test
   * keeps an id such as "constructor" from finding what every object inherits.
   */
  getBlock(id: string | null | undefined): BlockRecord | undefined {
    return typeof id === 'string' && Object.hasOwn(this._blocks, id) ? this._blocks[id] : undefined
  }

  getScripts(): string[] {
    return this._scripts
  }

  getNextBlock(id: string): string | null {
    return this.getBlock(id)?.next ?? null
  }

  /**
   * The first branch carries no number: 1 reads SUBSTACK and 2 reads SUBSTACK2.
   */
  getBranch(id: string, branchNumber = 1): string | null {
    const name = branchNumber > 1 ? `${BRANCH_INPUT_PREFIX}${branchNumber}` : BRANCH_INPUT_PREFIX
    return this.getBlock(id)?.inputs[name]?.block ?? null
  }

  getOpcode(block: BlockRecord | undefined): string | null {
    return block?.opcode ?? null
  }

  getFields(block: BlockRecord | undefined): Record<string, FieldRecord> | null {
    return block?.fields ?? null
  }

  getMutation(block: BlockRecord | undefined): MutationRecord | null {
    return block?.mutation ?? null
  }

  /** The block's inputs without its branches. */
  getInputs(block: BlockRecord | undefined): Record<string, InputRecord> | null {
    if (!block) return null
    // The same object is answered until the next reset, and it holds the live input records, so
    // treat it as read-only.
    let inputs = this._cache.inputs.get(block.id)
    if (!inputs) {
      inputs = Object.fromEntries(
        Object.entries(block.inputs).filter(([name]) => !name.startsWith(BRANCH_INPUT_PREFIX)),
      )
      this._cache.inputs.set(block.id, inputs)
    }
    return inputs
  }

  getTopLevelScript(id: string | null | undefined): string | null {
    let block = this.getBlock(id)
    if (!block) return null
    // Climbs until a parent is null or not in the table; the last block reached is the top. This
    // relies on the parent links never forming a ring.
    for (let parent = this.getBlock(block.parent); parent; parent = this.getBlock(block.parent))
      block = parent
    return block.id
  }

  getHats(opcode: string): readonly string[] {
    // One pass over the scripts sorts all of them by opcode, so later calls for other opcodes cost
    // only a map lookup. Ids keep the order of `_scripts`.
    if (!this._cache.hats) {
      this._cache.hats = new Map()
      for (const id of this._scripts) {
        const top = this.getBlock(id)
        if (!top) continue
        const hats = this._cache.hats.get(top.opcode)
        if (hats) hats.push(id)
        else this._cache.hats.set(top.opcode, [id])
      }
    }
    return this._cache.hats.get(opcode) ?? []
  }

  getProcedureDefinition(procCode: string): string | null {
    const known = this._cache.procedureDefinitions.get(procCode)
    if (known !== undefined) return known
    // The definition block does not hold the procedure's code itself: it sits in the mutation of
    // the prototype block in its `custom_block` input. If several definitions share a code, the
    // first in the table wins.
    const definition = Object.values(this._blocks).find(
      block =>
        block.opcode === 'procedures_definition' &&
        this.getBlock(block.inputs.custom_block?.block)?.mutation?.proccode === procCode,
    )
    const id = definition?.id ?? null
    this._cache.procedureDefinitions.set(procCode, id)
    return id
  }

  getProcedureParamNamesAndIds(procCode: string): [names: string[], ids: string[]] | null {
    const known = this._cache.procedureParamNames.get(procCode)
    if (known !== undefined) return known
    const mutation = Object.values(this._blocks).find(
      block => block.opcode === 'procedures_prototype' && block.mutation?.proccode === procCode,
    )?.mutation
    // The mutation keeps both lists as JSON text. An unknown procedure gives `null`, whereas one
    // without parameters gives two empty lists.
    const names: [string[], string[]] | null = mutation
      ? [textList(mutation.argumentnames), textList(mutation.argumentids)]
      : null
    this._cache.procedureParamNames.set(procCode, names)
    return names
  }

  getAllVariableAndListReferences(
    blocks: Record<string, BlockRecord> = this._blocks,
  ): Record<string, VariableReference[]> {
    const references: Record<string, VariableReference[]> = {}
    for (const { fields } of Object.values(blocks)) {
      // Looks at ordinary variables and lists only, not at the cloud fields that `variableFieldOf`
      // also knows. A field without an id cannot be assigned to a variable and is passed over.
      const referencingField = fields.VARIABLE ?? fields.LIST
      if (!referencingField?.id) continue
      const type = fields.VARIABLE ? '' : 'list'
      references[referencingField.id] ??= []
      references[referencingField.id]!.push({ referencingField, type })
    }
    return references
  }

  createBlock(block: BlockRecord, runtime?: Runtime): void {
    // An id that is already present keeps its old record, so creating the same block twice changes
    // nothing. Otherwise the given record itself is stored, and the caller should not reuse it for
    // another block.
    if (this.getBlock(block.id)) return
    // A monitor with this id already exists, so the block starts out ticked.
    if (runtime?.getMonitorState().has(block.id)) block.isMonitored = true
    this._blocks[block.id] = block
    if (block.topLevel) this._addScript(block.id)
    this.resetCache()
  }

  changeBlock(change: BlockChange, runtime?: Runtime): void {
    changeBlock(this, change, runtime)
  }

  moveBlock(move: BlockMove): void {
    const block = this.getBlock(move.id)
    if (!block) return
    if (move.newCoordinate) {
      block.x = move.newCoordinate.x
      block.y = move.newCoordinate.y
    }
    // The old link is cut before the new one is made. If the block returned to the same input, the
    // other order would wipe out the link just set, and the `parent` with it.
    const oldParent = this.getBlock(move.oldParent)
    if (move.oldParent) {
      // The old link is cleared only while it still points at this block; if another block has
      // taken the place, that one stays.
      const oldInput = move.oldInput ? oldParent?.inputs[move.oldInput] : undefined
      if (oldInput?.block === move.id) oldInput.block = null
      else if (oldParent?.next === move.id) oldParent.next = null
      block.parent = null
    }
    const newParent = this.getBlock(move.newParent)
    // Also the path of a script that is merely dragged about: `_addScript` skips ids it already
    // has, so the script keeps its place in the order.
    if (!newParent) {
      block.topLevel = true
      this._addScript(move.id)
    } else {
      block.topLevel = false
      this._removeScript(move.id)
      if (move.newInput) {
        // Say the input shows its shadow S. Moving an ordinary block R in gives block R and shadow
        // S, so S waits underneath. If R is a shadow itself, it fills both places, and S is
        // deleted because nothing would point to it any more.
        const covered = newParent.inputs[move.newInput]?.shadow ?? null
        const shadow = block.shadow ? move.id : covered
        newParent.inputs[move.newInput] = { name: move.newInput, block: move.id, shadow }
        if (covered && covered !== shadow) this.deleteBlock(covered)
      } else newParent.next = move.id
      block.parent = newParent.id
    }
    this.resetCache()
  }

  /** A block with all that is inside and below it. */
  getDescendants(id: string): BlockRecord[] {
    const found: BlockRecord[] = []
    const ids = [id]
    // The list grows while it is walked, which array iteration allows. This replaces recursion, so
    // a very long stack cannot exhaust the call stack.
    for (const next of ids) {
      const block = this.getBlock(next)
      if (!block) continue
      found.push(block)
      if (block.next) ids.push(block.next)
      for (const input of Object.values(block.inputs)) {
        if (input.block) ids.push(input.block)
        if (input.shadow && input.shadow !== input.block) ids.push(input.shadow)
      }
    }
    return found
  }

  /** Deletes the block with everything below and inside it. */
  deleteBlock(id: string): void {
    // All descendants are collected before the first one goes, because they are found through the
    // records being deleted. The parent's link to the block is not touched here; clearing it is up
    // to the caller, as `takeOut` does.
    for (const block of this.getDescendants(id)) {
      delete this._blocks[block.id]
      this._removeScript(block.id)
    }
    this.resetCache()
  }

  /** Points the block's variable or list field at another one. */
  switchVar(blockId: string, variableId: string, variableName: string): void {
    const field = variableFieldOf(this.getBlock(blockId)?.fields ?? {})
    if (!field) return
    field.id = variableId
    field.value = variableName
    // Unlike a rename, this changes the id, so the cached scripts have to go.
    this.resetCache()
  }

  lockAllTopLevel(isLock: boolean): void {
    for (const id of this._scripts) {
      const block = this.getBlock(id)
      if (block) block.isLock = isLock
    }
  }

  /** Running scripts hold the field records, so that the new name reaches them too. */
  updateBlocksAfterVarRename(variableId: string, newName: string): void {
    for (const { fields } of Object.values(this._blocks)) {
      // Messages are renamed by the same call, hence the extra field.
      const field = variableFieldOf(fields) ?? fields.BROADCAST_OPTION
      if (field?.id === variableId) field.value = newName
    }
  }

  updateBlocksAfterVarDelete(variableId: string): void {
    for (const block of Object.values(this._blocks)) {
      const field = variableFieldOf(block.fields)
      // The loop runs over a snapshot, and taking out one block also deletes the blocks inside it.
      // The second lookup skips those that are already gone.
      if (field?.id === variableId && this.getBlock(block.id)) this.takeOut(block)
    }
  }

  /** Deletes one block; the stack closes the gap, and an input shows its shadow again. */
  takeOut(block: BlockRecord): void {
    const parent = this.getBlock(block.parent)
    const next = this.getBlock(block.next)
    // With A above B above C, taking out B sets A's `next` to C and, further down, C's `parent` to
    // A.
    if (parent?.next === block.id) parent.next = block.next
    else if (parent) {
      const input = Object.values(parent.inputs).find(({ block: id }) => id === block.id)
      // A branch has no shadow: there the rest of the stack moves up.
      if (input) input.block = input.shadow ?? block.next
    }
    if (next) {
      next.parent = parent?.id ?? null
      // The block started a script, so the next one inherits its coordinates and its place in
      // `_scripts`, which keeps the order of the scripts. This relies on a block without a parent
      // being listed there.
      if (!parent) {
        next.topLevel = true
        next.x = block.x
        next.y = block.y
        this._scripts.splice(this._scripts.indexOf(block.id), 1, next.id)
      }
    }
    // Without this cut, `deleteBlock` would follow the link and delete the rest of the stack too.
    block.next = null
    this.deleteBlock(block.id)
  }

  /** Lets every field that names one variable name another. */
  replaceVariable(oldId: string, { id, name }: Variable): void {
    for (const { fields } of Object.values(this._blocks)) {
      // Goes through all fields instead of asking `variableFieldOf`, so any field that carries the
      // old id is switched.
      for (const field of Object.values(fields)) {
        if (field.id !== oldId) continue
        field.id = id
        field.value = name
      }
    }
    this.resetCache()
  }

  /** In the container of the monitors: the block that stands for a variable takes its new name. */
  renameVariable({ id, name }: Variable, runtime: Runtime): void {
    const block = this.getBlock(id)
    const field = variableFieldOf(block?.fields ?? {})
    if (!block || !field) return
    field.value = name
    // Sent after the field has its new value, since the parameters are read from the block.
    runtime.requestUpdateMonitor({ id, params: this._getBlockParams(block) })
  }

  /** The stage and sprites are clicked by different hats. */
  updateTargetSpecificBlocks(isStage: boolean): void {
    const [from, to] = isStage
      ? ['event_whenthisspriteclicked', 'event_whenstageclicked']
      : ['event_whenstageclicked', 'event_whenthisspriteclicked']
    for (const block of Object.values(this._blocks)) if (block.opcode === from) block.opcode = to!
    // Hats are cached by opcode, so the old grouping no longer holds.
    this.resetCache()
  }

  updateAssetName(oldName: string, newName: string, kind: string): void {
    // `kind` may be any text; one that is not in the table gives no field names, and nothing
    // changes.
    const names = Object.hasOwn(assetFields, kind) ? assetFields[kind as AssetKind] : []
    for (const { fields } of Object.values(this._blocks)) {
      const name = names.find(fieldName => fields[fieldName])
      if (name && fields[name]!.value === oldName) fields[name]!.value = newName
    }
  }

  /**
   * Call this after any edit that cached lookups or compiled scripts depend on. The whole cache is
   * replaced, as one edit can affect several of its parts.
   */
  resetCache(): void {
    this._cache = emptyCache()
    this.edition++
  }

  duplicate(): BlockContainer {
    // The copy has records of its own but the same block ids, and it starts with an empty cache
    // and edition 0.
    const copy = new BlockContainer(this.forceNoGlow)
    copy._blocks = structuredClone(this._blocks)
    copy._scripts = [...this._scripts]
    return copy
  }

  /** Lets every ticked reporter fetch its value anew. */
  runAllMonitored(runtime: Runtime): void {
    // Only blocks that start a script are considered. The list lasts until the next reset, so
    // changing `isMonitored` has to be followed by one.
    this._cache.monitored ??= this._scripts.map(id => this._blocks[id]!).filter(block => block.isMonitored)
    for (const { id, targetId } of this._cache.monitored)
      runtime.addMonitorScript(id, targetId ? runtime.getTargetById(targetId) : undefined)
  }

  resetAllMonitored(runtime: Runtime): void {
    for (const { id, isMonitored } of Object.values(this._blocks)) {
      if (isMonitored) this.changeBlock({ id, element: 'checkbox', value: false }, runtime)
    }
  }

  /** The field values of a block and of the menus inside it, which tell its monitor what it shows. */
  _getBlockParams(block: BlockRecord): Record<string, FieldRecord['value']> {
    const params: Record<string, FieldRecord['value']> = {}
    const take = ({ fields }: BlockRecord) => {
      for (const [name, field] of Object.entries(fields)) params[name] = field.value
    }
    // The block's own fields come first, so a menu field of the same name replaces them.
    take(block)
    for (const input of Object.values(block.inputs)) {
      const inner = this.getBlock(input.block)
      if (inner) take(inner)
    }
    // Set last, so for this one block the fixed text wins over any field of that name.
    if (block.id === 'data_online_count') params.CLOUD_VARIABLE = '在线人数'
    return params
  }

  toXML(comments?: Record<string, WorkspaceComment>): string {
    return scriptsToXML(this, comments)
  }

  blockToXML(blockId: string, comments?: Record<string, WorkspaceComment>): string {
    return blockToXML(this, blockId, comments)
  }

  mutationToXML(mutation: MutationRecord): string {
    return mutationToXML(mutation)
  }

  blocklyListen(event: WorkspaceEvent, runtime: Runtime): void {
    applyWorkspaceEvent(this, event, runtime)
  }

  _addScript(id: string): void {
    // Keeps each id in the list once, which is why `_removeScript` can stop at the first match.
    if (!this._scripts.includes(id)) this._scripts.push(id)
  }

  /** Scripts that start together begin in the order of their places. */
  moveScript(id: string, place: number): void {
    // `place` counts in the list without the script itself: with A, B, C, moving A to place 1
    // gives B, A, C.
    this._removeScript(id)
    this._scripts.splice(place, 0, id)
  }

  _removeScript(id: string): void {
    const index = this._scripts.indexOf(id)
    // Most blocks start no script and give -1 here, and a splice at -1 would remove the last
    // script instead.
    if (index >= 0) this._scripts.splice(index, 1)
  }
}

/**
 * Never throws: a missing attribute becomes the text "undefined", which is not JSON, and gives an
 * empty list, as does JSON that is no array. Entries that are not text are turned into it.
 */
function textList(json: unknown): string[] {
  try {
    const list: unknown = JSON.parse(String(json))
    return Array.isArray(list) ? list.map(String) : []
  } catch {
    return []
  }
}
