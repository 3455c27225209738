/*
 * Draws a main button with a column of further buttons that opens under the mouse, by a tap, or by
 * a press when there is no main action. Mouse and touch arrive through native listeners set once
 * on mount, clicks through React. Both end in the same few functions: `enter` opens at once,
 * `leave` closes after a delay that `enter` can cancel, and `run` carries out an action and closes
 * immediately. Refs hold what the long-lived listeners share with later renders: the pending timer
 * and whether the column is open.
 */
import { type ChangeEvent, type ReactNode, type Ref, useEffect, useRef, useState } from 'react'
import styles from './ActionMenu.module.css'
import { isIpad } from './device'
import { Icon, type IconName } from './Icon'
import { hideTooltips, Tooltip } from './Tooltip'

export interface ActionMenuButton {
  /**
   * Serves as React key and `aria-label` as well, so it has to be unique within one menu.
   */
  title: string
  iconName: IconName
  /** A button without an action looks as if it came later. */
  onClick?(): void
  /** Makes the button a file picker, which its `onClick` opens. */
  fileInput?: Ref<HTMLInputElement>
  /**
   * This and `fileChange` take effect only together with `fileInput`.
   */
  fileAccept?: string
  fileChange?(event: ChangeEvent<HTMLInputElement>): void
}

interface ActionMenuProps {
  title: string
  icon: IconName
  /** Without it a press opens the column. */
  onClick?(): void
  moreButtons?: ActionMenuButton[]
  className?: string
}

/**
 * Milliseconds between the pointer's leaving and the closing: back after 299 the column stays, at
 * 300 it is gone.
 */
const closingDelay = 300

/** A round button from which a column of further buttons slides out. */
export function ActionMenu({ title, icon, onClick, moreButtons = [], className = '' }: ActionMenuProps) {
  const [isOpen, setOpen] = useState(false)
  // Set for a moment after an action, to add the `hidden` class on top of the closing.
  const [forceHide, setForceHide] = useState(false)
  const control = useRef<HTMLDivElement>(null)
  const main = useRef<HTMLButtonElement>(null)
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined)
  // The listeners below belong to the first render and would see its `isOpen` for ever; they read
  // this ref, refreshed by each render.
  const state = useRef(isOpen)
  state.current = isOpen

  // Touches only refs and state setters, so the copy that the mount effect captured works as well
  // as the newest one.
  const enter = () => {
    if (closing.current) clearTimeout(closing.current)
    closing.current = undefined
    setForceHide(false)
    setOpen(true)
  }
  const leave = () => {
    // Leaves at most one timer pending, the one `enter` knows how to cancel.
    clearTimeout(closing.current)
    closing.current = setTimeout(() => {
      closing.current = undefined
      setOpen(false)
    }, closingDelay)
  }
  const run = (action?: () => void) => {
    hideTooltips()
    action?.()
    setForceHide(true)
    setOpen(false)
    // The third argument is handed to `setForceHide`, which thus gets `false` once the hidden
    // state has had its turn.
    setTimeout(setForceHide, 0, false)
  }

  useEffect(() => {
    // The first tap opens the column instead of running the main action.
    const tap = (event: TouchEvent) => {
      if (state.current) return
      // Keeps the browser from sending the click that would run the main action.
      event.preventDefault()
      enter()
    }
    const tapOutside = ({ target }: TouchEvent) => {
      // The tap that opens the column bubbles up to the document too; taps inside the menu are
      // therefore left alone.
      if (!state.current || control.current!.contains(target as Node)) return
      setOpen(false)
      hideTooltips()
    }
    // Kept in constants because React has emptied the refs by the time the cleanup runs on
    // unmount.
    const [menu, button] = [control.current!, main.current!]
    // React misses that the pointer is back when a cover that lay over the button has gone.
    menu.addEventListener('mouseenter', enter)
    menu.addEventListener('mouseleave', leave)
    // With no further buttons there is nothing to open, so a tap goes straight to the main button.
    // `passive: false` is what allows `tap` to prevent the default.
    if (moreButtons.length) button.addEventListener('touchstart', tap, { passive: false })
    document.addEventListener('touchstart', tapOutside)
    return () => {
      menu.removeEventListener('mouseenter', enter)
      menu.removeEventListener('mouseleave', leave)
      button.removeEventListener('touchstart', tap)
      document.removeEventListener('touchstart', tapOutside)
      clearTimeout(closing.current)
    }
  }, [])

  // A file button calls its `onClick` directly rather than through `run`, so the column stays open
  // while a file is picked. The main button falls back to `enter` when it has no action.
  return (
    <div
      ref={control}
      className={`${styles.menu} ${isOpen ? styles.open : ''} ${forceHide ? styles.hidden : ''} ${className}`}
    >
      <div className={styles.more}>
        {moreButtons.map(({ fileInput, fileAccept, fileChange, ...button }) => (
          <Titled key={button.title} title={button.title}>
            <button
              type="button"
              aria-label={button.title}
              className={`${styles.button} ${button.onClick ? '' : styles.later}`}
              onClick={() => (fileInput ? button.onClick?.() : run(button.onClick))}
            >
              <Icon name={button.iconName} />
            </button>
            {fileInput && (
              <input ref={fileInput} type="file" hidden accept={fileAccept} onChange={fileChange} />
            )}
          </Titled>
        ))}
      </div>
      <Titled title={title}>
        <button
          ref={main}
          type="button"
          aria-label={title}
          className={`${styles.button} ${styles.main}`}
          onClick={onClick ? () => run(onClick) : enter}
        >
          <Icon name={icon} size={26} />
        </button>
      </Titled>
    </div>
  )
}

/**
 * On an iPad the title is not shown as a tooltip; the buttons still carry it as `aria-label`.
 */
function Titled({ title, children }: { title: string; children: ReactNode }) {
  return isIpad ? (
    <span>{children}</span>
  ) : (
    <Tooltip text={title} place="left">
      {children}
    </Tooltip>
  )
}
