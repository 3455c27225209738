import { reactive } from 'vue'
import type { PausePoint } from '#common/school/lesson'
import { formatClock } from '../../shell/clock-text'

/** The second that a clock text stands for; undefined when it is none. */
export function clockSeconds(text: unknown): number | undefined {
  const [, hours = '0', minutes, seconds] = /^(?:(\d+):)?(\d+):(\d+)$/.exec(String(text)) ?? []
  return minutes === undefined ? undefined : Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds)
}

/** The second that the clock shows at a position of a video. */
const shownSecond = (position: number) => clockSeconds(formatClock(position))!

/** A place at which the lesson's video stops for a question. */
export interface Stop {
  second: number
  question: number
}

/** The second of a stop, which the record gives as such or as a clock text; undefined when nobody can read it. */
function stopSecond(time: unknown): number | undefined {
  return /^\d+(\.\d+)?$/.test(String(time)) ? Math.floor(Number(time)) : clockSeconds(time)
}

/** The stops in their order. One whose time nobody can read holds nobody up. */
export function sortStops(pauses: PausePoint[]): Stop[] {
  return pauses
    .flatMap(({ pause_time, question_id }) => {
      const second = stopSecond(pause_time)
      return second === undefined || question_id === undefined ? [] : [{ second, question: question_id }]
    })
    .sort((one, other) => one.second - other.second)
}

/** Whether the video has come to this stop. A busy computer tells fewer positions, so it may be past it already. */
export function isReached(stop: Stop | undefined, position: number): boolean {
  return stop !== undefined && shownSecond(position) >= stop.second
}

/** Where a film is, in seconds. */
export interface Place {
  currentTime: number
  /** The furthest that the student has seen: there is no way past it but watching. */
  limitTime: number
  /** Whether it is to play from there on, as soon as there is a player. */
  plays: boolean
}

export const beginning = (): Place => reactive({ currentTime: 0, limitTime: 0, plays: true })

/**
 * Index of the stop that a video waits for on a page that is loaded anew.
 * @param questionId the question that was asked last; empty before the first
 */
export function restoredStop(
  stops: Stop[],
  { currentTime, limitTime }: Omit<Place, 'plays'>,
  questionId: number | string,
): number {
  // Nobody gets past a stop without its question, also when the student plays an earlier stretch again.
  const reached = shownSecond(Math.max(currentTime, limitTime))
  const asked = stops.findIndex(stop => stop.question === questionId)
  if (asked >= 0) return reached > stops[asked]!.second ? asked + 1 : asked
  const ahead = stops.findIndex(({ second }) => second >= reached)
  return ahead < 0 ? stops.length : ahead
}

/** Second at which the stretch before a stop begins: that of the stop before it. */
export const stretchStart = (stops: Stop[], stop: number): number => stops[stop - 1]?.second ?? 0
