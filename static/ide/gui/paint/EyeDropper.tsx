import { useEffect, useRef, useState } from 'react'
import { pictureOfView } from '#ide/paint/picture-of-view'
import { Loupe, type Sample } from '../kit/Loupe'
import styles from './PaperCanvas.module.css'
import { usePaint } from './paint-state'

/** Pixels around the pointer that the loupe shows. */
const radius = 10

interface EyeDropperProps {
  onPick(color: string): void
  /** A colour was taken, or none is wanted any more. */
  onEnd(): void
}

/** Lies over the board while a colour is taken from it: the next press takes it, wherever it is. */
export function EyeDropper(props: EyeDropperProps) {
  const layer = useRef<HTMLDivElement>(null)
  const [picture] = useState(pictureOfView)
  const last = useRef<{ x: number; y: number; sample: Sample }>(undefined)
  const viewBounds = usePaint(paint => paint.viewBounds)
  const startBounds = useRef(viewBounds)
  const handlers = useRef(props)
  handlers.current = props

  function sampleAt({ clientX, clientY }: { clientX: number; clientY: number }): Sample | undefined {
    const { left, top, width, height } = layer.current!.getBoundingClientRect()
    const x = Math.floor(((clientX - left) * picture.width) / width)
    const y = Math.floor(((clientY - top) * picture.height) / height)
    if (x < 0 || y < 0 || x >= picture.width || y >= picture.height) return undefined
    if (last.current?.x === x && last.current.y === y) return last.current.sample
    const context = picture.getContext('2d')!
    const [red, green, blue] = context.getImageData(x, y, 1, 1).data
    const color = `#${[red, green, blue].map(part => part!.toString(16).padStart(2, '0')).join('')}`
    const side = 2 * radius + 1
    const sample = { pixels: context.getImageData(x - radius, y - radius, side, side), color }
    last.current = { x, y, sample }
    return sample
  }

  // The picture no longer lies under the pointer as it is seen.
  useEffect(() => {
    if (viewBounds !== startBounds.current) handlers.current.onEnd()
  }, [viewBounds])

  useEffect(() => {
    const press = (event: PointerEvent) => {
      const sample = sampleAt(event)
      if (sample) handlers.current.onPick(sample.color)
      handlers.current.onEnd()
    }
    const pressKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return
      // The dialog stays open.
      event.stopPropagation()
      handlers.current.onEnd()
    }
    document.addEventListener('pointerdown', press, true)
    document.addEventListener('keydown', pressKey, true)
    return () => {
      document.removeEventListener('pointerdown', press, true)
      document.removeEventListener('keydown', pressKey, true)
    }
  }, [])

  return (
    <div ref={layer} className={styles.eyeDropper}>
      <Loupe sampleAt={sampleAt} />
    </div>
  )
}
