import { useIntl } from 'react-intl'
import type { ToolMode } from '#ide/paint/tools/tools'
import { Icon, type IconName } from '../kit/Icon'
import { usePaint } from './paint-state'
import type { Painting } from './painting'
import styles from './ToolButtons.module.css'

const buttons: { mode: ToolMode; icon: IconName; id: string; defaultMessage: string }[] = [
  { mode: 'SELECT', icon: 'pointer', id: 'paint.selectMode.select', defaultMessage: 'Select' },
  { mode: 'RESHAPE', icon: 'reshape', id: 'paint.reshapeMode.reshape', defaultMessage: 'Reshape' },
  { mode: 'BRUSH', icon: 'brush', id: 'paint.brushMode.brush', defaultMessage: 'Brush' },
  { mode: 'ERASER', icon: 'eraser', id: 'paint.eraserMode.eraser', defaultMessage: 'Eraser' },
  { mode: 'FILL', icon: 'bucket', id: 'paint.fillMode.fill', defaultMessage: 'Fill' },
  { mode: 'TEXT', icon: 'text', id: 'paint.textMode.text', defaultMessage: 'Text' },
  { mode: 'LINE', icon: 'line', id: 'paint.lineMode.line', defaultMessage: 'Line' },
  { mode: 'OVAL', icon: 'oval', id: 'paint.ovalMode.oval', defaultMessage: 'Circle' },
  { mode: 'RECT', icon: 'rectangle', id: 'paint.rectMode.rect', defaultMessage: 'Rectangle' },
]

export function ToolButtons({ painting }: { painting: Painting }) {
  const { formatMessage } = useIntl()
  const current = usePaint(paint => paint.mode)
  return (
    <div className={styles.tools}>
      {buttons.map(({ mode, icon, ...message }) => (
        <button
          key={mode}
          type="button"
          className={styles.tool}
          aria-pressed={mode === current}
          onClick={() => painting.hold(mode)}
        >
          <Icon name={icon} size={24} />
          {formatMessage(message)}
        </button>
      ))}
    </div>
  )
}
