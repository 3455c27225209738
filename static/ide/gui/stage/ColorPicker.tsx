import { useRef } from 'react'
import { iPadApp } from '../kit/device'
import { Loupe } from '../kit/Loupe'
import { useSession } from '../session/use-session'
import { deactivateColorPicker } from '../store/color-picker'
import styles from './ColorPicker.module.css'
import { colorText } from './color-text'
import { stageRenderer } from './stage-renderer'

/** Stage units around the pointer that the loupe shows. */
const radius = 20

/** Lies over the stage while a colour is picked from it; the rest of the page is dimmed. */
export function ColorPicker() {
  const { vm, store } = useSession()
  const layer = useRef<HTMLDivElement>(null)

  const sampleAt = ({ clientX, clientY }: { clientX: number; clientY: number }) => {
    const { left, top } = layer.current!.getBoundingClientRect()
    return stageRenderer(vm).extractColor(clientX - left, clientY - top, radius)
  }
  const take = (event: { clientX: number; clientY: number }) =>
    store.dispatch(deactivateColorPicker(colorText(sampleAt(event).color)))

  return (
    <>
      <div className={styles.dim} onClick={() => store.dispatch(deactivateColorPicker())} />
      <div
        ref={layer}
        className={styles.layer}
        // A finger covers the spot that it presses: it moves on, and lets go over the colour.
        onPointerDown={iPadApp ? undefined : take}
        onPointerUp={iPadApp ? take : undefined}
      >
        <Loupe
          sampleAt={pointer => {
            const { data, width, height, color } = sampleAt(pointer)
            return {
              pixels: new ImageData(new Uint8ClampedArray(data), width, height),
              color: colorText(color),
            }
          }}
        />
      </div>
    </>
  )
}
