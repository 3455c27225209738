import { useEffect, useLayoutEffect, useRef } from 'react'
import { costumeAtRest } from '#ide/vm/run-start-state'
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
    const { editingTarget: target } = vm
    if (reported.current === selected || !target) return
    reported.current = selected
    // What a program has put on is selected there, too, but after the next stop nobody wears it.
    const isPassing =
      kind === 'costumeIndex' && selected === target.currentCostume && selected !== costumeAtRest(target)
    captureEvent(
      vm,
      null,
      isPassing
        ? { eventType: 'updateGui', data: { [kind]: selected } }
        : { eventType, data: { targetId: target.id, [kind]: selected } },
    )
  }, [selected, vm])
}
