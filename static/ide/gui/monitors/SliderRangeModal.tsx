/*
 * Asks for the bounds of a slider. Both are kept as drafts here, and the caller hears of them only
 * on confirming. Each field takes a value only if the minimum stays at or below the maximum.
 */
import { useState } from 'react'
import { BufferedField } from '../kit/BufferedField'
import { Button } from '../kit/Button'
import { IdeModal } from '../kit/IdeModal'
import { ModalHeader } from '../kit/ModalHeader'
import styles from './SliderRangeModal.module.css'

interface SliderRangeModalProps {
  min: number
  max: number
  onConfirm(min: number, max: number): void
  onCancel(): void
}

export function SliderRangeModal({ onConfirm, onCancel, ...range }: SliderRangeModalProps) {
  // The given range only starts the drafts. From 0 to 100, a minimum of 120 is refused until the
  // maximum has been raised, while 100 is accepted, as equal bounds are allowed.
  const [min, setMin] = useState(range.min)
  const [max, setMax] = useState(range.max)
  const title = '滑杆数值范围'
  return (
    <IdeModal contentLabel={title} onRequestClose={onCancel}>
      <ModalHeader title={title} onRequestClose={onCancel} />
      <div className={styles.bounds}>
        <label>
          最小值:
          <BufferedField
            kind="number"
            autoFocus
            value={min}
            onSubmit={value => value <= max && setMin(value)}
          />
        </label>
        <label>
          最大值:
          <BufferedField kind="number" value={max} onSubmit={value => value >= min && setMax(value)} />
        </label>
      </div>
      <footer className={styles.buttons}>
        <Button onClick={() => onConfirm(min, max)}>确定</Button>
        <Button quiet onClick={onCancel}>
          取消
        </Button>
      </footer>
    </IdeModal>
  )
}
