import { useGui } from '../store/store'
import styles from './AssetDragLayer.module.css'

/** The picture that follows the pointer while a tile is dragged. */
export function AssetDragLayer() {
  const { dragging, needDragging, img, currentOffset } = useGui(gui => gui.assetDrag)
  if (!dragging || !needDragging || !img || !currentOffset) return null
  return (
    <div className={styles.layer}>
      <img src={img} alt="" style={{ left: currentOffset.x, top: currentOffset.y }} />
    </div>
  )
}
