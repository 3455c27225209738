import { useEffect, useRef } from 'react'
import { useSession } from './use-session'

/** What an open dialog holds for the project, if anything: whoever saves or leaves the project has it added first. */
export function useHeld(add: (() => Promise<void>) | false): void {
  const { held } = useSession().edits
  const newest = useRef(add)
  newest.current = add
  const isHeld = Boolean(add)
  useEffect(() => {
    if (!isHeld) return
    const addNewest = async () => {
      if (newest.current) await newest.current()
    }
    held.add(addNewest)
    return () => void held.delete(addNewest)
  }, [isHeld])
}
