import type * as Blockly from 'blockly/core'
import { workspaceColours } from '../colours'
import type { BlockLibrary } from '../library'
import type { DeclarationBlock } from './declaration'

export type { DeclarationBlock }

/** A small workspace that holds nothing but the block that is being made. */
export function openDeclaration(library: BlockLibrary, area: HTMLElement, mutation: Element) {
  const { Blocks, Events } = library
  const main = library.getMainWorkspace()
  const { defaultToolbox } = Blocks
  Blocks.defaultToolbox = null
  const workspace = library.inject(area, {
    colours: workspaceColours,
    zoom: { controls: false, wheel: false, startScale: 0.9 },
    comments: false,
    collapse: false,
    scrollbars: true,
  })
  Blocks.defaultToolbox = defaultToolbox

  const block = workspace.newBlock('procedures_declaration') as DeclarationBlock
  block.domToMutation!(mutation)
  block.setMovable(false)
  block.setDeletable(false)
  block.contextMenu = false
  block.initSvg()
  block.queueRender()

  /** In the middle; of a block that is too wide, the end is what one works on. */
  function centre() {
    const { width, height } = block.getHeightWidth()
    const view = workspace.getMetricsManager().getViewMetrics(true)
    const room = view.width - width
    const x = room < 0 ? room : room / 2
    const { x: oldX, y: oldY } = block.getRelativeToSurfaceXY()
    const [dx, dy] = [view.left + x - oldX, view.top + (view.height - height) / 2 - oldY]
    if (Math.abs(dx) > 1 || Math.abs(dy) > 1) block.moveBy(dx, dy)
  }
  /** The button under the open field stays under it. */
  const keepButton = () => {
    if (!block.isDeadOrDying()) library.DropDownDiv.repositionForWindowResize()
  }
  const followChange = (event: Blockly.Events.Abstract) => {
    if (event.isUiEvent && event.type !== Events.BLOCK_FIELD_INTERMEDIATE_CHANGE) return
    centre()
    void library.renderManagement.finishQueuedRenders().then(keepButton)
  }
  library.renderManagement.finishQueuedRenders().then(() => {
    if (block.isDeadOrDying()) return
    centre()
    block.focusLastEditor_()
  })
  workspace.addChangeListener(followChange)
  // The dialog grows while it appears, but not the field that is open on it.
  const appearing = area.closest('[role=dialog]')?.getAnimations() ?? []
  void Promise.allSettled(appearing.map(({ finished }) => finished)).then(() => {
    if (block.isDeadOrDying()) return
    library.WidgetDiv.repositionForWindowResize()
    keepButton()
  })
  return {
    block,
    close() {
      workspace.dispose()
      // Else the library would go on with the workspace that is gone.
      library.common.setMainWorkspace(main)
    },
  }
}
