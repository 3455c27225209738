import { Button } from './Button'
import styles from './ConfirmDialog.module.css'
import { IdeModal } from './IdeModal'
import { ModalHeader } from './ModalHeader'

interface ConfirmDialogProps {
  title: string
  message: string
  confirmText?: string
  hideCancel?: boolean
  /** What it confirms takes something away. */
  danger?: boolean
  onConfirm(): void
  onCancel(): void
  /** The cross in the corner, Escape, and a press beside the dialog. */
  onClose(): void
}

/** A question; whoever asks takes the dialog away in the callbacks. */
export function ConfirmDialog(props: ConfirmDialogProps) {
  const { title, message, confirmText, hideCancel, danger, onConfirm, onCancel, onClose } = props
  return (
    <IdeModal contentLabel={title} onRequestClose={onClose}>
      <ModalHeader title={title} onRequestClose={onClose} />
      <p className={styles.message}>{message}</p>
      <footer className={styles.buttons}>
        <Button danger={danger} onClick={onConfirm}>
          {confirmText || '确认'}
        </Button>
        {!hideCancel && (
          <Button quiet onClick={onCancel}>
            取消
          </Button>
        )}
      </footer>
    </IdeModal>
  )
}
