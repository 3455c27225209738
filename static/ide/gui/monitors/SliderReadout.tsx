import { useEffect, useRef } from 'react'
import type { MonitorRecord } from '#ide/vm/monitors'
import { useSession } from '../session/use-session'
import { getMonitored, setMonitored } from './monitored-value'
import styles from './SliderReadout.module.css'

/** Sets a variable by hand. */
export function SliderReadout({ record }: { record: MonitorRecord }) {
  const { vm } = useSession()
  const slider = useRef<HTMLInputElement>(null)
  const { sliderMin, sliderMax } = record
  // What the monitor has heard may be older than the last pull.
  const value = String(getMonitored(vm, record) ?? record.value)

  useEffect(() => {
    const element = slider.current!
    if (!element.matches(':active')) element.value = value
  })

  return (
    <input
      ref={slider}
      className={`no-drag ${styles.slider}`}
      type="range"
      aria-label="滑杆"
      min={sliderMin}
      max={sliderMax}
      defaultValue={value}
      onDoubleClick={event => event.stopPropagation()}
      onPointerDown={event => event.stopPropagation()}
      // A program needs the keys itself.
      onPointerUp={event => vm.runtime.isPlaying() && event.currentTarget.blur()}
      onChange={event => setMonitored(vm, record, event.target.valueAsNumber)}
    />
  )
}
