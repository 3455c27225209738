import type { Component } from 'vue'

/** What waits while something above it has the student's attention. */
export type Waiting = 'film' | 'question' | 'workspace'

/** Something that a class page shows. Its place in the page's list is its height on the page. */
export interface Layer<Page = unknown> {
  component: Component
  /** Asked again whenever what it reads changes; without it the layer is always there. */
  shows?(page: Page): boolean
  /** A layer that is there before it can be seen says when it can; without it, as long as it is there. */
  covers?(page: Page): boolean
  props?(page: Page): object
  /** What the page does on its events. */
  // biome-ignore lint/suspicious/noExplicitAny: each event has arguments of its own
  events?(page: Page): Record<string, (...values: any[]) => unknown>

  /** What it is for those above it. Whoever is held can't be reached, and learns of it by `useHeld`. */
  is?: Waiting
  /** What waits below it, as long as it can be seen. */
  holds?: readonly Waiting[]
  /** It leaves the workspace free, and yet the student looks at it, and not at what the IDE shows. */
  liesInFront?(page: Page): boolean
  /** The student is to look at the workspace: what lies between goes away, and comes back as it was. */
  revealsWorkspace?: true
  /** Whether it fills the screen: what lies above it and holds nothing goes away meanwhile. */
  fills?(page: Page): boolean
  /** When it comes, the program that the student runs ends: it would go on where nobody can stop it. */
  endsProgram?: true
  /** It goes away while the student has a dialog of the IDE, or its stage alone: they cannot rise out of its frame. */
  makesWay?: true | ((page: Page) => boolean)
}

const isSeen = <Page>({ shows, covers }: Layer<Page>, page: Page): boolean =>
  (shows?.(page) ?? true) && (covers?.(page) ?? true)

export const programsEnd = <Page>(layers: readonly Layer<Page>[], page: Page): boolean =>
  layers.some(layer => layer.endsProgram && isSeen(layer, page))

/** Whether nothing lies between the student and the workspace, and the dialogs that it shows. */
export function reachesWorkspace<Page>(layers: readonly Layer<Page>[], page: Page): boolean {
  const above = layers.filter(layer => isSeen(layer, page))
  return (
    above.some(layer => layer.revealsWorkspace) ||
    !above.some(layer => layer.holds?.includes('workspace') || layer.liesInFront?.(page))
  )
}

/** What can be seen that lets this wait, lowest first. */
export const holdersOf = <Page>(waiting: Waiting, layers: readonly Layer<Page>[], page: Page) =>
  layers.filter(layer => layer.holds?.includes(waiting) && isSeen(layer, page))

/** Whether the student can neither see the workspace nor end what runs there. */
export function coversWorkspace<Page>(layers: readonly Layer<Page>[], page: Page): boolean {
  const top = holdersOf('workspace', layers, page).at(-1)
  return top !== undefined && !top.revealsWorkspace
}

/** The student is to see and do nothing else. */
export const everything: readonly Waiting[] = ['film', 'question', 'workspace']

export interface LayerState {
  held: boolean
  hidden: boolean
}

/** What the layers do to each other; in the order of the list, lowest first. */
export function layerStates<Page>(
  layers: readonly Layer<Page>[],
  page: Page,
  ideInFront: boolean,
): LayerState[] {
  const held = new Set<Waiting>()
  const full = layers.find(layer => layer.fills?.(page))
  let isRevealed = false
  let isAboveFull = full !== undefined
  const fromAbove = layers.toReversed().map(layer => {
    const { is, makesWay, holds = [], revealsWorkspace } = layer
    if (layer === full) isAboveFull = false
    const state = {
      held: is !== undefined && held.has(is),
      hidden:
        (isRevealed && is !== 'workspace') ||
        (isAboveFull && !holds.length) ||
        (ideInFront && (typeof makesWay === 'function' ? makesWay(page) : makesWay === true)),
    }
    if (isSeen(layer, page)) {
      for (const waiting of holds) held.add(waiting)
      isRevealed ||= revealsWorkspace === true
    }
    return state
  })
  return fromAbove.reverse()
}
