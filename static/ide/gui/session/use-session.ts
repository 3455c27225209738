/*
 * Hands the session down the React tree by context, and turns its layers into state that renders a
 * component again when they change.
 */
import { createContext, useContext, useSyncExternalStore } from 'react'
import type { LayerState } from './layers'
import type { IdeSession } from './session'

export const SessionContext = createContext<IdeSession | null>(null)

/** `const { vm, store, loadNewProject } = useSession()` in any component of the IDE. */
export function useSession(): IdeSession {
  const session = useContext(SessionContext)
  // Null is the context's default, met where no provider stands above.
  if (!session) throw new Error('This component stands outside the IDE')
  return session
}

export function useLayers(): LayerState {
  const { layers } = useSession()
  return useSyncExternalStore(layers.subscribe, layers.get)
}
