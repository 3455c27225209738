import { useLayoutEffect } from 'react'
import { hostPage } from '../page'

let covers = 0

function count(change: 1 | -1): void {
  covers += change
  hostPage.tavoIdeDialogs?.(covers > 0)
}

/** The component covers the page: what a host has laid over the IDE makes way for as long. */
export function usePageCover(): void {
  useLayoutEffect(() => {
    count(1)
    return () => count(-1)
  }, [])
}
