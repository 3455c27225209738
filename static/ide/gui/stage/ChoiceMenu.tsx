/*
 * Shows a button and, above it, a popover with a list of choices. Only whether the list is open is
 * kept here. The chosen value belongs to the owner, who gets the new one through onChoose and has
 * to pass it back for the tick to move.
 */
import { type ReactNode, useRef, useState } from 'react'
import { Icon } from '../kit/Icon'
import { Popover } from '../kit/Popover'
import styles from './StageBar.module.css'

/**
 * The value is also the key of its list item, so it must be unique within one menu.
 */
export interface Choice<Value> {
  value: Value
  text: string
  icon?: ReactNode
}

interface ChoiceMenuProps<Value> {
  label: string
  choices: Choice<Value>[]
  chosen: Value
  onChoose(value: Value): void
  children: ReactNode
}

/** A button that opens a list, in which the present choice is ticked. */
export function ChoiceMenu<Value extends string | number>({
  label,
  choices,
  chosen,
  onChoose,
  children,
}: ChoiceMenuProps<Value>) {
  const [isOpen, setOpen] = useState(false)
  // Still null during the first render, which does no harm, as the list starts closed and needs
  // its anchor only after a click.
  const button = useRef<HTMLButtonElement>(null)
  return (
    <>
      <button
        ref={button}
        type="button"
        data-toggles
        className={styles.button}
        aria-label={label}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        {children}
      </button>
      <Popover open={isOpen} anchor={button.current} side="top" onClose={() => setOpen(false)}>
        <ul className={styles.choices} role="menu">
          {choices.map(({ value, text, icon }) => (
            <li key={value}>
              <button
                type="button"
                role="menuitemradio"
                aria-checked={value === chosen}
                onClick={() => {
                  // The list closes whichever entry is pressed, and onChoose is called even for
                  // the one already ticked.
                  setOpen(false)
                  onChoose(value)
                }}
              >
                {icon}
                <span>{text}</span>
                {value === chosen && <Icon name="check" size={16} />}
              </button>
            </li>
          ))}
        </ul>
      </Popover>
    </>
  )
}
