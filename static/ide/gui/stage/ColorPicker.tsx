import { useEffect, useRef } from 'react'
import { iPadApp } from '../kit/device'
import { useSession } from '../session/use-session'
import { deactivateColorPicker } from '../store/color-picker'
import styles from './ColorPicker.module.css'
import { colorText } from './color-text'
import { stageRenderer } from './stage-renderer'

/** Stage units around the pointer that the loupe shows. */
const radius = 20
const samplingTime = 30

/** Lies over the stage while a colour is picked from it; the rest of the page is dimmed. */
export function ColorPicker() {
  const { vm, store } = useSession()
  const layer = useRef<HTMLDivElement>(null)
  const loupe = useRef<HTMLCanvasElement>(null)

  const sampleAt = ({ clientX, clientY }: { clientX: number; clientY: number }) => {
    const { left, top } = layer.current!.getBoundingClientRect()
    return stageRenderer(vm).extractColor(clientX - left, clientY - top, radius)
  }
  const take = (event: { clientX: number; clientY: number }) =>
    store.dispatch(deactivateColorPicker(colorText(sampleAt(event).color)))

  useEffect(() => {
    let pointer: PointerEvent | undefined
    const follow = (event: PointerEvent) => {
      pointer = event
    }
    // The picture may change under a resting pointer.
    const sampling = setInterval(() => {
      if (!pointer) return
      const canvas = loupe.current!
      const { left, top } = layer.current!.getBoundingClientRect()
      const { data, width, height, color } = sampleAt(pointer)
      canvas.width = width
      canvas.height = height
      canvas.getContext('2d')!.putImageData(new ImageData(new Uint8ClampedArray(data), width, height), 0, 0)
      canvas.style.left = `${pointer.clientX - left}px`
      canvas.style.top = `${pointer.clientY - top}px`
      canvas.style.borderColor = colorText(color)
      canvas.hidden = false
    }, samplingTime)
    addEventListener('pointermove', follow)
    return () => {
      clearInterval(sampling)
      removeEventListener('pointermove', follow)
    }
  }, [vm])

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
        <canvas ref={loupe} hidden className={styles.loupe} />
      </div>
    </>
  )
}
