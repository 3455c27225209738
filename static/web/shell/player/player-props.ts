import type { EmitFn } from 'vue'
import type { PausePoint } from '#common/school/lesson'
import type { LessonFilm } from './lesson-film'

/** A video as the teacher sends it, and as it can be played again. */
export interface VideoItem {
  /** Only "VIDEO" is shown; a lesson's own records carry other types. */
  type: string
  name?: string
  cover_url?: string
  /** One of these tells where the video is. */
  hls_url?: string
  id?: number
  url?: string | null
  pauses?: PausePoint[] | null
}

export interface TimeReport {
  limitTime: number
  /** One second back: there a restored class goes on. */
  currentTime: number
  realCurrentTime: number
}

export interface PlayerProps {
  width?: string
  height?: string
  url?: string
  /** A video of the class, the explanation of a question, or any other. */
  type?: 'default' | 'classModel' | 'explainModel'
  /** Id by which the service gives a fresh address. */
  id?: string | number
  controls?: boolean
  /** Furthest second, in a class and in an explanation, or while a limit is switched on. */
  inputLimitTime?: number | null
  lesson?: LessonFilm
  /** Something else has the student's attention: the video waits, and plays on afterwards if it was to play. */
  held?: boolean
  /** Teacher and student talk: the video rests meanwhile, unless somebody plays it. */
  talks?: boolean
}

export interface PlayerEvents {
  'update:url': [address: string]
  play: [flag: boolean]
  pause: [flag: boolean, manual: boolean]
  timeupdate: [report: TimeReport]
  ended: []
  /** The video cannot be played, and the student does not want to try again. */
  givenUp: []
  /** The media element itself has stopped or started, whatever the cause. */
  elementPause: []
  elementPlay: []
  /** The player fills the screen, or not any more. */
  fullScreen: [on: boolean]
}

export type PlayerEmit = EmitFn<{ [Name in keyof PlayerEvents]: (...args: PlayerEvents[Name]) => void }>

/** What the player's screen shows. */
export interface PlayerState {
  /** Whole seconds. */
  nowTime: number
  totalTime: number
  /** Place of the bar's knob, and the loaded part, in percent. */
  progress: number
  buffer: number
  /** 0 to 100. */
  volume: number
  playStatus: boolean
  loading: boolean
  /** The student waits so long that the network must be the reason. */
  slow: boolean
  hasLimitTime: boolean
  pausesList: PausePoint[]
}
