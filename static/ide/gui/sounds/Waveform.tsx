import styles from './Waveform.module.css'

interface WaveformProps {
  width: number
  height: number
  /** From 0 to 1; they fill the width. */
  levels: readonly number[]
}

export function Waveform({ width, height, levels }: WaveformProps) {
  const middle = height / 2
  const step = width / Math.max(1, levels.length - 1)
  // A line stays where nothing is heard.
  const points = levels.map((level, index) => [index * step, Math.max(1, level * middle)] as const)
  const outline = [
    ...points.map(([x, y]) => [x, middle - y]),
    ...points.reverse().map(([x, y]) => [x, middle + y]),
  ]
  return (
    <svg className={styles.waveform} width={width} height={height} aria-hidden>
      <path d={`M0 ${middle}H${width}`} />
      <polygon points={outline.map(([x, y]) => `${x!.toFixed(1)},${y!.toFixed(1)}`).join(' ')} />
    </svg>
  )
}

/** How loud it is now, as a column that fills up. */
export function LevelMeter({ width, height, level }: { width: number; height: number; level: number }) {
  return (
    <div className={styles.meter} style={{ width, height }} data-level={level}>
      <div style={{ height: `${level * 100}%` }} />
    </div>
  )
}
