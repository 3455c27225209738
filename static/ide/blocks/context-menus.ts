/*
 * Decides what the context menus of blocks and of the workspace offer, all as a side effect of
 * being imported. Variable and message blocks get a function through an extension, which pushes
 * its options when the menu opens. The other entries sit in the library's global registry, where
 * most are replaced by versions that wrap the library's own callback or condition. The order of
 * the statements matters: an entry must be registered before it is read or replaced, and the late
 * loop over four ids wraps what the earlier replacements left there.
 */
import * as Blockly from 'blockly/core'
import type { VariableKind } from '#common/blocks/row'
import { addComment } from './block-comments'
import { duplicateScript } from './clipboard'
import type { FieldVariableMenu } from './fields/variable'
import { isAuthor, isLocked, lockScript } from './locks'
import { editDefinition } from './procedures/change-everywhere'
import { callsOf } from './procedures/deletion'

/**
 * Derived from the library's signature, as the element of the array that `customContextMenu`
 * receives, so it follows that type.
 */
type MenuOption = Parameters<NonNullable<Blockly.BlockSvg['customContextMenu']>>[0][number]

const option = (text: string, callback: () => void): MenuOption => ({ text, enabled: true, callback })

interface VariableReference {
  id: string
  value: string
}

/** The menu of a custom block's definition. Deleting and copying are in the registry below. */
export function PROCEDURE_DEF_CONTEXTMENU(this: Blockly.BlockSvg, menu: MenuOption[]) {
  if (this.isEditable()) menu.push(option(Blockly.Msg.EDIT_PROCEDURE!, () => editDefinition(this)))
}

/** Makes the action that lets a reporter show another variable. */
function VARIABLE_OPTION_CALLBACK_FACTORY(
  block: Blockly.Block,
  oldReference: VariableReference | null,
  { id }: VariableReference,
  fieldName: string,
) {
  return () => {
    const field = block.getField(fieldName)
    if (!field) return console.log('Tried to get a variable field on the wrong type of block.')
    // `variableMenu` passes no old reference, so the field is asked at the click and not when the
    // menu opened. Choosing the variable that is already shown changes nothing and leaves no undo
    // step.
    if (id === (oldReference?.id ?? field.getValue())) return console.log('无效操作!')
    Blockly.Events.setGroup(true)
    field.setValue(id)
    Blockly.Events.setGroup(false)
  }
}

/** In the palette a variable is renamed and deleted, in a script another one can take its place. */
function variableMenu(fieldName: string, kind: VariableKind, rename: string, remove: string) {
  return function (this: Blockly.BlockSvg, menu: MenuOption[]) {
    const field = this.getField(fieldName) as FieldVariableMenu | null
    if (this.isCollapsed() || !this.isEditable() || !field) return
    if (this.isInFlyout) {
      menu.push(
        option(Blockly.Msg[rename]!, () => field.renameVariable()),
        option(Blockly.Msg[remove]!.replace('%1', field.getText()), () => field.deleteVariable()),
      )
    } else
      for (const variable of this.workspace.getVariableMap().getVariablesOfType(kind)) {
        // Only variables of the same kind are listed, so a reporter of a list cannot be turned
        // into one of a plain variable.
        const reference = { id: variable.getId(), value: variable.getName() }
        menu.push(option(reference.value, VARIABLE_OPTION_CALLBACK_FACTORY(this, null, reference, fieldName)))
      }
  }
}

/** The menu of a block that sends or receives a message. */
function broadcastMenu(this: Blockly.BlockSvg, menu: MenuOption[]) {
  // The field is either on the block itself or on the block plugged into its input. When another
  // reporter is plugged in there, no field is found and the menu gets no entries.
  const source = this.getField('BROADCAST_OPTION')
    ? this
    : (this.getInputTargetBlock('BROADCAST_INPUT') as Blockly.BlockSvg | null)
  const field = source?.getField('BROADCAST_OPTION') as FieldVariableMenu | null
  if (this.isInFlyout || !field) return
  if (this.isEditable()) menu.push(option(Blockly.Msg.RENAME_BROADCAST!, () => field.renameVariable()))
  // Called below without its field, so it cannot rely on `this`. A field that lacks it offers
  // renaming at most.
  const { markTargets } = field
  if (!markTargets) return
  menu.push(
    option(Blockly.Msg.SHOW_SENDERS!, () => markTargets('SHOW_SENDERS')),
    option(Blockly.Msg.SHOW_RECEIVERS!, () => markTargets('SHOW_RECEIVERS')),
    option(Blockly.Msg.CLEAR_SENDERS_RECEIVERS!, () => markTargets('CLEAR')),
  )
}

