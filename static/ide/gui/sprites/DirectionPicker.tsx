/*
 * Edits a sprite's direction and its rotation style. Focusing or clicking the field opens a
 * popover through a flag in the store; in it the dial or the keypad changes the direction, and
 * three buttons choose the style. The field, the dial and the keypad all report to the same
 * `onChangeDirection`, and the new value comes back through the props. Only the choice between
 * dial and keypad and the text being typed on the keypad are kept here.
 */
import { useRef, useState } from 'react'
import { FormattedMessage, useIntl } from 'react-intl'
import type { RotationStyle } from '#ide/vm/drawable-target'
import { BufferedField } from '../kit/BufferedField'
import { iPadApp } from '../kit/device'
import { Icon } from '../kit/Icon'
import { NumericKeypad } from '../kit/NumericKeypad'
import { Popover } from '../kit/Popover'
import { Tooltip } from '../kit/Tooltip'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import { setPopoverOpen } from '../store/workspace'
import { Dial } from './Dial'
import styles from './SpriteInfo.module.css'

interface DirectionPickerProps {
  /**
   * The field's key: another sprite gets a fresh field, without what was typed for the last one.
   */
  spriteId: string
  direction?: number
  rotationStyle?: RotationStyle
  /**
   * Also keeps the popover shut, whatever the store says.
   */
  disabled: boolean
  /** `goesOn`: the same edit as at the last call. */
  onChangeDirection(direction: number, goesOn?: boolean): void
  /**
   * Has no `goesOn`, unlike the direction: each press is an edit of its own.
   */
  onChangeRotationStyle(style: RotationStyle): void
}

/**
 * `style` is the value that is reported and compared with the sprite's own. What remains besides
 * `style` and `icon` goes to `formatMessage` as a whole, so a field added here would go there too.
 */
const rotationStyles = [
  {
    style: 'all around',
    icon: 'rotate',
    id: 'gui.directionPicker.rotationStyles.allAround',
    defaultMessage: 'All Around',
  },
  {
    style: 'left-right',
    icon: 'flip',
    id: 'gui.directionPicker.rotationStyles.leftRight',
    defaultMessage: 'Left/Right',
  },
  {
    style: "don't rotate",
    icon: 'forbidden',
    id: 'gui.directionPicker.rotationStyles.dontRotate',
    defaultMessage: 'Do not rotate',
  },
] as const

/** The direction's field, and above it the dial, on tablets a keypad too, and how the sprite turns. */
export function DirectionPicker(props: DirectionPickerProps) {
  // The empty text is for the field only. The dial gets `props.direction`, so that a missing one
  // becomes its default of 90.
  const { direction = '', disabled, onChangeDirection } = props
  const { store } = useSession()
  const intl = useIntl()
  // Only the buttons of the iPad app change this, so elsewhere the dial is what shows.
  const [showKeyboard, setShowKeyboard] = useState(false)
  // Filled by the keypad and shown in the field instead of the direction, as long as the keypad is
  // open.
  const [tempValue, setTempValue] = useState('')
  const field = useRef<HTMLLabelElement>(null)
  // `disabled` hides the popover without touching the store's flag: if the flag is still set when
  // the field is enabled again, the popover is back.
  const isOpen = useGui(gui => gui.workspace.popoverOpen) && !disabled
  // A click may follow the very focus that opened the popover, and then dispatches nothing more.
  const open = () => isOpen || store.dispatch(setPopoverOpen(true))

  return (
    <label ref={field}>
      <FormattedMessage id="gui.SpriteInfo.direction" defaultMessage="Direction" />
      <BufferedField
        key={props.spriteId}
        kind="number"
        readOnly={iPadApp}
        value={isOpen && showKeyboard ? tempValue : direction}
        disabled={disabled}
        onSubmit={onChangeDirection}
        onFocus={open}
        // The popover may have been closed while the field kept the focus.
        onClick={open}
      />
      <Popover
        open={isOpen}
        anchor={field.current}
        side="top"
        className={styles.popover}
        onClose={() => store.dispatch(setPopoverOpen(false))}
      >
        {iPadApp && (
          <div className={styles.inputs}>
            {['键盘', '转盘'].map((input, index) => (
              <button
                key={input}
                type="button"
                aria-pressed={showKeyboard === (index === 0)}
                onClick={() => setShowKeyboard(!showKeyboard)}
              >
                {input}
              </button>
            ))}
          </div>
        )}
        {showKeyboard ? (
          <NumericKeypad changeTempValue={setTempValue} valueChanged={onChangeDirection} />
        ) : (
          <Dial direction={props.direction} onChange={onChangeDirection} />
        )}
        <div className={styles.rotationStyles}>
          {rotationStyles.map(({ style, icon, ...message }) => (
            <Tooltip key={style} text={intl.formatMessage(message)} place="top">
              <button
                type="button"
                aria-label={intl.formatMessage(message)}
                aria-pressed={style === props.rotationStyle}
                onClick={() => props.onChangeRotationStyle(style)}
              >
                <Icon name={icon} size={24} />
              </button>
            </Tooltip>
          ))}
        </div>
      </Popover>
    </label>
  )
}
