import * as Blockly from 'blockly/core'
import { commentIdOf, setCommentId } from './block-comments'
import type { BlockHooks } from './hooks'
import { isLocked, setLocks } from './locks'
import { defineUnknownBlocks } from './unknown-blocks'
import { ProjectVariable } from './variable-map'

/**
 * Another document is shown from here on. Edits are told a moment after they happen: those that come before this event
 * belong to the document before.
 */
export class DocumentShown extends Blockly.Events.UiBase {
  override type = 'document_shown'
}

/** Shows a document in place of what the workspace holds, without telling it as edits. */
export function loadDocument(hooks: BlockHooks, workspace: Blockly.WorkspaceSvg, text: string) {
  // Blocks under the pointer are let go where they are, and a text that is being typed is taken.
  workspace.cancelCurrentGesture()
  workspace.hideChaff(true)
  // The library hands the focus on from each deleted block to its neighbour, which takes longer than all the rest.
  const { activeElement } = globalThis.document
  const hadFocus = workspace.getInjectionDiv().contains(activeElement)
  if (hadFocus) (activeElement as SVGElement).blur()
  Blockly.Events.disable()
  try {
    const document = parse(text)
    prepareComments(document)
    defineUnknownBlocks(document, hooks)
    Blockly.Xml.clearWorkspaceAndLoadFromXml(document, workspace)
    takeOver(document, workspace)
  } catch (error) {
    // Half a document must not stay: edits of it would reach other blocks.
    workspace.setResizesEnabled(true)
    workspace.clear()
    throw error
  } finally {
    Blockly.Events.enable()
    workspace.clearUndo()
    Blockly.Events.fire(new DocumentShown(workspace.id))
    if (hadFocus) Blockly.getFocusManager().focusTree(workspace)
  }
}

/** The library's own parser would make something of a damaged text too. */
function parse(text: string): Element {
  const { documentElement } = new DOMParser().parseFromString(text, 'text/xml')
  if (documentElement.querySelector('parsererror') || documentElement.localName !== 'xml')
    throw new Error('The scripts are no proper XML')
  return documentElement
}

/** The program model knows folded comments, the library open bubbles. */
function prepareComments(document: Element) {
  for (const comment of document.querySelectorAll('comment')) {
    const isFolded = String(comment.getAttribute('minimized') === 'true')
    comment.setAttribute('collapsed', isFolded)
    comment.setAttribute('pinned', String(isFolded === 'false'))
    // One that has never been open has no place yet: it will open beside its block.
    if (comment.getAttribute('x') !== '0' || comment.getAttribute('y') !== '0') continue
    comment.removeAttribute('x')
    comment.removeAttribute('y')
  }
}

/** What the library doesn't read. */
function takeOver(document: Element, workspace: Blockly.WorkspaceSvg) {
  for (const element of document.querySelectorAll('variable[islocal=true]')) {
    const variable = workspace.getVariableMap().getVariableById(element.id)
    if (variable instanceof ProjectVariable) variable.isLocal = true
  }
  takeCommentIds(document, workspace)
  const allLocked = document.querySelector('lock')?.textContent === 'true'
  const scripts = [...document.children].filter(({ localName }) => localName === 'block')
  setLocks(
    workspace,
    scripts.filter(block => allLocked || block.getAttribute('isLock') === 'true').map(({ id }) => id),
  )
}

function takeCommentIds(element: Element, workspace: Blockly.WorkspaceSvg) {
  for (const comment of element.querySelectorAll('comment')) {
    const block = workspace.getBlockById(comment.parentElement!.id)
    if (block && comment.id) setCommentId(block, comment.id)
  }
}

/** The script that begins with this block. */
export function scriptToDom(workspace: Blockly.WorkspaceSvg, topId: string): Element | null {
  const top = workspace.getBlockById(topId)
  if (!top) return null
  const element = Blockly.Xml.blockToDomWithXY(top) as Element
  if (isLocked(top)) element.setAttribute('isLock', 'true')
  for (const field of element.querySelectorAll('field[id]')) {
    const variable = workspace.getVariableMap().getVariableById(field.id)
    if (variable instanceof ProjectVariable && variable.isLocal) field.setAttribute('islocal', 'true')
  }
  for (const comment of element.querySelectorAll('comment')) {
    comment.id = commentIdOf(workspace.getBlockById(comment.parentElement!.id)!)
    comment.setAttribute('minimized', String(comment.getAttribute('pinned') !== 'true'))
  }
  return element
}

/** Puts a script in the place of its blocks, wherever they stand now. */
export function putScript(hooks: BlockHooks, element: Element, workspace: Blockly.WorkspaceSvg) {
  defineUnknownBlocks(element, hooks)
  Blockly.Events.setGroup(true)
  // From the end, so that nothing has to close up only to go next.
  const blocks = [element, ...element.querySelectorAll('block')].reverse()
  for (const { id } of blocks) workspace.getBlockById(id)?.dispose(true)
  prepareComments(element)
  const block = Blockly.Xml.domToBlock(element, workspace)
  takeCommentIds(element, workspace)
  block.moveBy(Number(element.getAttribute('x')), Number(element.getAttribute('y')))
  Blockly.Events.setGroup(false)
}
