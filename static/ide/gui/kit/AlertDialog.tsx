import styles from './AlertDialog.module.css'
import { Button } from './Button'
import { Body, Header, Left, Right, Title } from './HeaderBar'
import { IdeModal } from './IdeModal'

interface AlertDialogProps {
  title?: string
  message: string
  confirmText?: string
  onConfirm(): void
  /** Escape, or a click beside the dialog; the same as `onConfirm` unless told otherwise. */
  onRequestClose?(): void
  /** Hears each click on the message. */
  showSecret?(): void
}

/** A message that the student has to acknowledge. */
export function AlertDialog({
  title,
  message,
  confirmText,
  onConfirm,
  onRequestClose = onConfirm,
  showSecret,
}: AlertDialogProps) {
  const heading = title || '提示'
  return (
    <IdeModal contentLabel={heading} onRequestClose={onRequestClose} onDismiss={onConfirm}>
      <Header>
        <Left />
        <Body>
          <Title>{heading}</Title>
        </Body>
        <Right />
      </Header>
      <div className={styles.body}>
        <p onClick={showSecret}>{message}</p>
        <Button onClick={onConfirm}>{confirmText || '确定'}</Button>
      </div>
    </IdeModal>
  )
}
