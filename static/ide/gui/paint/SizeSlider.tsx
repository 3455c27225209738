/*
 * A labelled slider for one size, which shows the selection's value where it has one and the
 * general setting otherwise.
 */
import { usePaint } from './paint-state'
import type { Painting } from './painting'
import styles from './SizeSlider.module.css'

interface SizeSliderProps {
  label: string
  name: 'strokeWidth' | 'brushSize' | 'eraserSize'
  painting: Painting
}

/** A size from 1 to 100. */
export function SizeSlider({ label, name, painting }: SizeSliderProps) {
  const value = usePaint(({ settings, selection }) => selection.colors[name] ?? settings[name])
  // Every move of the slider is a choose of its own, and this closes the run of them. One change
  // may call it twice, on release and again on blur.
  const end = () => painting.endChoice()
  return (
    <label className={styles.slider}>
      {label}
      <input
        type="range"
        min={1}
        max={100}
        value={value}
        onChange={({ target }) => painting.choose({ [name]: Number(target.value) })}
        onPointerUp={end}
        onPointerCancel={end}
        onKeyUp={end}
        onBlur={end}
      />
      <output>{Math.round(value)}</output>
    </label>
  )
}
