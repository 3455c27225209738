import { type PointerEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import styles from './ContextMenu.module.css'
import { Popover } from './Popover'

export interface ContextMenuEntry {
  label: ReactNode
  onClick(): void
  disabled?: boolean
  /** Takes something away. */
  danger?: boolean
}

interface ContextMenuProps {
  entries: ContextMenuEntry[]
  disabled?: boolean
  /** For so many milliseconds any pointer must hold it, if it may. Else half a second of a finger is enough. */
  holdTime?: number
  children: ReactNode
}

/** Pixels that a held press may stray: no finger lies quite still, and a mouse that moves drags something. */
const straying = (pointerType: string) => (pointerType === 'touch' ? 10 : 2)

/** Opens over what it encloses, by a right click or by holding it. */
export function ContextMenu({ entries, disabled, holdTime, children }: ContextMenuProps) {
  const [point, setPoint] = useState<{ x: number; y: number } | null>(null)
  const [anchor, setAnchor] = useState<HTMLElement | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const held = useRef({ x: 0, y: 0 })
  const usable = !disabled && entries.length > 0
  const letGo = () => clearTimeout(timer.current)
  useEffect(() => letGo, [])
  // It does not come back after what has closed it, such as a drag.
  useEffect(() => {
    if (disabled) setPoint(null)
  }, [disabled])

  const hold = ({ pointerType, button, clientX: x, clientY: y }: PointerEvent) => {
    held.current = { x, y }
    const time = holdTime ?? (pointerType === 'touch' ? 500 : 0)
    if (usable && time && button === 0) timer.current = setTimeout(() => setPoint({ x, y }), time)
  }
  const move = ({ pointerType, clientX, clientY }: PointerEvent) => {
    if (Math.hypot(clientX - held.current.x, clientY - held.current.y) > straying(pointerType)) letGo()
  }

  return (
    <>
      <div
        className={styles.area}
        onContextMenu={event => {
          event.preventDefault()
          if (!usable) return
          event.stopPropagation()
          letGo()
          setPoint({ x: event.clientX, y: event.clientY })
        }}
        onPointerDown={hold}
        onPointerMove={move}
        onPointerUp={letGo}
        onPointerCancel={letGo}
      >
        {children}
      </div>
      {point && (
        <>
          <i ref={setAnchor} className={styles.point} style={{ left: point.x, top: point.y }} />
          <Popover open={usable} anchor={anchor} onClose={() => setPoint(null)} className={styles.menu}>
            {entries.map((entry, index) => (
              <button
                // biome-ignore lint/suspicious/noArrayIndexKey: the entries have no other name
                key={index}
                type="button"
                className={entry.danger ? styles.danger : ''}
                disabled={entry.disabled}
                onClick={event => {
                  event.stopPropagation()
                  setPoint(null)
                  entry.onClick()
                }}
              >
                {entry.label}
              </button>
            ))}
          </Popover>
        </>
      )}
    </>
  )
}
