import * as Blockly from 'blockly/core'
import { commentToDom, takeOverComment } from './block-comments'
import type { BlockHooks } from './hooks'
import { type Area, isOutside, laterScripts } from './later-scripts'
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

/** What need not be drawn at once. */
export interface Later {
  /** The part of the scripts that will be in sight. */
  view: Area
  /** Draws a portion of what is outside. */
  draw(work: () => void): void
}

/** Shows a document in place of what the workspace holds, without telling it as edits. */
export function loadDocument(
  hooks: BlockHooks,
  workspace: Blockly.WorkspaceSvg,
  text: string,
  later?: Later,
) {
  // Blocks under the pointer are let go where they are, and a text that is being typed is taken.
  workspace.cancelCurrentGesture()
  workspace.hideChaff(true)
  const scripts = laterScripts(workspace)
  scripts.forget()
  // Here it costs nothing. The library would hand the focus on from each deleted block to its neighbour, and to move it
  // between new blocks the browser must lay them out first.
  if (workspace.getInjectionDiv().contains(globalThis.document.activeElement))
    Blockly.getFocusManager().focusNode(workspace)
  const load = (work: () => void) => {
    Blockly.Events.disable()
    // The library would move scripts apart that lie close together, and the program would not hear of it.
    const { snapRadius } = Blockly.config
    Blockly.config.snapRadius = -1
    try {
      work()
    } catch (error) {
      // Half a document must not stay: edits of it would reach other blocks.
      workspace.setResizesEnabled(true)
      workspace.clear()
      throw error
    } finally {
      Blockly.config.snapRadius = snapRadius
      Blockly.Events.enable()
    }
  }
  try {
    load(() => {
      const document = parse(text)
      prepareComments(document)
      defineUnknownBlocks(document, hooks)
      const locked = lockedScripts(document)
      const outside = later ? scriptsOutside(document, later.view) : []
      for (const script of outside) script.remove()
      Blockly.Xml.clearWorkspaceAndLoadFromXml(document, workspace)
      takeOver(document, workspace, locked)
      scripts.add(outside, portion =>
        later!.draw(() =>
          load(() => {
            const part = document.cloneNode() as Element
            part.append(...portion)
            Blockly.Xml.domToWorkspace(part, workspace)
            takeOver(part, workspace, locked)
          }),
        ),
      )
    })
  } finally {
    workspace.clearUndo()
    Blockly.Events.fire(new DocumentShown(workspace.id))
  }
}

function scriptsOutside(document: Element, view: Area): Element[] {
  return [...document.children].filter(
    script =>
      script.localName === 'block' &&
      isOutside(script, view) &&
      // The palette shows the student's own blocks, and an open comment may lie anywhere.
      script.getAttribute('type') !== 'procedures_definition' &&
      !script.querySelector('comment[pinned=true]'),
  )
}

/** The library's own parser would make something of a damaged text too. */
function parse(text: string): Element {
  const { documentElement } = new DOMParser().parseFromString(text, 'text/xml')
  if (documentElement.querySelector('parsererror') || documentElement.localName !== 'xml')
    throw new Error('The scripts are no proper XML')
  // Works may hold a shadow alone that a reporter covers. The library would refuse the whole document.
  for (const shadow of documentElement.querySelectorAll(':scope > shadow')) shadow.remove()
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

/** The ids of the scripts that the author has locked. */
function lockedScripts(document: Element): string[] {
  const allLocked = document.querySelector('lock')?.textContent === 'true'
  const scripts = [...document.children].filter(({ localName }) => localName === 'block')
  return scripts.filter(block => allLocked || block.getAttribute('isLock') === 'true').map(({ id }) => id)
}

/** What the library doesn't read. */
function takeOver(document: Element, workspace: Blockly.WorkspaceSvg, locked: string[]) {
  for (const element of document.querySelectorAll('variable[islocal=true]')) {
    const variable = workspace.getVariableMap().getVariableById(element.id)
    if (variable instanceof ProjectVariable) variable.isLocal = true
  }
  takeOverComments(document, workspace)
  setLocks(workspace, locked)
}

function takeOverComments(element: Element, workspace: Blockly.WorkspaceSvg) {
  for (const comment of element.querySelectorAll('comment')) {
    const block = workspace.getBlockById(comment.parentElement!.id)
    if (block) takeOverComment(block, comment)
  }
}

/** The script that begins with this block. Its attributes are spelled so by the IDE of a teacher. */
export function scriptToDom(workspace: Blockly.WorkspaceSvg, topId: string): Element | null {
  const top = workspace.getBlockById(topId)
  if (!top) return null
  const element = Blockly.Xml.blockToDomWithXY(top) as Element
  if (isLocked(top)) element.setAttribute('isLock', 'true')
  for (const field of element.querySelectorAll('field[id]')) {
    const variable = workspace.getVariableMap().getVariableById(field.id)
    if (variable instanceof ProjectVariable && variable.isLocal) field.setAttribute('islocal', 'true')
  }
  for (const comment of element.querySelectorAll('comment')) comment.remove()
  for (const block of top.getDescendants(false)) {
    const comment = commentToDom(block)
    const owner = block === top ? element : element.querySelector(`[id="${CSS.escape(block.id)}"]`)
    if (comment) owner?.append(comment)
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
  takeOverComments(element, workspace)
  block.moveBy(Number(element.getAttribute('x')), Number(element.getAttribute('y')))
  Blockly.Events.setGroup(false)
}
