/*
 * Connects the sprite tiles to the VM and the store. The tiles' callbacks act on the VM directly,
 * except that deletion first waits for a dialog and adding opens the library. Drops of sprites,
 * costumes and sounds arrive through one handler, which reorders the targets or shares the item
 * with the hovered one. Dragged blocks take another path: the tile is noted when the pointer is
 * released and used when the VM reports the end of the drag. Two effects keep these subscriptions
 * for as long as the pane is mounted, whether hidden or not.
 */
import { useEffect, useState } from 'react'
import { download } from '#common/download'
import type { BlocksWorkspaceSvg } from '#ide/blocks/library'
import type { BlockRecord } from '#ide/vm/block-records'
import type { Drop } from '../drag/drop'
import { ConfirmDialog } from '../kit/ConfirmDialog'
import { errorText, logFailure } from '../log'
import { LazyMaterialLibrary } from '../materials/LazyMaterialLibrary'
import { captureEvent } from '../mirror/capture'
import { tellScripts } from '../mirror/tell-scripts'
import { endAll } from '../session/end-all'
import type { IdeSession } from '../session/session'
import { useSession } from '../session/use-session'
import { setReceivedBlocks } from '../store/hovered-target'
import { closeSpriteLibrary, openSpriteLibrary } from '../store/modals'
import { setRestore } from '../store/restore-deletion'
import { useGui } from '../store/store'
import { highlightTarget } from '../store/targets'
import styles from './SpritePane.module.css'
import { SpriteSelector } from './SpriteSelector'

/**
 * The sprites' and the stage's tiles, and what can be done with them. Hidden, it still follows the program, and keeps
 * its place in the list.
 */
export function SpritePane({ hidden }: { hidden?: boolean }) {
  const session = useSession()
  const { vm, store, stopAll } = session
  // Id of the sprite that the dialog asks about; null while no dialog is open.
  const [deleting, setDeleting] = useState<string | null>(null)
  const libraryIsOpen = useGui(gui => gui.modals.spriteLibrary)
  // Both followers return their own cleanup, which React runs when the session changes or the pane
  // is unmounted.
  useEffect(() => followDraggedBlocks(session), [session])
  useEffect(() => followHighlight(session), [session])

  return (
    <div className={styles.pane} hidden={hidden}>
      <SpriteSelector
        onSelectSprite={id => {
          vm.setEditingTarget(id)
          vm.handleBroadcastTarget('CLEAR', '')
        }}
        onDeleteSprite={id => {
          // Runs when deletion is asked for, not when it is confirmed, so a cancelled deletion has
          // gone through it too.
          stopAll()
          setDeleting(id)
        }}
        onDuplicateSprite={id => void vm.duplicateSprite(id)}
        onExportSprite={id => exportSprite(session, id)}
        onLockSprite={(id, isLocked) => vm.lockSprite(id, isLocked)}
        onDrop={drop => handleDrop(session, drop)}
        onNewSpriteClick={() => {
          vm.stopAll()
          store.dispatch(openSpriteLibrary())
        }}
      />
      {libraryIsOpen && (
        <LazyMaterialLibrary
          libraryType="SPRITE"
          onRequestClose={() => store.dispatch(closeSpriteLibrary())}
        />
      )}
      {deleting !== null && (
        <ConfirmDialog
          title="确认删除"
          message="删除角色会同时将此角色中所有的积木块删除，确认删除吗？"
          confirmText="删除"
          danger
          onConfirm={() => {
            // This closes the dialog at the next render only. The constant deleting still holds
            // the id for the line below.
            setDeleting(null)
            // The deletion happens while the action is being built, and its result is stored as
            // the function that restores the sprite.
            store.dispatch(setRestore({ restoreFun: vm.deleteSprite(deleting), deletedItem: 'Sprite' }))
          }}
          onCancel={() => setDeleting(null)}
          onClose={() => setDeleting(null)}
        />
      )}
    </div>
  )
}

