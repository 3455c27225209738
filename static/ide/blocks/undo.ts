import * as Blockly from 'blockly/core'
import { changeShortcut } from './shortcuts'

/** An undo goes step by step, and blocks on their way would move the view, or push aside what lies near. */
export function keepViewInUndo(workspace: Blockly.WorkspaceSvg) {
  const { undo, scrollBoundsIntoView } = workspace
  let isUndoing = false
  workspace.scrollBoundsIntoView = (...place) => {
    if (!isUndoing) scrollBoundsIntoView.apply(workspace, place)
  }
  workspace.undo = redo => {
    const { snapRadius } = Blockly.config
    isUndoing = true
    workspace.setResizesEnabled(false)
    Blockly.config.snapRadius = -1
    try {
      undo.call(workspace, redo)
      Blockly.renderManagement.triggerQueuedRenders(workspace)
    } finally {
      Blockly.config.snapRadius = snapRadius
      workspace.setResizesEnabled(true)
      isUndoing = false
    }
  }
}

/** Comes to a workspace's listeners after all edits that were made before it. */
class EditsTold extends Blockly.Events.UiBase {
  override type = 'edits_told'
}

function editsTold(workspace: Blockly.WorkspaceSvg): Promise<void> {
  const mark = new EditsTold(workspace.id)
  return new Promise(done => {
    const hear = (event: Blockly.Events.Abstract) => {
      if (event !== mark) return
      workspace.removeChangeListener(hear)
      done()
    }
    workspace.addChangeListener(hear)
    Blockly.Events.fire(mark)
  })
}

/** What a pull may turn out not to have changed. */
export const stepsOf = (workspace: Blockly.WorkspaceSvg) => ({
  last: workspace.getUndoStack().at(-1),
  undone: [...workspace.getRedoStack()],
})

/**
 * A pull that has changed nothing is no step: an undo would seem to do nothing, and what was undone `before` can still
 * be done again. But it may have pushed others aside.
 */
export async function forgetPull(block: Blockly.BlockSvg, group: string, before: ReturnType<typeof stepsOf>) {
  // One that is pulled out alone leaves its place to the next one, or to the value inside, meanwhile.
  const held = new Set<string | undefined>(block.getDescendants(false).map(({ id }) => id))
  const { workspace } = block
  await editsTold(workspace)
  const steps: Blockly.Events.Abstract[] = workspace.getUndoStack()
  const isOfPull = (step: Blockly.Events.Abstract) =>
    step.group === group && step instanceof Blockly.Events.BlockBase && held.has(step.blockId)
  const others = steps.filter(step => !isOfPull(step))
  // Another document may have been shown since.
  const isHere = others.length < steps.length
  steps.splice(0, steps.length, ...others)
  if (isHere && others.at(-1) === before.last) workspace.getRedoStack().push(...before.undone)
}

/**
 * The library does what a menu says a frame after the choice, and can undo it a frame after that. An undo in between
 * would take back the step before. But whatever the hand does next finds it done.
 */
function afterLastEdit(workspace: Blockly.WorkspaceSvg, work: () => void) {
  const waiting = new AbortController()
  const { signal } = waiting
  const finish = () => {
    if (signal.aborted) return
    waiting.abort()
    work()
  }
  const finishFirst = (press: Event) => {
    finish()
    // It may have held the place of a block that is gone now.
    if ((press.target as Partial<Node>).isConnected === false) press.stopPropagation()
  }
  for (const press of ['pointerdown', 'keydown'])
    addEventListener(press, finishFirst, { capture: true, signal })
  void editsTold(workspace)
    .then(() => editsTold(workspace))
    .then(finish)
}

const { UNDO, REDO } = Blockly.ShortcutItems.names

for (const name of [UNDO, REDO])
  changeShortcut(name, ({ preconditionFn, callback }) => ({
    // Nothing changes under a hand that holds it.
    preconditionFn: (workspace, scope) => !Blockly.Gesture.inProgress() && preconditionFn!(workspace, scope),
    callback(workspace, event, ...more) {
      event.preventDefault()
      // Who has just deleted a variable in the palette is still there, but the palette remembers nothing.
      const scripts = workspace.targetWorkspace ?? workspace
      afterLastEdit(scripts, () => callback!(scripts, event, ...more))
      return true
    },
  }))
