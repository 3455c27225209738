import { useRef, useState } from 'react'
import { FormattedMessage } from 'react-intl'
import { BufferedField } from '../kit/BufferedField'
import { NumericKeypad } from '../kit/NumericKeypad'
import { Popover } from '../kit/Popover'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import { setPopoverDigOpen } from '../store/workspace'
import styles from './SpriteInfo.module.css'

interface KeypadFieldProps {
  popoverType: 'x' | 'y' | 'size'
  value: number | string
  disabled: boolean
  /** `goesOn`: the same number as at the last call. */
  onChangeValue(value: number, goesOn?: boolean): void
}

/** A number on the tablet: typed on a keypad of its own, so that the tablet's keyboard stays away. */
export function KeypadField({ popoverType, value, disabled, onChangeValue }: KeypadFieldProps) {
  const { store } = useSession()
  const [tempValue, setTempValue] = useState('')
  const field = useRef<HTMLLabelElement>(null)
  const isOpen =
    useGui(({ workspace }) => workspace.popoverDigOpen && workspace.digitalType === popoverType) && !disabled
  const turn = (open: boolean) => store.dispatch(setPopoverDigOpen(open, popoverType))

  return (
    <label ref={field}>
      {popoverType === 'size' ? (
        <FormattedMessage id="gui.SpriteInfo.size" defaultMessage="Size" />
      ) : (
        `${popoverType}:`
      )}
      <BufferedField
        kind="number"
        readOnly
        value={isOpen ? tempValue : value}
        disabled={disabled}
        onSubmit={onChangeValue}
        onFocus={() => turn(true)}
        // The popover may have been closed while the field kept the focus.
        onClick={() => turn(true)}
      />
      <Popover
        open={isOpen}
        anchor={field.current}
        side="top"
        className={styles.popover}
        onClose={() => turn(false)}
      >
        <NumericKeypad
          changeTempValue={setTempValue}
          valueChanged={onChangeValue}
          hideNegative={popoverType === 'size'}
        />
      </Popover>
    </label>
  )
}
