import * as Blockly from 'blockly/core'
import { CommentLayout } from './block-comments'
import { DragStep } from './dragger'
import type { PaletteFlyout } from './flyout/flyout'
import { ToolEvent } from './tool-buttons'

/** One change as a mirrored page repeats it. Most name only the block: its whole script is sent as it is then. */
export interface MirrorRecord {
  eventType: string
  data: unknown
}

/** `throttled` changes come so fast that some may be left out. */
export type Mirror = (record: MirrorRecord, throttled: boolean) => void

const { Events } = Blockly

/** Tells a workspace's changes, and those of its palette, for as long as the workspace is there. */
export function mirrorEdits(workspace: Blockly.WorkspaceSvg, tell: Mirror) {
  workspace.addChangeListener(event => {
    // A script may have grown since it was told last, and what hung on it goes, too.
    if (event instanceof Events.BlockDelete && !event.wasShadow) {
      const script = event.oldXml as Element
      if (script.querySelector('block'))
        tell({ eventType: 'updateBlock', data: Blockly.Xml.domToText(script) }, false)
    }
    const record = recordOf(event)
    if (record) tell(record, event instanceof DragStep || event instanceof CommentLayout)
  })
  const flyout = workspace.getFlyout() as PaletteFlyout | null
  const palette = flyout?.getWorkspace()
  palette?.addChangeListener(event => {
    if (event instanceof Events.ViewportChange) {
      // The part of the way, as the palette's `setMetrics_` takes it; of the whole way.
      if (palette.scrollY < 0) flyout?.drawWhile()
      const { viewTop, viewHeight, scrollHeight } = palette.getMetrics()
      tell({ eventType: 'scrollFlyout', data: { y: viewTop / (scrollHeight - viewHeight) } }, true)
    }
    if (event instanceof Events.BlockChange && event.element === 'checkbox') {
      const { blockId, newValue } = event
      tell({ eventType: 'updateFlyoutCheckbox', data: { blockId, value: newValue } }, false)
    }
  })
}

function recordOf(event: Blockly.Events.Abstract): MirrorRecord | undefined {
  // Spelled so by the IDE of a teacher.
  if (event instanceof ToolEvent)
    return { eventType: 'updateAcitonIcon', data: { type: event.tool, state: event.isOn } }
  if (event instanceof DragStep) return { eventType: 'dragBlock', data: event.blockId }
  if (event instanceof Events.BlockDrag)
    return { eventType: event.isStart ? 'startBlockDrag' : 'endBlockDrag', data: event.blockId }
  if (event instanceof CommentLayout) return { eventType: 'changeBlock', data: event.block.id }
  if (!(event instanceof Events.BlockBase)) return
  const { blockId: data } = event
  if (event instanceof Events.BlockCreate)
    return { eventType: event.recordUndo ? 'duplicateBlock' : 'recreateBlock', data }
  if (event instanceof Events.BlockMove) return { eventType: 'moveBlock', data }
  if (event instanceof Events.BlockDelete)
    return event.wasShadow
      ? undefined
      : { eventType: 'delBlock', data: { id: data, healStack: false, animate: false } }
  return { eventType: 'changeBlock', data }
}