async function exportSprite({ vm, layers }: IdeSession, id: string): Promise<void> {
  // Read before the export is awaited, since the sprite may be renamed or removed in the meantime.
  const name = vm.runtime.getTargetById(id)?.getName()
  // The caller doesn't wait for this promise, so a failure has to be logged and shown here.
  try {
    download(await vm.exportSprite(id), `${name}.sprite3`)
  } catch (error) {
    logFailure('export_sprite', ['sprite'], `export sprite err: ${errorText(error)}`)
    layers.customAlert('角色导出失败，请重试')
  }
}

function handleDrop({ vm, store }: IdeSession, { dragType, index, newIndex }: Drop): void {
  const { sprite } = store.getState().scratchGui.hoveredTarget
  if (dragType === 'SPRITE') {
    // The stage stands first in the VM's list.
    const data = { index: index + 1, newIndex: newIndex + 1 }
    // The third sprite dropped on the first place comes as 2 and 0 and is moved from 3 to 1. A
    // drop at its own place is passed on and reported as well.
    vm.reorderTarget(data.index, data.newIndex)
    captureEvent(vm, null, { eventType: 'reorderTarget', data })
    return
  }
  // Costumes and sounds in their own lists are hovered by place, which names no target.
  if (typeof sprite !== 'string') return
  // Whatever is neither a sprite nor a costume is shared as a sound, so a new drag type needs a
  // branch of its own before this.
  if (dragType === 'COSTUME') void vm.shareCostumeToTarget(index, sprite)
  else void vm.shareSoundToTarget(index, sprite)
}

/**
 * Blocks that are dropped on another target's tile are copied there. That is told a moment later, when the pointer may
 * have left the tile, or pressed it already.
 */
function followDraggedBlocks({ vm, store }: IdeSession): () => void {
  // Carries the two targets from the release of the pointer to the end of the drag; empty when
  // there is nothing to use.
  let drop: { receiver?: string; giver?: string } = {}
  const letGo = ({ clientX, clientY }: PointerEvent) => {
    const workspace = store.getState().scratchGui.workspace.workspace as BlocksWorkspaceSvg | null
    // Releases that end no block drag leave the note as it is.
    if (!workspace?.isDragging()) return
    const tile = document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>('[data-target]')
    // The giver is noted now, because another target may be edited by the time the drag's end is
    // told. Off the tiles the receiver is undefined.
    drop = { receiver: tile?.dataset.target, giver: vm.editingTarget?.id }
  }
  // Listens in the capture phase, ahead of handlers further down the page. Once one of them had
  // ended the drag, isDragging() would be false and the tile would be missed.
  addEventListener('pointerup', letGo, true)
  return endAll([
    () => removeEventListener('pointerup', letGo, true),
    vm.on('BLOCK_DRAG_END', (blocks: BlockRecord[]) => {
      // Taken and cleared at once, so that one release serves one drag end.
      const { receiver, giver } = drop
      drop = {}
      if (!receiver || receiver === giver) return
      const target = vm.runtime.getTargetById(receiver)
      // Taken before the blocks are shared, to tell the new scripts from the old: with a and b
      // before and a, b and c after, only c is told.
      const known = new Set(target?.blocks.getScripts())
      vm.shareBlocksToTarget(blocks, receiver, giver)
      if (target)
        tellScripts(
          vm,
          target,
          target.blocks.getScripts().filter(id => !known.has(id)),
        )
      // If the receiver has been opened in the meantime, its workspace was drawn without the new
      // blocks.
      if (receiver === vm.editingTarget?.id) vm.refreshWorkspace()
      store.dispatch(setReceivedBlocks(true))
    }),
  ])
}

/** The stage frames the sprite that is edited, but never itself. */
function followHighlight({ vm, store }: IdeSession): () => void {
  // No frame is left over from an earlier session; the next one comes with the next change of the
  // edited sprite.
  store.dispatch(highlightTarget(null))
  return vm.on('UPDATE_EDITING_SPRITE', id => {
    store.dispatch(highlightTarget(id === vm.runtime.getTargetForStage()?.id ? null : id))
  })
}
