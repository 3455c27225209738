import { useLayoutEffect, useRef } from 'react'
import type { Held } from './unsaved-edits'
import { useSession } from './use-session'

/**
 * What an open dialog holds for the project, if anything: whoever saves or leaves the project has it added first, and
 * copies for this computer have it, too.
 * @param value another one whenever it has changed
 */
export function useHeld<Value>(
  value: Value | null,
  held: { [Name in keyof Held]: (value: Value) => ReturnType<Held[Name]> },
): void {
  const { hold } = useSession().edits
  const newest = useRef(held)
  newest.current = held
  useLayoutEffect(() => {
    if (value === null) return
    return hold({ add: () => newest.current.add(value), addition: () => newest.current.addition(value) })
  }, [value])
}
