import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { captureEvent } from '../mirror/capture'
import { useSession } from '../session/use-session'
import { setCostumeIndex } from '../store/select-index'
import { useGui } from '../store/store'

/**
 * The selected place among the edited target's costumes. It turns to the costume that the target wears whenever there
 * is another list, or one more or less in it: what adds or deletes need not select.
 */
export function useCostumeSelection(): [selected: number, select: (index: number) => void] {
  const { vm, store } = useSession()
  const target = useGui(({ targets }) => targets.sprites[targets.editingTarget ?? ''] ?? targets.stage)
  const requested = useGui(gui => gui.selectIndex.costumeIndex)
  const [selected, select] = useState(target.currentCostume ?? 0)

  useLayoutEffect(() => {
    if (requested < 0) return
    select(requested)
    store.dispatch(setCostumeIndex(-1))
  }, [requested, store])

  const followed = useRef(target)
  useLayoutEffect(() => {
    const { costumes, costumeCount } = followed.current
    followed.current = target
    if (target.costumes && (target.costumes !== costumes || target.costumeCount !== costumeCount))
      select(target.currentCostume)
  }, [target])

  const reported = useRef(selected)
  useEffect(() => {
    if (reported.current === selected || !vm.editingTarget) return
    reported.current = selected
    const data = { targetId: vm.editingTarget.id, costumeIndex: selected }
    captureEvent(vm, null, { eventType: 'updateCostumeIndex', data })
  }, [selected, vm])

  return [selected, select]
}
