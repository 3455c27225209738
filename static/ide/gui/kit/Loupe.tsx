import { useEffect, useRef } from 'react'
import styles from './Loupe.module.css'

export interface Sample {
  /** What lies around the pointer. */
  pixels: ImageData
  /** The colour in the middle, in CSS. */
  color: string
}

interface LoupeProps {
  /** Nothing where there is no colour to take, which hides the loupe. The same sample again is not drawn anew. */
  sampleAt(pointer: { clientX: number; clientY: number }): Sample | undefined
}

const samplingTime = 30

/** Follows the pointer over the box that it stands in, and shows its surroundings enlarged. */
export function Loupe({ sampleAt }: LoupeProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const sampling = useRef(sampleAt)
  sampling.current = sampleAt

  useEffect(() => {
    let pointer: PointerEvent | undefined
    let shown: Sample | undefined
    const follow = (event: PointerEvent) => {
      pointer = event
    }
    // The picture may change under a resting pointer.
    const timer = setInterval(() => {
      const sample = pointer && sampling.current(pointer)
      if (sample === shown) return
      shown = sample
      const loupe = canvas.current!
      loupe.hidden = !sample
      if (!sample) return
      const { left, top } = loupe.parentElement!.getBoundingClientRect()
      loupe.width = sample.pixels.width
      loupe.height = sample.pixels.height
      loupe.getContext('2d')!.putImageData(sample.pixels, 0, 0)
      loupe.style.left = `${pointer!.clientX - left}px`
      loupe.style.top = `${pointer!.clientY - top}px`
      loupe.style.borderColor = sample.color
    }, samplingTime)
    addEventListener('pointermove', follow)
    return () => {
      clearInterval(timer)
      removeEventListener('pointermove', follow)
    }
  }, [])

  return <canvas ref={canvas} hidden className={styles.loupe} />
}
