import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { composes } from '#common/ui/typing'
import { keepInside } from './keep-inside'
import styles from './Popover.module.css'
import { type Side, standBeside } from './place-beside'

interface PopoverProps {
  open: boolean
  /** The element beside which the popover stands; a press on it counts as inside. */
  anchor: Element | null
  /** A press outside, or Escape. */
  onClose(): void
  side?: Side
  className?: string
  children: ReactNode
}

export function Popover(props: PopoverProps) {
  return props.open && props.anchor ? createPortal(<Box {...props} />, document.body) : null
}

function Box({ anchor, onClose, side = 'bottom', className = '', children }: PopoverProps) {
  const box = useRef<HTMLDivElement>(null)
  const close = useRef(onClose)
  close.current = onClose

  useLayoutEffect(() => standBeside(box.current!, anchor!, side))

  useEffect(() => {
    const press = ({ target }: Event) => {
      const inside = [box.current, anchor].some(element => element?.contains(target as Node))
      if (!inside) close.current()
    }
    const pressEscape = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || composes(event)) return
      // A dialog around the popover stays open.
      event.stopPropagation()
      close.current()
    }
    // In the capturing phase: the stage and the blocks keep their presses to themselves.
    document.addEventListener('pointerdown', press, true)
    document.addEventListener('keydown', pressEscape, true)
    return () => {
      document.removeEventListener('pointerdown', press, true)
      document.removeEventListener('keydown', pressEscape, true)
    }
  }, [anchor])

  return (
    <div ref={box} {...keepInside} className={`${styles.popover} ${className}`}>
      {children}
    </div>
  )
}
