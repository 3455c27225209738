import * as Blockly from 'blockly/core'

/** What the library keeps to itself of a workspace. */
interface Listening {
  resizeHandlerWrapper: Blockly.browserEvents.Data
}

/**
 * The library measures the scripts anew whenever the window changes. Behind another tab they have no width, and would
 * lose their place.
 */
export function answerWindowInSight(workspace: Blockly.WorkspaceSvg) {
  const { bind, unbind } = Blockly.browserEvents
  const answer = unbind((workspace as unknown as Listening).resizeHandlerWrapper)
  const answerInSight = (event: Event) => {
    if (workspace.getInjectionDiv().clientWidth) answer(event)
  }
  workspace.setResizeHandlerWrapper(bind(window, 'resize', null, answerInSight))
}
