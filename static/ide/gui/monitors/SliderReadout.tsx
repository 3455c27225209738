import { useEffect, useRef } from 'react'
import type { MonitorRecord } from '#ide/vm/monitors'
import { useSession } from '../layout/use-session'
import { setMonitored } from './monitored-value'
import styles from './SliderReadout.module.css'

/** Sets a variable by hand. */
export function SliderReadout({ record }: { record: MonitorRecord }) {
  const { vm } = useSession()
  const slider = useRef<HTMLInputElement>(null)
  const { value, sliderMin, sliderMax } = record

  // Values arrive a little later than they are set: while it is pulled, the slider leads.
  useEffect(() => {
    const element = slider.current!
    if (!element.matches(':active')) element.value = String(value)
  }, [value, sliderMin, sliderMax])

  return (
    <input
      ref={slider}
      className={`no-drag ${styles.slider}`}
      type="range"
      aria-label="滑杆"
      min={sliderMin}
      max={sliderMax}
      defaultValue={String(value)}
      onDoubleClick={event => event.stopPropagation()}
      onPointerDown={event => event.stopPropagation()}
      onChange={event => setMonitored(vm, record, event.target.valueAsNumber)}
    />
  )
}
