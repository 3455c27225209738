import type * as Blockly from 'blockly/core'
import { endAll } from '#ide/gui/session/end-all'
import type { IdeSession } from '#ide/gui/session/session'
import { makeSketch } from './sketch/make-sketch'
import { noSketch, robotGui, setCodeString } from './store'

const workspaceOf = ({ store }: IdeSession) =>
  store.getState().scratchGui.workspace.workspace as Blockly.WorkspaceSvg

/** The program text of the blocks as they are now. */
export function writeSketch(session: IdeSession): string {
  const text = makeSketch(workspaceOf(session))
  if (text !== robotGui(session.store).workspace.rovikCode) session.store.dispatch(setCodeString(text))
  return text
}

/** Has the program text follow the blocks: after every change, but not while blocks are dragged. */
export function followSketch(session: IdeSession): () => void {
  let end = () => {}
  // The blocks open in a turn of their own, which has been asked for already.
  const turn = setTimeout(() => (end = follow(session)))
  return () => {
    clearTimeout(turn)
    end()
  }
}

function follow(session: IdeSession): () => void {
  const { vm, store } = session
  const workspace = workspaceOf(session)
  let timer: ReturnType<typeof setTimeout> | undefined
  let isTouched = false

  const write = () => {
    timer = undefined
    // The drop brings changes of its own.
    if (workspace.isDragging()) return
    if (isTouched || workspace.getAllBlocks(false).length) writeSketch(session)
    else store.dispatch(setCodeString(noSketch))
  }
  const request = () => {
    timer ??= setTimeout(write)
  }
  const change = (event: Blockly.Events.Abstract) => {
    if (event.isUiEvent && event.type !== 'drag') return
    isTouched = true
    request()
  }
  workspace.addChangeListener(change)
  // A project may be open by now.
  request()
  return endAll([
    () => workspace.removeChangeListener(change),
    () => clearTimeout(timer),
    // An opened project causes no changes.
    vm.on('workspaceUpdate', () => {
      isTouched = false
      request()
    }),
  ])
}
