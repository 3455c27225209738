import * as Blockly from 'blockly/core'

/** The library tells its queue of edits after the next frame, and hands that function to the browser alone. */
function catchDispatch(): () => void {
  const { requestAnimationFrame, setTimeout } = globalThis
  let dispatch = () => {}
  try {
    globalThis.requestAnimationFrame = frame => {
      frame(0)
      return 0
    }
    globalThis.setTimeout = ((tell: () => void) => {
      dispatch = tell
    }) as unknown as typeof setTimeout
    Blockly.Events.fire(new Blockly.Events.FinishedLoading())
  } finally {
    Object.assign(globalThis, { requestAnimationFrame, setTimeout })
  }
  dispatch()
  return dispatch
}

/** Tells the edits that have ended, and ends none. */
export const dispatch = catchDispatch()

/** Closes text boxes and menus, with what was typed or chosen there, and tells all edits that have ended. */
export function closeFields(workspace: Blockly.WorkspaceSvg) {
  workspace.hideChaff(true)
  // Blocks that make room for others are told where they stand then.
  Blockly.renderManagement.triggerQueuedRenders(workspace)
  dispatch()
}

/** Ends what the student is in the middle of, and tells all edits up to now before anything else happens. */
export function tellNow(workspace: Blockly.WorkspaceSvg) {
  workspace.cancelCurrentGesture()
  closeFields(workspace)
}
