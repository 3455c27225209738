/*
 * Shows a text beside its children while a mouse rests on them. Entering and leaving share one
 * timer, which switches the visibility after the given delay. While visible, a tooltip keeps its
 * hide function in a module-wide set, through which all of them can be closed at once. The bubble
 * is drawn into document.body and placed from there beside the enclosing span.
 */
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { type Side, standBeside } from './place-beside'
import styles from './Tooltip.module.css'

interface TooltipProps {
  text: ReactNode
  place?: Side
  delayShow?: number
  delayHide?: number
  id?: string
  className?: string
  tooltipClassName?: string
  children: ReactNode
}

const shown = new Set<() => void>()

/** Takes away every tooltip: a press has begun something else. */
export function hideTooltips(): void {
  // Runs over a copy, because hiding makes the effect's cleanup take entries out of the set.
  for (const hide of [...shown]) hide()
}

/** A short text beside what it encloses, while the pointer is there. */
export function Tooltip({
  text,
  place = 'bottom',
  delayShow = 0,
  delayHide = 0,
  id,
  className = '',
  tooltipClassName = '',
  children,
}: TooltipProps) {
  const [visible, setVisible] = useState(false)
  const around = useRef<HTMLSpanElement>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const turn = (on: boolean, delay: number) => {
    // The latest event wins: with a delayShow of 300, a pointer that leaves after 100 ms cancels
    // the showing.
    clearTimeout(timer.current)
    timer.current = setTimeout(setVisible, delay, on)
  }

  // Without this a pending timer would outlive the component.
  useEffect(() => () => clearTimeout(timer.current), [])
  useEffect(() => {
    if (!visible) return
    const hide = () => setVisible(false)
    shown.add(hide)
    return () => void shown.delete(hide)
  }, [visible])

  // Touch and pen enter without opening it, but any pointer that leaves closes it.
  return (
    <span
      ref={around}
      className={`${styles.around} ${className}`}
      aria-describedby={visible ? id : undefined}
      onPointerEnter={event => event.pointerType === 'mouse' && turn(true, delayShow)}
      onPointerLeave={() => turn(false, delayHide)}
    >
      {children}
      {visible && (
        <Bubble anchor={around.current!} place={place} id={id} className={tooltipClassName}>
          {text}
        </Bubble>
      )}
    </span>
  )
}

function Bubble({
  anchor,
  place,
  id,
  className,
  children,
}: {
  anchor: Element
  place: Side
  id?: string
  className: string
  children: ReactNode
}) {
  const bubble = useRef<HTMLSpanElement>(null)
  // Has no dependency list, so a bubble whose text has changed its size is placed anew after that
  // render.
  useLayoutEffect(() => standBeside(bubble.current!, anchor, place))
  return createPortal(
    <span ref={bubble} role="tooltip" id={id} className={`${styles.bubble} ${className}`}>
      {children}
    </span>,
    document.body,
  )
}
