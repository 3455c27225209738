import { type ReactNode, useState } from 'react'
import { ConfirmDialog } from '../kit/ConfirmDialog'

interface Question {
  title?: string
  message: string
  confirmText?: string
  hideCancel?: boolean
  danger?: boolean
  onConfirm?(): void
}

export type Ask = (question: Question) => void

/** The one question that a menu bar asks at a time. It closes before its answer is carried out. */
export function useQuestion(): { question: ReactNode; ask: Ask } {
  const [asked, ask] = useState<Question>()
  const close = () => ask(undefined)
  const confirm = () => {
    close()
    asked?.onConfirm?.()
  }
  const question = asked && (
    <ConfirmDialog
      title={asked.title ?? '提示'}
      message={asked.message}
      confirmText={asked.confirmText}
      hideCancel={asked.hideCancel}
      danger={asked.danger}
      onConfirm={confirm}
      onCancel={close}
      onClose={close}
    />
  )
  return { question, ask }
}
