/*
 * Shows the edited sprite's name, place, size, direction and visibility, and sends each edit to
 * the VM. `SpriteInfo` reads the sprite from the store and rounds its numbers; `SpriteFields`
 * draws them and is skipped while they stay the same. Edits do not change the store from here:
 * they go to the VM, and the row shows whatever the store holds afterwards. The row also publishes
 * its height as a CSS variable on the document.
 */
import { memo, useLayoutEffect, useRef } from 'react'
import { useIntl } from 'react-intl'
import type { RotationStyle } from '#ide/vm/drawable-target'
import { BufferedField } from '../kit/BufferedField'
import { iPadApp } from '../kit/device'
import { Icon } from '../kit/Icon'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import { DirectionPicker } from './DirectionPicker'
import { KeypadField } from './KeypadField'
import styles from './SpriteInfo.module.css'

/** What the student reads and edits of the selected sprite. */
export function SpriteInfo() {
  const selectedId = useGui(gui => gui.targets.editingTarget) ?? ''
  // Undefined for the stage, which closes the whole row.
  const sprite = useGui(gui => gui.targets.sprites[selectedId])
  // Rounding spares redraws as well: a sprite gliding from 10.1 to 10.4 gives x = 10 both times.
  // The object is new each time, but it is spread into plain values, which `memo` compares one by
  // one.
  const info = sprite && {
    name: sprite.name,
    x: Math.round(sprite.x),
    y: Math.round(sprite.y),
    size: Math.round(sprite.size),
    direction: Math.round(sprite.direction),
    rotationStyle: sprite.rotationStyle,
    visible: sprite.visible,
    isLock: sprite.isLock,
  }
  return <SpriteFields spriteId={selectedId} disabled={!sprite} {...info} />
}

interface SpriteFieldsProps {
  /** What is being typed belongs to this sprite and goes with it. */
  spriteId: string
  /** No sprite is selected, and all values are missing. */
  disabled: boolean
  name?: string
  /**
   * The numbers are whole here, for showing only; the sprite's own may have fractions.
   */
  x?: number
  y?: number
  size?: number
  direction?: number
  rotationStyle?: RotationStyle
  visible?: boolean
  /**
   * Closes the fields as a missing sprite does, but their values still show.
   */
  isLock?: boolean
}

/**
 * Applied when an edit is sent, not to the value shown.
 */
const smallestSize = 3

/**
 * The row of fields, of which each edit posts one value. It is drawn again only when one of its values has changed: the
 * sprites change at every step.
 */
const SpriteFields = memo(function SpriteFields(props: SpriteFieldsProps) {
  const { spriteId, disabled, visible, isLock } = props
  const { vm } = useSession()
  const intl = useIntl()
  // For the stage and for a locked sprite; every field, the eye and the direction's popover follow
  // it.
  const closed = disabled || isLock === true
  // One description for both kinds of field: the keypad fields of the iPad app and the plain ones
  // elsewhere. `type` also tells the keypad which popover is its own.
  const numbers = [
    {
      type: 'x',
      label: 'x:',
      value: props.x,
      // `goesOn` is passed on as it comes, so that the VM can tell a continued edit from a new
      // one.
      onChange: (x: number, goesOn?: boolean) => vm.postSpriteInfo({ x }, goesOn),
    },
    {
      type: 'y',
      label: 'y:',
      value: props.y,
      onChange: (y: number, goesOn?: boolean) => vm.postSpriteInfo({ y }, goesOn),
    },
    {
      type: 'size',
      label: '大小:',
      value: props.size,
      // A typed -40 is sent as 3, while 3.5 stays 3.5.
      onChange: (size: number, goesOn?: boolean) =>
        vm.postSpriteInfo({ size: Math.max(size, smallestSize) }, goesOn),
    },
  ] as const
  const row = useRef<HTMLDivElement>(null)
  // The function that comes back from `tellHeight` is the effect's cleanup, so the observer ends
  // with the row.
  useLayoutEffect(() => tellHeight(row.current!), [])

  return (
    <div ref={row} className={styles.row}>
      <div className={styles.name}>
        <BufferedField
          key={spriteId}
          kind="text"
          placeholder={intl.formatMessage({
            id: 'gui.SpriteInfo.spritePlaceholder',
            defaultMessage: 'Name',
          })}
          value={props.name ?? '背景'}
          disabled={closed}
          onSubmit={(name: string) => vm.renameSprite(spriteId, name)}
        />
        {!disabled && (
          <button
            type="button"
            data-toggles
            aria-label={visible ? '隐藏角色' : '显示角色'}
            disabled={closed}
            onClick={() => vm.postSpriteInfo({ visible: !visible })}
          >
            <Icon name={visible ? 'eye' : 'eyeShut'} />
          </button>
        )}
      </div>
      {numbers.map(({ type, label, value = '', onChange }) =>
        iPadApp ? (
          <KeypadField
            key={type}
            popoverType={type}
            value={value}
            disabled={closed}
            onChangeValue={onChange}
          />
        ) : (
          <label key={`${type} ${spriteId}`}>
            {label}
            <BufferedField kind="number" value={value} disabled={closed} onSubmit={onChange} />
          </label>
        ),
      )}
      <DirectionPicker
        spriteId={spriteId}
        direction={props.direction}
        rotationStyle={props.rotationStyle}
        disabled={closed}
        onChangeDirection={(direction, goesOn) => vm.postSpriteInfo({ direction }, goesOn)}
        onChangeRotationStyle={rotationStyle => vm.postSpriteInfo({ rotationStyle })}
      />
    </div>
  )
})

/** The buttons for the blocks' size stand above the row, which has more lines where there is little room. */
function tellHeight(row: HTMLElement): () => void {
  // Goes on the root element, where styles outside the row can read it. `offsetHeight` includes
  // padding and border.
  const observer = new ResizeObserver(() =>
    document.documentElement.style.setProperty('--sprite-info-height', `${row.offsetHeight}px`),
  )
  // An observer reports once when it begins, so the variable is set without waiting for a change
  // of size.
  observer.observe(row)
  return () => observer.disconnect()
}
