import type { TargetInfo } from '#ide/vm/drawable-target'
import type { Drop } from '../drag/drop'
import { useGui } from '../store/store'
import { AddSpriteButton } from './AddSpriteButton'
import { SpriteList } from './SpriteList'
import styles from './SpriteSelector.module.css'
import { StageTile } from './StageTile'

export interface SpriteActions {
  onSelectSprite(id: string): void
  onDeleteSprite(id: string): void
  onDuplicateSprite(id: string): void
  onExportSprite(id: string): void
  onLockSprite(id: string, isLocked: boolean): void
  onDrop(drop: Drop): void
  /** Without it no sprite can be added. */
  onNewSpriteClick?(): void
}

/** All tiles: below the stage they fill rows, along the page's lower edge the sprites scroll beside the two others. */
export function SpriteSelector(actions: SpriteActions) {
  const stage = useGui(gui => gui.targets.stage)
  const isRow = useGui(gui => gui.stageSize.stageSize === 'portrait')
  const fixed = (
    <>
      <AddSpriteButton onNewSpriteClick={actions.onNewSpriteClick} />
      {stage.id !== undefined && <StageTile stage={stage as TargetInfo} onSelect={actions.onSelectSprite} />}
    </>
  )
  return isRow ? (
    <div className={styles.row}>
      {fixed}
      <SpriteList actions={actions} className={styles.scroller} />
    </div>
  ) : (
    <SpriteList actions={actions} className={styles.rows}>
      {fixed}
    </SpriteList>
  )
}
