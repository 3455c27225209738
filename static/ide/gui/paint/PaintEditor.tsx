/*
 * Lays out the name field, the tools and the save button beside the canvas, and turns keys and
 * presses anywhere in the document into calls on the painting. PaperCanvas makes the painting and
 * passes it up through onPainting; the parent hands it back as a prop, so the first render goes
 * without one. The editing controls wait longer, until the undo state has its first step, while
 * the save and zoom buttons are there from the start.
 */
import { useEffect, useRef } from 'react'
import { takesText } from '#common/ui/typing'
import type { PaintFormat } from '#ide/paint/formats'
import { BufferedField } from '../kit/BufferedField'
import { Button } from '../kit/Button'
import { Icon } from '../kit/Icon'
import { ColorControls } from './ColorControls'
import { CommandButton } from './CommandButton'
import { EditCommands } from './EditCommands'
import styles from './PaintEditor.module.css'
import { PaperCanvas } from './PaperCanvas'
import { usePaint } from './paint-state'
import type { Painting } from './painting'
import { ToolButtons } from './ToolButtons'
import { ToolOptions } from './ToolOptions'

interface PaintEditorProps {
  /** The costume's name. */
  name: string
  /**
   * Undefined until PaperCanvas has mounted and reported the one it made.
   */
  painting?: Painting
  /** Another dialog lies on top. */
  isCovered: boolean
  /** The drawing is on its way into the project. */
  isClosing: boolean
  /** The canvas is there. */
  onPainting(painting: Painting): void
  onUpdateName(name: string): void
  onConvert(format: PaintFormat): void
  onOpenLibrary(): void
  onRequestClose(): void
}

/** The board with its tools at the left. */
export function PaintEditor(props: PaintEditorProps) {
  const { name, painting, isCovered, isClosing, onRequestClose } = props
  const canvasBox = useRef<HTMLDivElement>(null)
  // True from 0 on, the step of the drawing as it was opened; at -1 there is nothing yet that a
  // tool could change.
  const canPaint = usePaint(paint => paint.undoState.pointer >= 0)
  const format = usePaint(paint => paint.format)

  useEffect(() => {
    // Under another dialog, keys and presses meant for that one must not delete, undo or finish
    // anything here.
    if (!painting || isCovered) return
    const pressKey = (event: KeyboardEvent) => {
      const { key, code, shiftKey } = event
      // In a field that takes text these keys edit the text: Backspace in the name must not delete
      // a shape.
      if (takesText(event.target as HTMLElement)) return
      if (['Delete', 'Backspace'].includes(key)) painting.deleteSelected()
      // Ctrl or Cmd with Z gives -1, one step back; with Y, or with Shift and Z, it gives 1. The
      // code names the key's place, so Shift does not change it.
      if ((event.ctrlKey || event.metaKey) && ['KeyZ', 'KeyY'].includes(code))
        painting.step(code === 'KeyY' || shiftKey ? 1 : -1)
    }
    const press = ({ target }: Event) => {
      // The first child is the frame of PaperCanvas, with the board and its bars. A press outside
      // it, also on the buttons below the board, calls finish before the click of that button
      // arrives.
      if (!canvasBox.current!.firstElementChild!.contains(target as Node)) painting.finish()
    }
    document.addEventListener('keydown', pressKey)
    // In the capturing phase: the dialog keeps presses to itself.
    document.addEventListener('pointerdown', press, true)
    // The third argument has to be repeated: a capturing listener is not removed without it, and
    // would go on calling an old painting.
    return () => {
      document.removeEventListener('keydown', pressKey)
      document.removeEventListener('pointerdown', press, true)
    }
  }, [painting, isCovered])

  return (
    <div className={styles.editor} dir="ltr">
      <div className={styles.tools}>
        <BufferedField
          kind="text"
          value={name}
          aria-label="名字"
          className={styles.name}
          onSubmit={props.onUpdateName}
        />
        {painting && canPaint && (
          <>
            <EditCommands painting={painting} />
            <ColorControls painting={painting} />
            <ToolOptions painting={painting} />
            <ToolButtons painting={painting} />
          </>
        )}
        <Button className={styles.save} disabled={isClosing} onClick={onRequestClose}>
          {isClosing ? '保存中...' : '保存'}
        </Button>
      </div>
      <div ref={canvasBox} className={styles.canvasBox}>
        <PaperCanvas box={canvasBox} painting={painting} onPainting={props.onPainting} />
        <div className={styles.buttons}>
          {canPaint && (
            <>
              <Button quiet className={styles.action} onClick={props.onOpenLibrary}>
                <Icon name="image" size={18} />
                添加素材
              </Button>
              {format === 'VECTOR' ? (
                <Button
                  quiet
                  data-toggles
                  className={styles.action}
                  onClick={() => props.onConvert('BITMAP')}
                >
                  转换为位图
                </Button>
              ) : (
                <Button
                  quiet
                  data-toggles
                  className={styles.action}
                  onClick={() => props.onConvert('VECTOR')}
                >
                  转换为矢量图
                </Button>
              )}
            </>
          )}
          <span className={styles.zoom}>
            <CommandButton icon="zoomOut" text="缩小" onClick={() => painting?.zoom(-1)} />
            <CommandButton icon="wholePage" text="显示全部" onClick={() => painting?.zoom(0)} />
            <CommandButton icon="zoomIn" text="放大" onClick={() => painting?.zoom(1)} />
          </span>
        </div>
      </div>
    </div>
  )
}
