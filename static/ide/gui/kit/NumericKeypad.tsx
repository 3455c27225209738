import { useEffect, useRef } from 'react'
import { Icon } from './Icon'
import { type KeypadKey, keypadKeys, numberIn, pressKey } from './keypad-keys'
import styles from './NumericKeypad.module.css'

interface NumericKeypadProps {
  /** Hears the text as it is typed, and "" at the end. */
  changeTempValue(text: string): void
  /**
   * Hears the number after every key, and once more when the keypad goes away. From the second time on the same number
   * goes on.
   */
  valueChanged(value: number, goesOn: boolean): void
  hideNegative?: boolean
}

export function NumericKeypad(props: NumericKeypadProps) {
  const text = useRef('')
  const goesOn = useRef(false)
  const callbacks = useRef(props)
  callbacks.current = props

  const report = () => {
    const value = numberIn(text.current)
    if (value === undefined) return
    callbacks.current.valueChanged(value, goesOn.current)
    goesOn.current = true
  }
  const press = (key: KeypadKey) => {
    text.current = pressKey(text.current, key)
    callbacks.current.changeTempValue(text.current)
    report()
  }
  useEffect(
    () => () => {
      report()
      text.current = ''
      callbacks.current.changeTempValue('')
    },
    [],
  )

  return (
    <div className={styles.keypad}>
      {keypadKeys.map(key => (
        <button
          key={key}
          type="button"
          title={key}
          className={key === '-' && props.hideNegative ? styles.hidden : ''}
          onClick={() => press(key)}
        >
          {key === 'Delete' ? <Icon name="backspace" size={24} /> : key}
        </button>
      ))}
    </div>
  )
}
