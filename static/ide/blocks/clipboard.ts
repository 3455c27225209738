import * as Blockly from 'blockly/core'
import type { VariableKind } from '#common/blocks/row'
import { deleteScript, isHat } from './hat'
import type { BlockHooks } from './hooks'
import type { ProjectMenus } from './project-menus'
import { changeShortcut } from './shortcuts'
import { solidBlock } from './solid-block'
import { ProjectVariable } from './variable-map'

type BlockState = Blockly.serialization.blocks.State
type BlockCopy = Blockly.clipboard.BlockCopyData

interface Reference {
  id: string
  name: string
  type: VariableKind
}

interface ScriptCopy extends BlockCopy {
  /** Ids of the variables that belonged to the sprite alone. */
  locals: string[]
}

/** Nearer, and the copy would push the original away. */
const aside = { x: 72, y: 24 }

function* statesIn(state: BlockState): Generator<BlockState> {
  yield state
  const connections = [...Object.values(state.inputs ?? {}), ...(state.next ? [state.next] : [])]
  for (const { block, shadow } of connections)
    for (const inner of [block, shadow]) if (inner) yield* statesIn(inner)
}

function* referencesIn(state: BlockState): Generator<Reference> {
  for (const { fields = {} } of statesIn(state))
    for (const field of Object.values(fields)) if (field?.id && field.name !== undefined) yield field
}

const isDefinition = (node: unknown) =>
  node instanceof Blockly.BlockSvg && solidBlock(node)?.type === 'procedures_definition'

/** The script from a block on, or the block alone. Nobody copies a definition: its block would have two. */
function copyOf(pressed: Blockly.BlockSvg, withNext: boolean): ScriptCopy | null {
  const block = solidBlock(pressed)
  const copy = !block || isDefinition(block) ? null : block.toCopyData(withNext)
  if (!block || !copy) return null
  // The library hands out its own record of what lies under a reporter: without its id, that would come back as another.
  const blockState = structuredClone(copy.blockState)
  for (const state of statesIn(blockState)) {
    state.id = undefined
    // A comment opens beside the copy, and is another one than the original's.
    if (state.icons?.comment)
      Object.assign(state.icons.comment, { id: undefined, x: undefined, y: undefined })
  }
  if (blockState.x !== undefined) blockState.x += aside.x
  if (blockState.y !== undefined) blockState.y += aside.y
  const map = block.workspace.getVariableMap()
  const locals = [...referencesIn(blockState)].flatMap(({ id }) => {
    const variable = map.getVariableById(id)
    return variable instanceof ProjectVariable && variable.isLocal ? id : []
  })
  return { ...copy, blockState, locals }
}

/** Beside whatever already stands there. */
function freePlace(workspace: Blockly.WorkspaceSvg, x: number, y: number): { x: number; y: number } {
  const isTaken = workspace.getTopBlocks(false).some(block => {
    const other = block.getRelativeToSurfaceXY()
    return Math.abs(other.x - x) < 2 && Math.abs(other.y - y) < 2
  })
  return isTaken ? freePlace(workspace, x + aside.x, y + aside.y) : { x, y }
}

/** Puts a copy of the script from this block on beside it. */
export function duplicateScript(block: Blockly.BlockSvg) {
  const copy = copyOf(block, true)
  if (copy) Blockly.clipboard.paste(copy, block.workspace)
}

/**
 * Pastes blocks with their variables: those of another sprite are found here by their name, or made. The library's own
 * paster moves neighbours out of the way without telling it.
 */
export class ScriptPaster implements Blockly.IPaster<BlockCopy, Blockly.BlockSvg> {
  constructor(
    private readonly hooks: BlockHooks,
    private readonly menus?: ProjectMenus,
  ) {}

  paste(data: BlockCopy, workspace: Blockly.WorkspaceSvg, place?: Blockly.utils.Coordinate) {
    const copy = structuredClone(data) as ScriptCopy
    const { blockState } = copy
    const group = Blockly.Events.getGroup()
    if (!group) Blockly.Events.setGroup(true)
    try {
      for (const reference of referencesIn(blockState)) this.settle(reference, copy, workspace)
      const { x, y } = freePlace(workspace, place?.x ?? blockState.x ?? 0, place?.y ?? blockState.y ?? 0)
      const state = { ...blockState, x, y }
      const block = Blockly.serialization.blocks.append(state, workspace, {
        recordUndo: true,
      }) as Blockly.BlockSvg
      void Blockly.renderManagement.finishQueuedRenders().then(() => {
        if (!block.isDeadOrDying()) Blockly.getFocusManager().focusNode(block)
      })
      return block
    } finally {
      Blockly.Events.setGroup(group)
    }
  }

  /** The stage's variables are everybody's, so nobody may have one of that name. */
  private freeName(wanted: string, kind: VariableKind, isLocal: boolean) {
    const taken = isLocal ? [] : (this.hooks.namesInUse?.(kind) ?? [])
    let name = wanted
    for (let number = 2; taken.includes(name); number++) name = `${wanted}${number}`
    return name
  }

  private settle(reference: Reference, { locals }: ScriptCopy, workspace: Blockly.WorkspaceSvg) {
    const { id, name, type } = reference
    const map = workspace.getVariableMap()
    if (map.getVariableById(id)) return
    const isLocal = !!locals?.includes(id) && !this.menus?.isStage()
    const known = map.getVariable(name, type)
    const variable = known ?? map.createVariable(this.freeName(name, type, isLocal), type)
    if (!known && variable instanceof ProjectVariable) variable.isLocal = isLocal
    reference.id = variable.getId()
    reference.name = variable.getName()
  }
}

const { COPY, CUT } = Blockly.ShortcutItems.names

function cutScript(hat: Blockly.BlockSvg): boolean {
  const isCopied = !!Blockly.clipboard.copy(hat, hat.getRelativeToSurfaceXY())
  deleteScript(hat)
  return isCopied
}

/** Keys copy what the menu copies. They cut a block alone, but a script that is taken by its hat. */
for (const name of [COPY, CUT])
  changeShortcut(name, ({ preconditionFn, callback }) => ({
    preconditionFn: (workspace, scope) =>
      !isDefinition(scope.focusedNode) && preconditionFn!(workspace, scope),
    callback(workspace, event, pressed, scope) {
      const block = scope.focusedNode instanceof Blockly.BlockSvg ? scope.focusedNode : null
      const isScript = name === CUT && !!block && isHat(block)
      const copy = block && copyOf(block, name === COPY || isScript)
      const isDone = isScript ? cutScript(block) : callback!(workspace, event, pressed, scope)
      if (copy) Blockly.clipboard.setLastCopiedData(copy)
      return isDone
    },
  }))
