import { clamp } from './seeking'

/** Tablets leave the volume to the student, and only let a page mute. */
export function setLevel(video: HTMLMediaElement, level: number): void {
  video.volume = level / 100
  video.muted = level === 0
}

/** Sound levels go from 0 to 100. */
export function louder(level: number): number {
  return Math.min(level + 10, 100)
}

export function quieter(level: number): number {
  return Math.max(level - 10, 0)
}

/** The level that a drag over the picture leads to; upwards (a negative distance) is louder. */
export function draggedLevel(from: number, distance: number, height: number): number {
  return clamp(from - Math.ceil((distance / height) * 100), 0, 100)
}
