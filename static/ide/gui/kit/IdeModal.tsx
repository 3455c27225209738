import { type ReactNode, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import frame from '#common/ui/frame.module.css'
import { takeKeys } from '#common/ui/takes-keys'
import { composes } from '#common/ui/typing'
import styles from './IdeModal.module.css'
import { keepInside } from './keep-inside'
import { usePageCover } from './use-page-cover'

interface IdeModalProps {
  /** Read out by screen readers; the frame shows no title. */
  contentLabel: string
  /** The student presses Escape, or presses and lets go beside the dialog. The dialog never closes by itself. */
  onRequestClose(): void
  /** Takes it away unasked; the same as `onRequestClose` unless told otherwise. */
  onDismiss?(): void
  /** Takes four fifths of the window. */
  fixed?: boolean
  /** Lies under ordinary dialogs, which can then be opened from it. */
  custom?: boolean
  /** The student works in it: no key gives an answer there. */
  workplace?: boolean
  children: ReactNode
}

/** Open dialogs, the topmost last. */
const open: { dismiss(): void }[] = []

const waiting: (() => void)[] = []

/** Until the student has no dialog open. */
export async function noDialog(): Promise<void> {
  while (open.length) await new Promise<void>(done => waiting.push(done))
}

/** Takes all dialogs away: what they are about goes. */
export function dismissDialogs(): void {
  for (const dialog of open.toReversed()) dialog.dismiss()
}

/** A dialog that is open for as long as the component is there. */
export function IdeModal(props: IdeModalProps) {
  const { contentLabel, onRequestClose, fixed, custom, workplace, children } = props
  const dialog = useRef<HTMLDivElement>(null)
  // By the first effect a field of the dialog may have the keyboard already.
  const [focused] = useState(() => document.activeElement)
  const now = useRef(props)
  now.current = props
  const pressedBeside = useRef(false)
  usePageCover()

  useEffect(() => {
    const own = {
      dismiss() {
        const { onRequestClose, onDismiss = onRequestClose } = now.current
        onDismiss()
      },
    }
    open.push(own)
    keepPageStill()
    const giveBack = takeKeys(dialog.current!, focused)
    const pressEscape = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !composes(event) && open.at(-1) === own) now.current.onRequestClose()
    }
    document.addEventListener('keydown', pressEscape)
    return () => {
      document.removeEventListener('keydown', pressEscape)
      open.splice(open.indexOf(own), 1)
      keepPageStill()
      giveBack()
      if (!open.length) for (const done of waiting.splice(0)) done()
    }
  }, [])

  return createPortal(
    <div
      className={`${styles.overlay} ${custom ? styles.custom : ''}`}
      {...keepInside}
      onPointerDown={event => {
        event.stopPropagation()
        pressedBeside.current = event.target === event.currentTarget
      }}
      onClick={event => {
        event.stopPropagation()
        // A stroke that begins in the dialog and slips out of it ends in a click here, too.
        if (event.target === event.currentTarget && pressedBeside.current) onRequestClose()
      }}
    >
      <div
        ref={dialog}
        role="dialog"
        data-workplace={workplace}
        aria-modal
        aria-label={contentLabel}
        tabIndex={-1}
        className={`${frame.frame} ${styles.content} ${fixed ? styles.fixed : ''}`}
      >
        {children}
      </div>
    </div>,
    document.body,
  )
}

/** Under a dialog nothing of the page can be focused or pressed. */
function keepPageStill() {
  document.getElementById('app')?.toggleAttribute('inert', open.length > 0)
}
