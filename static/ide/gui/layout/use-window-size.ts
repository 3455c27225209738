import { useSyncExternalStore } from 'react'

function follow(changed: () => void) {
  addEventListener('resize', changed)
  return () => removeEventListener('resize', changed)
}

/** Draws the component again whenever the window has another size. */
export function useWindowSize(): { innerWidth: number; innerHeight: number } {
  return {
    innerWidth: useSyncExternalStore(follow, () => window.innerWidth),
    innerHeight: useSyncExternalStore(follow, () => window.innerHeight),
  }
}