/**
 * Keys of `Blockly.Msg`, spread into the last two parameters of `variableMenu`: renaming first,
 * then deleting.
 */
const variableNames = ['RENAME_VARIABLE', 'DELETE_VARIABLE'] as const
const listNames = ['RENAME_LIST', 'DELETE_LIST'] as const

const menus = {
  contextMenu_getVariableBlock: variableMenu('VARIABLE', '', ...variableNames),
  contextMenu_getListBlock: variableMenu('LIST', 'list', ...listNames),
  contextMenu_getCloudVariableBlock: variableMenu('CLOUD_VARIABLE', 'cloud_variable', ...variableNames),
  contextMenu_broadcast: broadcastMenu,
  contextMenu_getCloudListBlock: variableMenu('CLOUD_LIST', 'cloud_list', ...listNames),
}

export type MenuName = keyof typeof menus

for (const [name, menu] of Object.entries(menus))
  Blockly.Extensions.register(name, function (this: Blockly.Block) {
    Object.assign(this, { customContextMenu: menu })
  })

const { registry, ScopeType } = Blockly.ContextMenuRegistry

/** Puts an entry in the place of one that the library has. */
function replace(id: string, change: Partial<Blockly.ContextMenuRegistry.RegistryItem>) {
  // The id must be registered already, and has to be freed first because the registry throws on
  // one that is taken. What `change` leaves out, such as weight and scope, stays as it was.
  const item = registry.getItem(id)!
  registry.unregister(id)
  registry.register({ ...item, ...change } as Blockly.ContextMenuRegistry.RegistryItem)
}

const isDefinition = (block?: Blockly.Block) => block?.type === 'procedures_definition'
/**
 * Hands out the condition that is registered at the time of the call. It must be called before
 * `replace`: looked up later, the new condition would find itself and never end.
 */
const whenAllowed = (id: string) => {
  const { preconditionFn } = registry.getItem(id)!
  return preconditionFn!
}

const mayCopy = whenAllowed('blockDuplicate')
replace('blockDuplicate', {
  preconditionFn: (scope, event) => (isDefinition(scope.block) ? 'hidden' : mayCopy(scope, event)),
  callback: ({ block }) => duplicateScript(block!),
})

const cleanUp = registry.getItem('cleanWorkspace')!.callback!
replace('cleanWorkspace', {
  callback(scope, ...more) {
    cleanUp(scope, ...more)
    // What is in order now may lie behind the palette, or far above.
    const [first] = scope.workspace!.getTopBlocks(true)
    if (first) scope.workspace!.scrollBoundsIntoView(first.getBoundingRectangle(), 40)
  },
})

/** Typed values are no blocks to those who see them. */
const visible = (blocks: Blockly.Block[]) => blocks.filter(block => !block.isShadow())

replace('blockDelete', {
  displayText({ block }) {
    // `getDescendants` includes the block and all that follows it, so the part from the next block
    // on is subtracted. A loop with a typed number, two blocks inside and three below counts 6 - 3
    // = 3.
    const below = block!.getNextBlock()?.getDescendants(false) ?? []
    const count = visible(block!.getDescendants(false)).length - visible(below).length
    // A definition goes with all that it does, and counts as one.
    if (isDefinition(block) || count < 2) return Blockly.Msg.DELETE_BLOCK!
    return Blockly.Msg.DELETE_X_BLOCKS!.replace('%1', `${count}`)
  },
})

