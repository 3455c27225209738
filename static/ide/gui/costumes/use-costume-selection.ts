import { useLayoutEffect, useRef, useState } from 'react'
import { useMirroredSelection } from '../asset-list/use-mirrored-selection'
import { useGui } from '../store/store'

/**
 * The selected place among the edited target's costumes. It turns to the costume that the target wears whenever there
 * is another list, or one more or less in it: what adds or deletes need not select.
 */
export function useCostumeSelection(): [selected: number, select: (index: number) => void] {
  const target = useGui(({ targets }) => targets.sprites[targets.editingTarget ?? ''] ?? targets.stage)
  const [selected, select] = useState(target.currentCostume ?? 0)
  useMirroredSelection('costumeIndex', selected, select)

  const followed = useRef(target)
  useLayoutEffect(() => {
    const { costumes, costumeCount } = followed.current
    followed.current = target
    if (target.costumes && (target.costumes !== costumes || target.costumeCount !== costumeCount))
      select(target.currentCostume)
  }, [target])

  return [selected, select]
}
