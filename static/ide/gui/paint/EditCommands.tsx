/*
 * Draws the row of buttons for undo, redo, grouping and stacking order. Undo and redo step through
 * the painting's history, while the others hand a function to its edit method. The paint state
 * decides which buttons are enabled, so they follow the selection and the format.
 */
import { groupSelection, type Order, orderSelection, ungroupSelection } from '#ide/paint/group-and-order'
import type { IconName } from '../kit/Icon'
import { CommandButton } from './CommandButton'
import styles from './PaintEditor.module.css'
import { shouldShowRedo, shouldShowUndo, usePaint } from './paint-state'
import type { Painting } from './painting'

/**
 * The order is both the argument for orderSelection and the React key, so each may stand here only
 * once.
 */
const orders: { order: Order; icon: IconName; text: string }[] = [
  { order: 'forward', icon: 'forward', text: '上移一层' },
  { order: 'backward', icon: 'backward', text: '下移一层' },
  { order: 'front', icon: 'toFront', text: '移到最前' },
  { order: 'back', icon: 'toBack', text: '移到最后' },
]

/** The commands that do not depend on the tool. */
export function EditCommands({ painting }: { painting: Painting }) {
  const [canUndo, canRedo] = [usePaint(shouldShowUndo), usePaint(shouldShowRedo)]
  // Grouping needs at least two selected items and ungrouping a group; the order buttons need a
  // selection and are off for bitmaps.
  const { count, isGroup } = usePaint(paint => paint.selection)
  const format = usePaint(paint => paint.format)
  return (
    <div className={styles.row}>
      <CommandButton icon="back" text="撤销" disabled={!canUndo} onClick={() => painting.step(-1)} />
      <CommandButton icon="redo" text="重做" disabled={!canRedo} onClick={() => painting.step(1)} />
      <CommandButton
        icon="group"
        text="组合"
        disabled={count < 2}
        onClick={() => painting.edit(groupSelection)}
      />
      <CommandButton
        icon="ungroup"
        text="取消组合"
        disabled={!isGroup}
        onClick={() => painting.edit(ungroupSelection)}
      />
      {orders.map(({ order, icon, text }) => (
        <CommandButton
          key={order}
          icon={icon}
          text={text}
          disabled={!count || format === 'BITMAP'}
          onClick={() => painting.edit(() => orderSelection(order))}
        />
      ))}
    </div>
  )
}
