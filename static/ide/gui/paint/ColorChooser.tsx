/*
 * Lets the user choose a fill or stroke colour from swatches, by three sliders, from the picture,
 * or none at all. The button shows the selection's colour or else the current setting, and passes
 * each choice to the painting object. While a slider moves, colours are reported one after
 * another; a separate end call marks the choice as made. Colours travel as strings, with null for
 * no colour, and the sliders work on tones kept in local state.
 */
import { useRef, useState } from 'react'
import { Icon } from '../kit/Icon'
import { Popover } from '../kit/Popover'
import styles from './ColorChooser.module.css'
import { usePaint } from './paint-state'
import type { Painting } from './painting'
import { colorOf, type Tones, tonesOf } from './tones'

interface ColorChooserProps {
  label: string
  name: 'fillColor' | 'strokeColor'
  painting: Painting
}

const swatches = [
  ['#ff5c6c', '#ff9f43', '#ffd34e', '#1fbf7a', '#35c8e8', '#4c7dff'],
  ['#9b6bff', '#ff8fc7', '#a5673f', '#3a3f5c', '#8b91ad', '#ffffff'],
].flat()

/** A button in a colour; it opens swatches and sliders for another one. */
export function ColorChooser({ label, name, painting }: ColorChooserProps) {
  const color = usePaint(({ settings, selection }) => {
    const shown = selection.colors[name]
    // Null means no colour and must be shown as such; only undefined falls back to the setting, so
    // ?? would be wrong here.
    return shown === undefined ? settings[name] : shown
  })
  const [isOpen, setOpen] = useState(false)
  const button = useRef<HTMLButtonElement>(null)
  return (
    <>
      <button
        ref={button}
        type="button"
        data-toggles
        className={styles.control}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <Swatch color={color} />
        {label}
      </button>
      <Popover open={isOpen} anchor={button.current} onClose={() => setOpen(false)} side="bottom">
        <ColorChoice
          color={color}
          onChange={chosen => painting.choose({ [name]: chosen })}
          onEnd={() => painting.endChoice()}
          onPick={() => {
            // The popover closes before picking starts. The colour arrives later through the
            // callback, which therefore has to end the choice itself.
            setOpen(false)
            painting.pickColor(chosen => {
              painting.choose({ [name]: chosen })
              painting.endChoice()
            })
          }}
        />
      </Popover>
    </>
  )
}

function Swatch({ color }: { color: string | null }) {
  return (
    <span className={styles.swatch} style={{ background: color ?? undefined }}>
      {!color && <Icon name="forbidden" size={20} />}
    </span>
  )
}

interface ColorChoiceProps {
  color: string | null
  onChange(color: string | null): void
  /** The choice is made. */
  onEnd(): void
  /** It shall come from the picture. */
  onPick(): void
}

/**
 * The largest value of each tone, by which slider steps are converted: hue runs to 360, the other
 * two to 1.
 */
const sliders: { tone: keyof Tones; label: string; max: number }[] = [
  { tone: 'hue', label: '颜色', max: 360 },
  { tone: 'saturation', label: '鲜艳', max: 1 },
  { tone: 'brightness', label: '明亮', max: 1 },
]
/** Steps of a slider. */
const steps = 360

function ColorChoice({ color, onChange, onEnd, onPick }: ColorChoiceProps) {
  // Grey has no hue of its own: the sliders keep theirs.
  const [kept, setKept] = useState(() => tonesOf(color ?? '#ffffff'))
  // The kept tones hold as long as they still give the current colour. If it was changed
  // elsewhere, the tones are worked out anew; with no colour the sliders stay where they were.
  const tones = color && colorOf(kept) !== color ? tonesOf(color) : kept
  // A swatch or no colour is a whole choice in one click, so it ends at once. The kept tones
  // follow at the next drawing through the comparison above.
  const choose = (chosen: string | null) => {
    onChange(chosen)
    onEnd()
  }
  return (
    <div className={styles.choice}>
      <div className={styles.swatches}>
        {swatches.map(swatch => (
          <button key={swatch} type="button" aria-label={swatch} onClick={() => choose(swatch)}>
            <Swatch color={swatch} />
          </button>
        ))}
      </div>
      {sliders.map(({ tone, label, max }) => (
        <label key={tone}>
          {label}
          <input
            type="range"
            min={0}
            max={steps}
            value={Math.round((tones[tone] / max) * steps)}
            style={{ backgroundImage: track(tones, tone, max) }}
            onChange={({ target }) => {
              // Step 90 of 360 gives hue 90, but saturation 0.25, since its largest value is 1.
              const next = { ...tones, [tone]: (Number(target.value) / steps) * max }
              // Kept beside the reported colour: at saturation 0 the colour string is a plain
              // grey, and the hue would be lost if it were read back from there.
              setKept(next)
              onChange(colorOf(next))
            }}
            onPointerUp={onEnd}
            // A finger that slips off the slider scrolls.
            onPointerCancel={onEnd}
            onKeyUp={onEnd}
            onBlur={onEnd}
          />
        </label>
      ))}
      <div className={styles.others}>
        <button type="button" onClick={() => choose(null)}>
          <Icon name="forbidden" size={18} />
          无颜色
        </button>
        <button type="button" onClick={onPick}>
          <Icon name="eyedropper" size={18} />
          吸取颜色
        </button>
      </div>
    </div>
  )
}

/** The colours that a slider leads through. */
function track(tones: Tones, tone: keyof Tones, max: number): string {
  // Seven stops split the range into sixths while the other two tones stay fixed; for hue they lie
  // at 0, 60, 120 and so on to 360.
  const stops = Array.from({ length: 7 }, (_, index) => colorOf({ ...tones, [tone]: (max * index) / 6 }))
  return `linear-gradient(to right, ${stops.join(', ')})`
}
