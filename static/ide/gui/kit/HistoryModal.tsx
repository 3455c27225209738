import { type ComponentProps, useEffect, useRef } from 'react'
import { IdeModal } from './IdeModal'

/** A dialog that the browser's way back closes. */
export function HistoryModal({ id, ...dialog }: ComponentProps<typeof IdeModal> & { id: string }) {
  const close = useRef(dialog.onRequestClose)
  close.current = dialog.onRequestClose

  useEffect(() => {
    const state = `modal-${id}`
    // A dialog closed by its own button leaves its entry behind, and the next one takes it over.
    if (history.state) history.replaceState(state, '')
    else history.pushState(state, '')
    const back = () => close.current()
    addEventListener('popstate', back)
    return () => removeEventListener('popstate', back)
  }, [])

  return <IdeModal {...dialog} />
}
