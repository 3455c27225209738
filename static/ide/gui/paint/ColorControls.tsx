import { ColorChooser } from './ColorChooser'
import styles from './PaintEditor.module.css'
import { usePaint } from './paint-state'
import type { Painting } from './painting'
import { SizeSlider } from './SizeSlider'

/** The colours of what is selected, or of what is drawn next. A bitmap tool has only one. */
export function ColorControls({ painting }: { painting: Painting }) {
  const format = usePaint(paint => paint.format)
  if (format === 'BITMAP')
    return (
      <div className={styles.row}>
        <ColorChooser label="颜色" name="fillColor" painting={painting} />
      </div>
    )
  return (
    <div className={styles.colors}>
      <div className={styles.row}>
        <ColorChooser label="填充颜色" name="fillColor" painting={painting} />
        <ColorChooser label="轮廓颜色" name="strokeColor" painting={painting} />
      </div>
      <SizeSlider label="轮廓粗细" name="strokeWidth" painting={painting} />
    </div>
  )
}
