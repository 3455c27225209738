import { type PointerEvent, useEffect, useRef } from 'react'
import { followPointer } from '#common/player/follow-pointer'
import styles from './TrimHandles.module.css'
import type { Trim } from './TrimView'

interface TrimHandlesProps {
  trim: Trim
  onTrim(trim: Trim): void
}

/** What always stays between the handles. */
const least = 0.01

/** Lies over a waveform: what is cut off at both ends. */
export function TrimHandles(props: TrimHandlesProps) {
  const { start, end } = props.trim
  const area = useRef<HTMLDivElement>(null)
  const newest = useRef(props)
  newest.current = props
  const stopFollowing = useRef<() => void>(undefined)
  useEffect(() => () => stopFollowing.current?.(), [])

  /** @param set gets the fraction to which the pointer has pulled the handle */
  const follow = (from: number, set: (fraction: number) => void) => (press: PointerEvent) => {
    // Else the browser might begin to select texts or to scroll.
    press.preventDefault()
    stopFollowing.current?.()
    stopFollowing.current = followPointer(press.nativeEvent, {
      move: ({ clientX }) => set(from + (clientX - press.clientX) / area.current!.offsetWidth),
    })
  }
  function setStart(fraction: number) {
    const { trim, onTrim } = newest.current
    onTrim({ ...trim, start: Math.max(0, Math.min(trim.end - least, fraction)) })
  }
  function setEnd(fraction: number) {
    const { trim, onTrim } = newest.current
    onTrim({ ...trim, end: Math.min(1, Math.max(trim.start + least, fraction)) })
  }

  return (
    <div ref={area} className={styles.trimmer}>
      <div
        className={`${styles.cut} ${styles.start}`}
        style={{ width: `${start * 100}%` }}
        onPointerDown={follow(start, setStart)}
      >
        <Handle />
      </div>
      <div
        className={`${styles.cut} ${styles.end}`}
        style={{ width: `${(1 - end) * 100}%` }}
        onPointerDown={follow(end, setEnd)}
      >
        <Handle />
      </div>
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
