/*
 * Draws a button for each tool of the current format and marks the one whose mode is held. A press
 * goes to painting.hold; the pressed look comes from the mode in the store, not from the click
 * itself. Vector and bitmap tools have modes of their own, so a change of format swaps the whole
 * row.
 */
import { useIntl } from 'react-intl'
import type { PaintFormat } from '#ide/paint/formats'
import type { ToolMode } from '#ide/paint/tools/tools'
import { Icon, type IconName } from '../kit/Icon'
import { usePaint } from './paint-state'
import type { Painting } from './painting'
import styles from './ToolButtons.module.css'

/**
 * What a button shows. The id and defaultMessage go to react-intl as one message, and the default
 * serves where the language has no entry.
 */
interface ToolFace {
  icon: IconName
  id: string
  defaultMessage: string
}

/**
 * A face may serve two modes: brush stands for BRUSH and BIT_BRUSH. Only reshape belongs to vector
 * drawings alone.
 */
const select: ToolFace = { icon: 'pointer', id: 'paint.selectMode.select', defaultMessage: 'Select' }
const reshape: ToolFace = { icon: 'reshape', id: 'paint.reshapeMode.reshape', defaultMessage: 'Reshape' }
const brush: ToolFace = { icon: 'brush', id: 'paint.brushMode.brush', defaultMessage: 'Brush' }
const eraser: ToolFace = { icon: 'eraser', id: 'paint.eraserMode.eraser', defaultMessage: 'Eraser' }
const fill: ToolFace = { icon: 'bucket', id: 'paint.fillMode.fill', defaultMessage: 'Fill' }
const text: ToolFace = { icon: 'text', id: 'paint.textMode.text', defaultMessage: 'Text' }
const line: ToolFace = { icon: 'line', id: 'paint.lineMode.line', defaultMessage: 'Line' }
const oval: ToolFace = { icon: 'oval', id: 'paint.ovalMode.oval', defaultMessage: 'Circle' }
const rect: ToolFace = { icon: 'rectangle', id: 'paint.rectMode.rect', defaultMessage: 'Rectangle' }

/** In the order of their buttons. */
const buttons: Record<PaintFormat, [ToolMode, ToolFace][]> = {
  VECTOR: [
    ['SELECT', select],
    ['RESHAPE', reshape],
    ['BRUSH', brush],
    ['ERASER', eraser],
    ['FILL', fill],
    ['TEXT', text],
    ['LINE', line],
    ['OVAL', oval],
    ['RECT', rect],
  ],
  BITMAP: [
    ['BIT_BRUSH', brush],
    ['BIT_LINE', line],
    ['BIT_OVAL', oval],
    ['BIT_RECT', rect],
    ['BIT_TEXT', text],
    ['BIT_FILL', fill],
    ['BIT_ERASER', eraser],
    ['BIT_SELECT', select],
  ],
}

export function ToolButtons({ painting }: { painting: Painting }) {
  const { formatMessage } = useIntl()
  // If this mode belongs to the other format, no button looks pressed.
  const current = usePaint(paint => paint.mode)
  const format = usePaint(paint => paint.format)
  return (
    <div className={styles.tools}>
      {buttons[format].map(([mode, { icon, ...message }]) => (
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
