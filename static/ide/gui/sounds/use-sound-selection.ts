import { useLayoutEffect, useState } from 'react'
import { useMirroredSelection } from '../asset-list/use-mirrored-selection'
import { useSession } from '../session/use-session'

/** The selected place among the edited target's sounds: the first of another target, and never beyond the last. */
export function useSoundSelection(): [selected: number, select: (index: number) => void] {
  const { vm } = useSession()
  const [selected, select] = useState(0)
  const { editingTarget: target } = vm
  const last = Math.max(0, (target?.getSounds().length ?? 0) - 1)
  // First, since a mirrored IDE asks for a place right after it has turned to another target.
  useLayoutEffect(() => select(0), [target])
  useLayoutEffect(() => {
    if (selected > last) select(last)
  }, [selected, last])
  useMirroredSelection('soundIndex', selected, select)
  return [selected, select]
}
