/*
 * Shows the controls of the current tool, found by its mode in a table. Sizes go through
 * SizeSlider; the other controls call the painting, with choose for a setting and edit for a
 * change that a function of the paint modules makes. Buttons that need a selection are disabled
 * while its count in the store is 0.
 */
import type { ComponentType } from 'react'
import { canPaste, copySelection, flipSelection } from '#ide/paint/selection'
import { curvePoints, sharpenPoints } from '#ide/paint/tools/reshape-tool'
import type { ToolMode } from '#ide/paint/tools/tools'
import { CommandButton } from './CommandButton'
import styles from './PaintEditor.module.css'
import { usePaint } from './paint-state'
import type { Painting } from './painting'
import { SizeSlider } from './SizeSlider'

interface OptionsProps {
  painting: Painting
}

/**
 * This and the next two are constants and must stand above the table, which reads them as it is
 * built. The option functions below it are hoisted, so they may come later.
 */
const brushSize = ({ painting }: OptionsProps) => (
  <SizeSlider label="画笔粗细" name="brushSize" painting={painting} />
)
const eraserSize = ({ painting }: OptionsProps) => (
  <SizeSlider label="橡皮粗细" name="eraserSize" painting={painting} />
)
const lineWidth = ({ painting }: OptionsProps) => (
  <SizeSlider label="线条粗细" name="strokeWidth" painting={painting} />
)

/** What can be set or done with the tool in the hand. */
const options: Partial<Record<ToolMode, ComponentType<OptionsProps>>> = {
  SELECT: SelectOptions,
  RESHAPE: ReshapeOptions,
  BRUSH: brushSize,
  ERASER: eraserSize,
  BIT_SELECT: SelectOptions,
  BIT_BRUSH: brushSize,
  BIT_ERASER: eraserSize,
  BIT_LINE: lineWidth,
  BIT_OVAL: FillingOptions,
  BIT_RECT: FillingOptions,
}

export function ToolOptions({ painting }: OptionsProps) {
  // The capital letter is needed, as JSX takes a small one for an HTML tag. Modes without an
  // entry, such as FILL or LINE, give undefined and leave the box empty.
  const Options = options[usePaint(paint => paint.mode)]
  return <div className={styles.options}>{Options && <Options painting={painting} />}</div>
}

/**
 * Serves both BIT_OVAL and BIT_RECT, which therefore share one choice. The width can be set only
 * while the shape is hollow.
 */
function FillingOptions({ painting }: OptionsProps) {
  const isFilled = usePaint(paint => paint.settings.isFilled)
  return (
    <div className={styles.row}>
      <div className={styles.choice}>
        <button type="button" aria-pressed={isFilled} onClick={() => painting.choose({ isFilled: true })}>
          实心
        </button>
        <button type="button" aria-pressed={!isFilled} onClick={() => painting.choose({ isFilled: false })}>
          空心
        </button>
      </div>
      {!isFilled && <SizeSlider label="粗细" name="strokeWidth" painting={painting} />}
    </div>
  )
}

function SelectOptions({ painting }: OptionsProps) {
  // As a whole: it is a new one after a copy, too, from when on there is something to paste.
  const { count } = usePaint(paint => paint.selection)
  const nothing = !count
  return (
    <div className={styles.row}>
      <CommandButton
        icon="copy"
        text="复制"
        disabled={nothing}
        onClick={() => {
          copySelection()
          // Whether there is something to paste is not in the store, so the copy alone would
          // render nothing anew. The fresh selection object does, and canPaste is asked again.
          painting.setSelectedItems()
        }}
      />
      <CommandButton icon="paste" text="粘贴" disabled={!canPaste()} onClick={() => painting.paste()} />
      <CommandButton icon="trash" text="删除" disabled={nothing} onClick={() => painting.deleteSelected()} />
      <CommandButton
        icon="flip"
        text="左右翻转"
        disabled={nothing}
        onClick={() => painting.edit(() => flipSelection(true))}
      />
      <CommandButton
        icon="flip"
        text="上下翻转"
        turned
        disabled={nothing}
        onClick={() => painting.edit(() => flipSelection(false))}
      />
    </div>
  )
}

function ReshapeOptions({ painting }: OptionsProps) {
  // Picks a boolean, not the whole selection: nothing here depends on a copy, and a count that
  // goes from 1 to 2 need not render the buttons again.
  const nothing = usePaint(paint => !paint.selection.count)
  return (
    <div className={styles.row}>
      <CommandButton
        icon="curve"
        text="变圆滑"
        disabled={nothing}
        onClick={() => painting.edit(curvePoints)}
      />
      <CommandButton
        icon="sharp"
        text="变尖角"
        disabled={nothing}
        onClick={() => painting.edit(sharpenPoints)}
      />
      <CommandButton icon="trash" text="删除" disabled={nothing} onClick={() => painting.deleteSelected()} />
    </div>
  )
}
