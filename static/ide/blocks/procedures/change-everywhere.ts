import * as Blockly from 'blockly/core'
import { isClosed } from '../locks'
import type { EditSignature } from './category'
import { withFreeCode } from './definitions'
import { callsOf, prototypeOf } from './deletion'
import { readSignature } from './signature'
import type { ProcedureBlock } from './words-and-arguments'

const { Events } = Blockly

const inUse = '锁定的脚本用到了要删除的输入项，不能这样修改。'

let editor: EditSignature | undefined

/** Sets how a signature is edited; the page shows its dialog. */
export function setSignatureEditor(edit: EditSignature) {
  editor = edit
}

/** Lets the student change a custom block, and changes it wherever it is used. */
export function editDefinition(hat: Blockly.BlockSvg) {
  const mutation = prototypeOf(hat)?.definitionMutationToDom()
  if (mutation) editor?.(mutation, changed => changeSignature(hat, changed))
}

function changeSignature(hat: Blockly.BlockSvg, wanted: Element) {
  const prototype = prototypeOf(hat)
  if (!prototype) return
  const code = prototype.getProcCode()
  // Of stored blocks several may have the same words. Each use runs the first one, and goes on doing so.
  const equal = (hat.workspace.getBlocksByType('procedures_definition', false) as Blockly.BlockSvg[]).filter(
    other => prototypeOf(other)?.getProcCode() === code,
  )
  const mutation =
    readSignature(wanted).code === code ? wanted : withFreeCode(wanted, hat.workspace, prototype)
  const own = hat
    .getDescendants(false)
    .filter(block => block.type === 'procedures_call' && (block as ProcedureBlock).getProcCode() === code)
  const uses = equal[0] === hat ? ([...callsOf(hat), ...own] as ProcedureBlock[]) : []
  if (uses.some(use => isClosed(use) && losesBlocks(use, mutation))) return Blockly.dialog.alert(inUse)
  const names = renamed(prototype, mutation)
  const scripts = new Set([hat, ...uses.map(use => use.getRootBlock())])
  // What is told anew comes last: the later ones have to come after it again, also when it is undone.
  const later = equal.slice(equal.indexOf(hat) + 1).filter(other => !scripts.has(other))
  Events.setGroup(true)
  for (const other of later.toReversed()) Events.fire(new Events.BlockDelete(other))
  for (const script of scripts)
    rebuild(script, () => {
      if (script === hat) {
        prototype.domToMutation!(mutation)
        for (const block of hat.getDescendants(false)) renameArgument(block, names)
      }
      for (const use of uses) if (use.getRootBlock() === script) changeUse(use, mutation)
    })
  for (const other of later) Events.fire(new Events.BlockCreate(other))
  Events.setGroup(false)
}

/** Blocks in an argument that is no more would fall out. */
function losesBlocks({ inputList }: ProcedureBlock, mutation: Element): boolean {
  const { argumentIds } = readSignature(mutation)
  return inputList.some(({ name, connection }) => {
    const block = connection?.targetBlock()
    return block && !block.isShadow() && !argumentIds.includes(name)
  })
}

/** New inputs of a use start with a text to type in; a loaded script brings its own. */
function changeUse(use: ProcedureBlock, mutation: Element) {
  const signature = mutation.cloneNode(true) as Element
  signature.setAttribute('generateshadows', 'true')
  use.domToMutation!(signature)
  use.generateShadows_ = false
}

/** New names of arguments by the old ones. */
function renamed(prototype: ProcedureBlock, mutation: Element): Map<string, string> {
  const { argumentIds, names } = readSignature(mutation)
  const old = prototype.signature
  return new Map(
    argumentIds.flatMap((id, index) => {
      const before = old.names[old.argumentIds.indexOf(id)]
      return before === undefined ? [] : [[before, names[index]!]]
    }),
  )
}

function renameArgument(block: Blockly.Block, names: Map<string, string>) {
  if (!block.type.startsWith('argument_reporter_') || block.isShadow()) return
  const name = names.get(block.getFieldValue('VALUE'))
  if (name !== undefined) block.setFieldValue(name, 'VALUE')
}

/**
 * Tells a change that goes through many blocks as one: the script goes, and comes back changed. What the change lets
 * fall out of it becomes a script of its own.
 */
function rebuild(script: Blockly.BlockSvg, change: () => void) {
  const before = script.getDescendants(false)
  Events.fire(new Events.BlockDelete(script))
  Events.disable()
  try {
    change()
  } finally {
    Events.enable()
  }
  for (const block of before)
    if (!block.isDeadOrDying() && !block.getParent()) Events.fire(new Events.BlockCreate(block))
}
