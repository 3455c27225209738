/*
 * Draws the stage as a tile beside those of the sprites. Its look is put together from the target
 * passed in and from the store: which target is edited, whether blocks are being dragged, and
 * whether some have just arrived. In return it writes its id to the store while the pointer is
 * over it, which is how a drop handler learns the target. Locking goes straight to the VM.
 */
import { FormattedMessage } from 'react-intl'
import type { TargetInfo } from '#ide/vm/drawable-target'
import { storedPicture } from '../assets/stored-picture'
import { ContextMenu } from '../kit/ContextMenu'
import { useSession } from '../session/use-session'
import { setHoveredSprite } from '../store/hovered-target'
import { useGui } from '../store/store'
import { CornerButton } from './CornerButton'
import styles from './tile.module.css'
import { tileClass } from './tile-look'

interface StageSelectorProps {
  stage: TargetInfo
  onSelect(id: string): void
}

/** The stage's tile: it can be chosen and takes what is dropped on it, and only an author can do more. */
export function StageSelector({ stage, onSelect }: StageSelectorProps) {
  const { id, isLock, marked, costume } = stage
  const { vm, store } = useSession()
  const isAuthor = useGui(gui => gui.workspace.debug)
  const selected = useGui(gui => gui.targets.editingTarget === id)
  const raised = useGui(gui => gui.blockDrag)
  // The flag doesn't say which target got the blocks, so the tile also checks that it is the
  // hovered one.
  const received = useGui(gui => gui.hoveredTarget.receivedBlocks && gui.hoveredTarget.sprite === id)
  // The costume may be missing; the tile then shows its label without a picture if none is found.
  const picture = storedPicture(vm.runtime.storage, costume?.assetId)
  // Shared by the menu and the corner button. It asks for the opposite of the state last rendered.
  const turnLock = () => vm.lockSprite(id, !isLock)
  const label = isLock ? (
    <FormattedMessage id="gui.spriteSelectorItem.contextMenuUnlock" defaultMessage="unlock" />
  ) : (
    <FormattedMessage id="gui.spriteSelectorItem.contextMenuLock" defaultMessage="lock" />
  )

  // Without an author the menu gets an empty list instead of being left out, so the tile's
  // elements stay the same when the mode changes.
  return (
    <ContextMenu entries={isAuthor ? [{ label, onClick: turnLock }] : []}>
      <div
        className={`${tileClass({ selected, marked, raised, received })} ${styles.stage}`}
        data-target={id}
        onClick={() => onSelect(id)}
        onPointerEnter={() => store.dispatch(setHoveredSprite(id))}
        onPointerLeave={() => store.dispatch(setHoveredSprite(null))}
      >
        <button type="button" className={styles.face} aria-pressed={selected}>
          {picture && <img src={picture} alt="" draggable={false} />}
          <span>
            <FormattedMessage id="gui.stageSelector.backdrops" defaultMessage="Backdrops" />
          </span>
        </button>
        <CornerButton isLock={isLock} isAuthor={isAuthor} onUnlock={turnLock} />
      </div>
    </ContextMenu>
  )
}
