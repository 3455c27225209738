import { canPaste, copySelection, flipSelection, pasteCopies } from '#ide/paint/selection'
import { curvePoints, sharpenPoints } from '#ide/paint/tools/reshape-tool'
import { CommandButton } from './CommandButton'
import styles from './PaintEditor.module.css'
import { usePaint } from './paint-state'
import type { Painting } from './painting'
import { SizeSlider } from './SizeSlider'

/** What can be set or done with the tool in the hand. */
export function ToolOptions({ painting }: { painting: Painting }) {
  const mode = usePaint(paint => paint.mode)
  return (
    <div className={styles.options}>
      {mode === 'SELECT' && <SelectOptions painting={painting} />}
      {mode === 'RESHAPE' && <ReshapeOptions painting={painting} />}
      {mode === 'BRUSH' && <SizeSlider label="画笔粗细" name="brushSize" painting={painting} />}
      {mode === 'ERASER' && <SizeSlider label="橡皮粗细" name="eraserSize" painting={painting} />}
    </div>
  )
}

function SelectOptions({ painting }: { painting: Painting }) {
  const nothing = usePaint(paint => !paint.selection.count)
  return (
    <div className={styles.row}>
      <CommandButton
        icon="copy"
        text="复制"
        disabled={nothing}
        onClick={() => {
          copySelection()
          painting.setSelectedItems()
        }}
      />
      <CommandButton
        icon="paste"
        text="粘贴"
        disabled={!canPaste()}
        onClick={() => painting.edit(pasteCopies)}
      />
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

function ReshapeOptions({ painting }: { painting: Painting }) {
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
