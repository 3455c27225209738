import type { PausePoint } from '#common/school/lesson'

/** What shows the film, while it stands on the page. */
export interface FilmPlayer {
  readonly videoDom: HTMLVideoElement | null
  /** Second of the film, and its length. */
  readonly nowTime: number
  readonly totalTime: number
  readonly isPlaying: boolean
  init(pauses?: PausePoint[]): Promise<void>
  play(): Promise<unknown>
  pause(hold?: boolean): void
  /** Lets go of its video. The next one is on its way. */
  close(): void
  setLimit(on: boolean, second?: number): void
  /** Resolves as soon as nothing else has the student's attention. */
  whenFree(): Promise<void>
}
