import * as Blockly from 'blockly/core'
import { setCommentId } from './block-comments'
import type { BlockLibrary } from './library'
import { setLocks } from './locks'
import { ProjectVariable } from './variable-map'

/** Shows a document in place of what the workspace holds, without telling it as edits. */
export function loadDocument(library: BlockLibrary, workspace: Blockly.WorkspaceSvg, text: string) {
  Blockly.Events.disable()
  try {
    const document = library.Xml.textToDom(text)
    prepareComments(document)
    library.Xml.clearWorkspaceAndLoadFromXml(document, workspace)
    takeOver(document, workspace)
  } catch (error) {
    // Half a document must not stay: edits of it would reach other blocks.
    workspace.setResizesEnabled(true)
    workspace.clear()
    throw error
  } finally {
    Blockly.Events.enable()
    workspace.clearUndo()
  }
}

/** The program model knows folded comments, the library open bubbles. */
function prepareComments(document: Element) {
  for (const comment of document.querySelectorAll('comment')) {
    const isFolded = String(comment.getAttribute('minimized') === 'true')
    comment.setAttribute('collapsed', isFolded)
    comment.setAttribute('pinned', String(isFolded === 'false'))
  }
}

/** What the library doesn't read. */
function takeOver(document: Element, workspace: Blockly.WorkspaceSvg) {
  for (const element of document.querySelectorAll('variable[islocal=true]')) {
    const variable = workspace.getVariableMap().getVariableById(element.id)
    if (variable instanceof ProjectVariable) variable.isLocal = true
  }
  for (const comment of document.querySelectorAll('block > comment')) {
    const block = workspace.getBlockById(comment.parentElement!.id)
    if (block && comment.id) setCommentId(block, comment.id)
  }
  const allLocked = document.querySelector('lock')?.textContent === 'true'
  const scripts = [...document.children].filter(({ localName }) => localName === 'block')
  setLocks(
    workspace,
    scripts.filter(block => allLocked || block.getAttribute('isLock') === 'true').map(({ id }) => id),
  )
}
