import { getStageDimensions } from '../layout/stage-dimensions'
import { useGui } from '../store/store'
import styles from './StageWrapper.module.css'

interface StageWrapperProps {
  isRendererSupported: boolean
  isPlayerOnly: boolean
  /** Of the window: the stage is measured by it. */
  innerWidth: number
  innerHeight: number
}

/** The place of the stage and of the bar with its controls. */
export function StageWrapper({ isPlayerOnly }: StageWrapperProps) {
  const mode = useGui(gui => gui.stageSize.stageSize)
  const isFullScreen = useGui(gui => gui.mode.isFullScreen)
  const { width, height } = getStageDimensions(mode, isFullScreen, isPlayerOnly)
  return (
    <div className={styles.wrapper}>
      <div className={styles.stage} style={{ width, height }} />
      <div className={styles.bar} />
    </div>
  )
}
