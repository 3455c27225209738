import type { StageDimensions } from '../store/stage-dimensions'
import { useGui } from '../store/store'
import { Monitor } from './Monitor'
import styles from './MonitorList.module.css'

interface MonitorListProps {
  /** The monitors can be arranged and edited now. */
  draggable: boolean
  stageSize: StageDimensions
}

/** The values that the program shows, over the stage and in its measures. */
export function MonitorList({ draggable, stageSize: stage }: MonitorListProps) {
  const monitors = useGui(gui => gui.monitors)
  const project = useGui(gui => gui.monitorLayout.project)
  const scale = [stage.width / stage.widthDefault, stage.height / stage.heightDefault]
  return (
    <div
      className={styles.scaler}
      style={{
        width: stage.widthDefault,
        height: stage.heightDefault,
        transform: scale.every(factor => factor === 1) ? undefined : `scale(${scale})`,
      }}
    >
      {[...monitors.values()]
        .filter(record => record.visible)
        .map(record => (
          <Monitor
            // Another project's may have the same id, but neither its place nor its size.
            key={`${project} ${record.id}`}
            record={record}
            isArrangeable={draggable}
            scale={stage.scale}
            stageWidth={stage.widthDefault}
            stageHeight={stage.heightDefault}
          />
        ))}
    </div>
  )
}
