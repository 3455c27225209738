import { useEffect, useLayoutEffect, useRef } from 'react'
import { captureEvent } from '../mirror/capture'
import { useSession } from '../session/use-session'
import { setCostumeIndex, setSoundIndex } from '../store/select-index'
import { useGui } from '../store/store'

const kinds = {
  costumeIndex: { request: setCostumeIndex, eventType: 'updateCostumeIndex' },
  soundIndex: { request: setSoundIndex, eventType: 'updateSoundIndex' },
}

/** Selects the place that a mirrored IDE asks for, and tells a watching host of every other place. */
export function useMirroredSelection(
  kind: keyof typeof kinds,
  selected: number,
  select: (index: number) => void,
): void {
  const { vm, store } = useSession()
  const { request, eventType } = kinds[kind]
  const requested = useGui(gui => gui.selectIndex[kind])

  useLayoutEffect(() => {
    if (requested < 0) return
    select(requested)
    store.dispatch(request(-1))
  }, [requested, store])

  const reported = useRef(selected)
  useEffect(() => {
    if (reported.current === selected || !vm.editingTarget) return
    reported.current = selected
    captureEvent(vm, null, { eventType, data: { targetId: vm.editingTarget.id, [kind]: selected } })
  }, [selected, vm])
}
