import { formatTime } from '../kit/format-time'
import { TrimHandles } from './TrimHandles'
import styles from './TrimView.module.css'
import { Waveform } from './Waveform'

/** What is kept of a sound, as fractions. */
export interface Trim {
  start: number
  end: number
}

interface TrimViewProps {
  width: number
  height: number
  levels: readonly number[]
  /** In seconds. */
  duration: number
  /** The fraction that has been heard; null while nothing plays. */
  playhead: number | null
  /** Null while nothing is trimmed. */
  trim: Trim | null
  onTrim(trim: Trim): void
}

/** A sound's waveform with the place that is heard, the handles that trim it, and the times that belong to them. */
export function TrimView({ width, height, levels, duration, playhead, trim, onTrim }: TrimViewProps) {
  return (
    <div style={{ width }}>
      <div className={styles.wave}>
        <Waveform width={width} height={height} levels={levels} />
        {playhead ? <div className={styles.playhead} style={{ left: `${playhead * 100}%` }} /> : null}
        {trim && <TrimHandles trim={trim} onTrim={onTrim} />}
      </div>
      <div className={styles.times}>
        <span>{formatTime(0)}</span>
        {trim && (
          <>
            <span>开始剪辑: {formatTime(trim.start * duration)}</span>
            <span>结束剪辑: {formatTime(trim.end * duration)}</span>
          </>
        )}
        <span>{formatTime(duration)}</span>
      </div>
    </div>
  )
}
