import type { IdeSession } from '../session/session'
import type { GuiState } from '../store/slices'
import { captureEvent, isCapturing, type SentEvent, startSending } from './capture'

/** One value of the screen's state that a watching host follows. */
export interface MirroredValue {
  /** Where it stands. Every change there is reported. */
  read?(gui: GuiState): unknown
  /** Is reported by what changes it instead. */
  told?: true
  /** Part of what a host gets first. */
  atStart?: true
  /** Takes over another IDE's value. `state` is all that came with it. */
  show(session: IdeSession, value: unknown, state: Record<string, unknown>): void
}

/** By the names that hosts know, in the order in which they are taken over. */
export type MirroredState = Readonly<Record<string, MirroredValue>>

/** From now on a host mirrors this page. It first gets the screen's state as it is now. */
export function startCapture(
  { vm, store, product }: IdeSession,
  take: (event: SentEvent) => void,
  milliseconds?: number,
): void {
  startSending(take, milliseconds)
  const gui = store.getState().scratchGui
  const first = Object.entries(product.mirroredState).filter(([, { atStart }]) => atStart)
  const data = Object.fromEntries(first.map(([key, { read }]) => [key, read!(gui)]))
  setTimeout(() => captureEvent(vm, null, { eventType: 'updateGui', data }))
}

/** Reports every change of the screen's state to a host that mirrors this page. */
export function followGuiState({ vm, store, product }: IdeSession): () => void {
  const rows = Object.entries(product.mirroredState)
  let last = store.getState().scratchGui
  return store.subscribe(() => {
    const [before, now] = [last, store.getState().scratchGui]
    last = now
    if (before === now || !isCapturing()) return
    const changed = rows.filter(([, { read, told }]) => read && !told && read(now) !== read(before))
    if (changed.length === 0) return
    const data = Object.fromEntries(changed.map(([key, { read }]) => [key, read!(now)]))
    captureEvent(vm, null, { eventType: 'updateGui', data })
  })
}

/** Takes over what another IDE has reported of its screen. */
export function showGuiState(session: IdeSession, state: Record<string, unknown>): void {
  for (const [key, { show }] of Object.entries(session.product.mirroredState))
    if (Object.hasOwn(state, key)) show(session, state[key], state)
}
