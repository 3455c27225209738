/*
 * Holds the canvas and the text box, makes the Painting that works on them and hands it to the
 * parent. It comes back as a prop, and only then do the wheel and the bars act on it. Wheel turns
 * become zoomAt or scroll, dragged bars become pan, and the bars take their place and length from
 * viewBounds in the store. When the component goes, it disposes of the painting it made.
 */
import { type RefObject, useEffect, useRef } from 'react'
import { ART_BOARD_HEIGHT, ART_BOARD_WIDTH, scrollbar } from '#ide/paint/board-view'
import { useSession } from '../session/use-session'
import { EyeDropper } from './EyeDropper'
import styles from './PaperCanvas.module.css'
import { usePaint } from './paint-state'
import { Painting } from './painting'

interface PaperCanvasProps {
  /** The canvas grows until this is full. */
  box: RefObject<HTMLDivElement | null>
  painting?: Painting
  onPainting(painting: Painting): void
}

/** The board, with bars that show how much of it is seen. */
export function PaperCanvas({ box, painting, onPainting }: PaperCanvasProps) {
  const { store } = useSession()
  const canvas = useRef<HTMLCanvasElement>(null)
  const textBox = useRef<HTMLTextAreaElement>(null)

  const takeColor = usePaint(paint => paint.changeColorToEyeDropper)

  // Once per mount, when React has filled the refs, that of the parent's box included.
  useEffect(() => {
    const made = new Painting(store, {
      canvas: canvas.current!,
      box: box.current!,
      textBox: textBox.current!,
    })
    onPainting(made)
    const observer = new ResizeObserver(() => made.followBox())
    observer.observe(box.current!)
    // The observer goes first, so that it cannot call followBox on a painting that is disposed of.
    return () => {
      observer.disconnect()
      made.dispose()
    }
  }, [])

  useEffect(() => {
    const area = canvas.current!.parentElement!
    const handleWheel = (event: WheelEvent) => {
      // Comes before the look at the painting, so the page stays still even while there is none.
      event.preventDefault()
      if (painting) turnWheel(painting, canvas.current!, event)
    }
    // React's own listener could not keep the page from scrolling.
    area.addEventListener('wheel', handleWheel, { passive: false })
    return () => area.removeEventListener('wheel', handleWheel)
  }, [painting])

  return (
    <div className={styles.frame}>
      <div className={styles.board}>
        {/* The stage shows pictures without the page's language, which would choose other letters. */}
        <canvas ref={canvas} lang="" />
        <textarea ref={textBox} hidden className={styles.text} lang="" spellCheck={false} aria-label="文字" />
        {takeColor && <EyeDropper onPick={takeColor} onEnd={() => painting!.pickColor(null)} />}
      </div>
      {painting && !takeColor && <Scrollbars painting={painting} />}
    </div>
  )
}

const lineHeight = 15

function turnWheel(painting: Painting, canvas: HTMLCanvasElement, event: WheelEvent): void {
  // Some browsers count in lines: 3 of them become 3 * 15 = 45 pixels. Deltas in any other mode
  // are taken as they are.
  const scale = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? lineHeight : 1
  const dx = event.deltaX * scale
  const dy = event.deltaY * scale
  // A pinch on a trackpad comes here too, since browsers send it as a wheel event with ctrlKey
  // set.
  if (event.ctrlKey || event.metaKey) {
    const { left, top } = canvas.getBoundingClientRect()
    // The point is counted from the canvas's corner, not the window's. A turn up with dy -100
    // gives 0.1, a turn down with 100 gives -0.1.
    painting.zoomAt({ x: event.clientX - left, y: event.clientY - top }, -dy / 1000)
  } else if (event.shiftKey && !dx) painting.scroll(dy, 0)
  else painting.scroll(dx, dy)
}

function Scrollbars({ painting }: { painting: Painting }) {
  const { x, y, width, height } = usePaint(paint => paint.viewBounds)
  const across = scrollbar(x, width, ART_BOARD_WIDTH)
  const down = scrollbar(y, height, ART_BOARD_HEIGHT)
  return (
    <>
      <Thumb
        className={styles.across}
        {...across}
        style={{ left: `${across.startPercent}%`, width: `${across.lengthPercent}%` }}
        onDrag={x => painting.pan(unitsPerPixel * x, 0)}
      />
      <Thumb
        className={styles.down}
        {...down}
        style={{ top: `${down.startPercent}%`, height: `${down.lengthPercent}%` }}
        onDrag={(_x, y) => painting.pan(0, unitsPerPixel * y)}
      />
    </>
  )
}

/** How fast the view follows a dragged bar. */
const unitsPerPixel = 2
/**
 * A hair below 100, so that a bar which misses its full length only by rounding still counts as
 * full.
 */
const whole = 100 - 1e-8

interface ThumbProps {
  className?: string
  lengthPercent: number
  style: object
  /** So many pixels further. */
  onDrag(x: number, y: number): void
}

function Thumb({ className, lengthPercent, style, onDrag }: ThumbProps) {
  // Older tablets do not tell how far the pointer has moved.
  const last = useRef({ clientX: 0, clientY: 0 })
  // Stays below the hook, which has to run in every render, also when there is no bar to show.
  if (lengthPercent >= whole) return null
  return (
    <div className={className}>
      <div
        style={style}
        // A browser gives a finger to what can be pressed, also when that only lies near.
        onClick={() => {}}
        onPointerDown={event => {
          // From now on moves come here even when the pointer leaves the bar, and the check in
          // onPointerMove tells a drag from mere hovering.
          event.currentTarget.setPointerCapture(event.pointerId)
          last.current = event
        }}
        onPointerMove={event => {
          if (!event.currentTarget.hasPointerCapture(event.pointerId)) return
          const { clientX, clientY } = last.current
          last.current = event
          // The distance since the last move, not since the press: going from 100 to 110 reports
          // 10, which Scrollbars turns into a pan by 20.
          onDrag(event.clientX - clientX, event.clientY - clientY)
        }}
      />
    </div>
  )
}
