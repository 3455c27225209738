/*
 * Draws a round dial with a handle that turns a direction. A press on the handle puts listeners on
 * the window, so the turn goes on outside the dial; each move adds the angle since the last one
 * and reports the sum to `onChange`. The dial keeps no direction of its own: the handle moves only
 * when the parent passes the new value back. One abort controller per drag removes all its
 * listeners at once.
 */
import { type PointerEvent as Press, useEffect, useRef } from 'react'
import styles from './Dial.module.css'
import { gaugePath, handleAt, pointerAngle, turnBetween } from './dial-geometry'

interface DialProps {
  direction?: number
  radius?: number
  /**
   * Hears the direction at every move, as it is: several turns add up, and nothing is rounded. From the second move on
   * the same turn goes on.
   */
  onChange(direction: number, goesOn: boolean): void
}

export function Dial({ direction = 90, radius = 57, onChange }: DialProps) {
  const face = useRef<HTMLDivElement>(null)
  // The listeners of a drag outlive the render that made them, and through this ref they reach the
  // newest handler.
  const change = useRef(onChange)
  change.current = onChange
  const drag = useRef<AbortController>(undefined)
  // A dial that goes away in the middle of a turn leaves no listeners on the window.
  useEffect(() => () => drag.current?.abort(), [])

  function take(press: Press): void {
    press.preventDefault()
    const angleOf = ({ clientX, clientY }: { clientX: number; clientY: number }) => {
      // Measured at every event, so the centre stays right if the dial moves during the turn.
      const { left, top, width, height } = face.current!.getBoundingClientRect()
      return pointerAngle({ x: clientX, y: clientY }, { x: left + width / 2, y: top + height / 2 })
    }
    // Read from the prop once, at the press; from then on the sum is the drag's own.
    let value = direction
    let last = angleOf(press)
    let goesOn = false
    const move = (event: PointerEvent) => {
      // A second finger does not turn the handle.
      if (event.pointerId !== press.pointerId) return
      event.preventDefault()
      // The release went elsewhere, such as to a dialog of the system.
      if (!event.buttons) return end()
      const angle = angleOf(event)
      // From 90, moves to 180, 360 and 450 report just these numbers: 450 does not fall back to
      // 90.
      value += turnBetween(last, angle)
      last = angle
      change.current(value, goesOn)
      goesOn = true
    }
    // A new press ends a drag that is still going on, so two never report at once.
    drag.current?.abort()
    drag.current = new AbortController()
    const { signal } = drag.current
    const end = () => drag.current?.abort()
    addEventListener('pointermove', move, { signal })
    addEventListener('pointerup', end, { signal })
    addEventListener('pointercancel', end, { signal })
  }

  const { x, y } = handleAt(direction, radius)
  const side = 2 * radius
  return (
    <div ref={face} className={styles.dial} style={{ width: side, height: side }}>
      <svg aria-hidden width={side} height={side}>
        <circle className={styles.face} cx={radius} cy={radius} r={radius - 1} />
        <path className={styles.gauge} d={gaugePath(direction, radius)} />
        {ticks.map(angle => {
          // `handleAt` counts from the corner of a square as wide as its own circle, so each end
          // is shifted by what its radius lacks. With radius 57 the tick at 0 runs from 90 + 12 =
          // 102 to 104 + 5 = 109, at height 57.
          const [from, to] = [handleAt(angle, radius - 12), handleAt(angle, radius - 5)]
          return <line key={angle} x1={from.x + 12} y1={from.y + 12} x2={to.x + 5} y2={to.y + 5} />
        })}
        <circle className={styles.hub} cx={radius} cy={radius} r="4" />
      </svg>
      <button
        type="button"
        className={styles.handle}
        aria-label="转动方向"
        style={{ left: x, top: y, rotate: `${90 - direction}deg` }}
        onPointerDown={take}
      >
        <svg aria-hidden width="40" height="40" viewBox="0 0 40 40">
          <circle cx="20" cy="20" r="14" />
          <path d="m14.500 22 5.500-6 5.500 6" />
        </svg>
      </button>
    </div>
  )
}

/**
 * Every 30 degrees from 0 to 330. Being read only while drawing, it may stand below the component.
 */
const ticks = Array.from({ length: 12 }, (_, index) => index * 30)
