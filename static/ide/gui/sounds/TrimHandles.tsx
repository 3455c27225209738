import { type PointerEvent, useEffect, useRef } from 'react'
import { followPointer } from '#common/player/follow-pointer'
import styles from './TrimHandles.module.css'

interface TrimHandlesProps {
  /** These are fractions of the sound. */
  trimStart: number | null
  trimEnd: number | null
  onSetTrimStart(fraction: number): void
  onSetTrimEnd(fraction: number): void
}

/** What always stays between the handles. */
const least = 0.01

/** Lies over a waveform: what is cut off at both ends. */
export function TrimHandles(props: TrimHandlesProps) {
  const { trimStart, trimEnd } = props
  const area = useRef<HTMLDivElement>(null)
  const newest = useRef(props)
  newest.current = props
  const stopFollowing = useRef<() => void>(undefined)
  useEffect(() => () => stopFollowing.current?.(), [])

  /** @param set gets the fraction to which the pointer has pulled the handle */
  const follow = (start: number, set: (fraction: number) => void) => (press: PointerEvent) => {
    // Else the browser might begin to select texts or to scroll.
    press.preventDefault()
    stopFollowing.current?.()
    stopFollowing.current = followPointer(press.nativeEvent, {
      move: ({ clientX }) => set(start + (clientX - press.clientX) / area.current!.offsetWidth),
    })
  }
  const setStart = (fraction: number) =>
    newest.current.onSetTrimStart(Math.max(0, Math.min(newest.current.trimEnd! - least, fraction)))
  const setEnd = (fraction: number) =>
    newest.current.onSetTrimEnd(Math.min(1, Math.max(newest.current.trimStart! + least, fraction)))

  return (
    <div ref={area} className={styles.trimmer}>
      {trimStart !== null && (
        <div
          className={`${styles.cut} ${styles.start}`}
          style={{ width: `${trimStart * 100}%` }}
          onPointerDown={follow(trimStart, setStart)}
        >
          <Handle />
        </div>
      )}
      {trimEnd !== null && (
        <div
          className={`${styles.cut} ${styles.end}`}
          style={{ width: `${(1 - trimEnd) * 100}%` }}
          onPointerDown={follow(trimEnd, setEnd)}
        >
          <Handle />
        </div>
      )}
    </div>
  )
}

function Handle() {
  return (
    <div className={styles.handle}>
      <i />
      <i />
    </div>
  )
}