const commentCallback = registry.getItem('blockComment')!.callback!
replace('blockComment', {
  callback(scope, ...more) {
    const { block } = scope
    // The library's callback removes a comment that exists; a new one goes through `addComment`
    // instead.
    if (block!.hasIcon(Blockly.icons.IconType.COMMENT)) commentCallback(scope, ...more)
    else void addComment(block!)
  },
})

// Registers `commentCreate` among others, so it must run before that entry is read below.
Blockly.ContextMenuItems.registerCommentOptions()

const createComment = registry.getItem('commentCreate')!.callback!
replace('commentCreate', {
  callback(...scope) {
    createComment(...scope)
    // The callback returns nothing, so the new comment is found as the node that has the focus.
    // Moving on to its editor lets typing start at once.
    const comment = Blockly.getFocusManager().getFocusedNode()
    if (comment instanceof Blockly.comments.RenderedWorkspaceComment)
      Blockly.getFocusManager().focusNode(comment.getEditorFocusableNode())
  },
})

// Blocks always have their inputs in one line.
registry.unregister('blockInline')

registry.register({
  id: 'blockLock',
  scopeType: ScopeType.BLOCK,
  weight: 5,
  displayText: ({ block }) => Blockly.Msg[isLocked(block!) ? 'UNLOCK_SCRIPT' : 'LOCK_SCRIPT']!,
  // Only the top block of a script offers the lock, never one in the palette, and only to an
  // author.
  preconditionFn: ({ block }) =>
    !block!.isInFlyout && !block!.getParent() && isAuthor(block!.workspace) ? 'enabled' : 'hidden',
  callback: ({ block }) => lockScript(block!, !isLocked(block!)),
})

// The library acts a moment after the choice, when an undo may have taken the block away.
for (const id of ['blockDuplicate', 'blockDelete', 'blockComment', 'blockLock']) {
  // Runs after the replacements and after `blockLock` is registered, so that it wraps those
  // callbacks and not the library's.
  const act = registry.getItem(id)!.callback!
  replace(id, {
    callback(scope, ...more) {
      if (!scope.block!.isDeadOrDying()) act(scope, ...more)
    },
  })
}

/** The scripts that "delete all" takes: all but the locked ones and the definitions that those use. */
function deletableScripts(workspace: Blockly.WorkspaceSvg): Blockly.BlockSvg[] {
  const scripts = workspace.getTopBlocks(true)
  const kept = new Set(scripts.filter(script => !script.isDeletable()))
  return scripts.filter(script => {
    if (kept.has(script)) return false
    // When a locked script calls a custom block, its definition stays even if it is not locked
    // itself, because the call would otherwise lose it.
    return !(isDefinition(script) && callsOf(script).some(call => kept.has(call.getRootBlock())))
  })
}

function deleteAll(workspace: Blockly.WorkspaceSvg) {
  // One group, so a single undo brings all scripts back. `dispose(false)` takes the blocks below
  // along instead of joining them to what is left.
  Blockly.Events.setGroup(true)
  for (const script of deletableScripts(workspace)) script.dispose(false)
  Blockly.Events.setGroup(false)
}

const countBlocks = (workspace: Blockly.WorkspaceSvg) =>
  visible(deletableScripts(workspace).flatMap(script => script.getDescendants(false))).length

replace('workspaceDelete', {
  displayText: ({ workspace }) => Blockly.Msg.DELETE_X_BLOCKS!.replace('%1', `${countBlocks(workspace!)}`),
  preconditionFn: ({ workspace }) => (deletableScripts(workspace!).length ? 'enabled' : 'disabled'),
  callback({ workspace }) {
    // A single block goes without a question. After a confirmation `deleteAll` gathers the scripts
    // anew, so what changed while the dialog was open is taken into account.
    const count = countBlocks(workspace!)
    const question = Blockly.Msg.DELETE_ALL_BLOCKS!.replace('%1', `${count}`)
    if (count < 2) deleteAll(workspace!)
    else Blockly.dialog.confirm(question, confirmed => confirmed && deleteAll(workspace!))
  },
})
