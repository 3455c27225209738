/*
 * Gives the stage its size and puts the bar under it. One result of getStageDimensions sets both
 * widths, so the bar always ends where the stage does. Without a supported renderer the box stays
 * empty but keeps its size.
 */
import { getStageDimensions } from '../store/stage-dimensions'
import { useGui } from '../store/store'
import { StageBar } from './StageBar'
import { StageCanvas } from './StageCanvas'
import { StageControls } from './StageControls'
import styles from './StageWrapper.module.css'

interface StageWrapperProps {
  isRendererSupported: boolean
  /**
   * Counts twice: it leaves out the bar, and it is one of the inputs to the size.
   */
  isPlayerOnly: boolean
  /** Of the window: the stage is measured by it. */
  innerWidth: number
  innerHeight: number
}

/** The stage, above the bar with its controls. */
export function StageWrapper({ isRendererSupported, isPlayerOnly }: StageWrapperProps) {
  const mode = useGui(gui => gui.stageSize.stageSize)
  const isFullScreen = useGui(gui => gui.mode.isFullScreen)
  const stageSize = getStageDimensions(mode, isFullScreen, isPlayerOnly)
  return (
    <div className={`${styles.wrapper} ${isFullScreen ? styles.fullScreen : ''}`}>
      <div className={styles.stage} style={{ width: stageSize.width, height: stageSize.height }}>
        {isRendererSupported && <StageCanvas stageSize={stageSize} />}
      </div>
      {!isPlayerOnly && (
        <div className={styles.bar} style={{ width: stageSize.width }}>
          <StageBar />
          <StageControls />
        </div>
      )}
    </div>
  )
}
