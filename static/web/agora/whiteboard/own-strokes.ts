import type { BoardEntry } from '#common/school/slide-board'
import { renewed } from './read-strokes'

export type SlideLists = Record<number, BoardEntry[]>

/**
 * What the student has drawn on each slide, here and at the class server. The server's lists count only when they were
 * asked for after the newest stroke had left.
 */
export class OwnStrokes {
  #slides: SlideLists = {}
  /** The server has told what the student had drawn before. */
  #known = false
  #waits = true
  readonly #changed = new Set<number>()
  readonly #unsent = new Set<number>()
  /** Questions without an answer, and how many of them are older than the newest stroke that has left. */
  #asked = 0
  #outdated = 0

  of(slide: number): BoardEntry[] {
    return this.#slides[slide] ?? []
  }

  change(slide: number, entries: BoardEntry[]): void {
    this.#slides[slide] = entries
    this.#changed.add(slide)
    this.#unsent.add(slide)
  }

  /** What has to leave now. A list goes whole, so it waits for the earlier strokes. */
  takeUnsent(): [slide: number, entries: BoardEntry[]][] {
    if ((!this.#known && this.#waits) || !this.#unsent.size) return []
    const slides = [...this.#unsent]
    this.#unsent.clear()
    this.#outdated = this.#asked
    return slides.map(slide => [slide, this.of(slide)])
  }

  ask(): void {
    this.#asked++
  }

  /** The server does not tell what was drawn before: what is drawn now must not wait for ever. */
  stopWaiting(): void {
    this.#waits = false
  }

  answer(lists: SlideLists): void {
    this.#asked = Math.max(0, this.#asked - 1)
    const isOutdated = this.#outdated > 0
    if (isOutdated) this.#outdated--
    if (!this.#known) {
      for (const slide of this.#changed) {
        lists[slide] = joined(lists[slide] ?? [], this.of(slide))
        this.#unsent.add(slide)
      }
      this.#known = true
    } else if (isOutdated || this.#unsent.size) return
    for (const slide of Object.keys(lists).map(Number)) lists[slide] = renewed(this.of(slide), lists[slide]!)
    this.#slides = lists
  }

  /** What was on its way may be gone, and the answers with it. */
  lose(): void {
    this.#asked = this.#outdated = 0
    for (const slide of this.#changed) this.#unsent.add(slide)
  }
}

/** The later entries behind the earlier ones, where they may stand already. */
function joined(earlier: BoardEntry[], later: BoardEntry[]): BoardEntry[] {
  const end = later.length ? earlier.slice(-later.length) : []
  return JSON.stringify(end) === JSON.stringify(later) ? earlier : [...earlier, ...later]
}
