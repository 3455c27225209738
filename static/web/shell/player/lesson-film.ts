import type { PausePoint, Question } from '#common/school/lesson'
import type { VideoItem } from './player-props'

/** How far the student has come with the lesson's video. */
export interface FilmPlace {
  /** Start of the lesson in milliseconds, followed by the course's id: too long for a number. */
  id?: string
  data?: VideoItem | null
  /** Second at which the video goes on. */
  currentTime?: number
  questionId?: number | null
  /** Furthest second that the student has reached. */
  limitTime?: number
  /** False when the video was left paused. */
  playStatus?: boolean
  end?: boolean
  /** The teacher has put it away until the lesson goes on. */
  putAway?: boolean
  /** Python classes only. */
  level?: number
}

/** The lesson's film, as the player shows it in class. Elsewhere there is none. */
export interface LessonFilm {
  /** The teacher has locked the controls. */
  readonly videoLock: boolean
  readonly inClass: boolean
  /** The page has a button for loading it anew. */
  readonly canRefresh: boolean
  readonly place: FilmPlace
  readonly deviceData: {
    /** Use of each core in percent. */
    cpu: { usage: number[] }
    /** Free memory in bytes; 0 where it can't be told. */
    memory: { free: number }
  }
  /** What speaks to the student meanwhile: films wait for it, and take the place of a voice note. */
  readonly voices: { readonly areHeard: boolean; endNote(): void; endAnnouncement(): void }
  /** What the film stops for there. */
  questionAt(point: PausePoint): Question | undefined
  setPlace(fields: FilmPlace): void
  /** Address of the downloaded copy of a video, or the address itself. */
  getLocalVideoUrl(address: string): string
}
