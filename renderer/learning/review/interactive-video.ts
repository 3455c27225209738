/** The video of an interactive lesson takes turns with its exercise page. Times are seconds of the video. */
export interface InteractiveVideo {
  /** Where the exercise comes up; not a number when there is no such place. */
  pausePoint: number
  /** A piece that the exercise wants to show: where it stops, and where it leaves the video. */
  slice?: { stop: number; end: number } | undefined
  /** The last look at the video. */
  seen: number
}

/** A number or a text of digits counts seconds, "1:30" minutes and seconds. */
export function pauseSecond(time: number | string | undefined): number {
  const parts = String(time ?? '').split(':')
  if (!parts.every(part => /^\s*\d+(\.\d+)?\s*$/.test(part))) return Number.NaN
  return parts.reduce((sum, part) => sum * 60 + Number(part), 0)
}

/** What a look at the playing video leads to. A busy computer may look seldom. */
export function look(video: InteractiveVideo, second: number): 'exercise' | 'sliceEnd' | undefined {
  const before = video.seen
  video.seen = second
  if (!video.slice) return second > video.pausePoint ? 'exercise' : undefined
  return before <= video.slice.stop && second > video.slice.stop ? 'sliceEnd' : undefined
}
