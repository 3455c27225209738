import type { PausePoint } from '#common/school/lesson'

/** Brings the stops of a video into their order and their times into seconds, in the list itself: it is saved so. */
export function sortStops(pauses: PausePoint[] = []): PausePoint[] {
  for (const point of pauses) {
    const [minutes, seconds] = String(point.pause_time).split(':')
    if (seconds !== undefined) point.pause_time = Number(minutes) * 60 + Number(seconds)
  }
  return pauses.sort((one, other) => Number(one.pause_time) - Number(other.pause_time))
}

/** The first stop that the video has come past and that still holds it; `previous`: second of the stop before. */
export function reachedStop(
  pauses: PausePoint[],
  position: number,
): { point: PausePoint; previous: number } | undefined {
  const index = pauses.findIndex(({ flag, pause_time }) => !flag && Number(pause_time) < position)
  if (index < 0) return
  return { point: pauses[index]!, previous: Number(pauses[index - 1]?.pause_time ?? 0) }
}
