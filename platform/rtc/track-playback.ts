import type { TrackKind } from './track-library'

/** Shows one picture in an element of the page, or plays one voice. */
export class TrackPlayback {
  #element: HTMLMediaElement | undefined

  /** @param mirrored as people know themselves */
  constructor(
    readonly kind: TrackKind,
    readonly mirrored = false,
  ) {}

  play(track: MediaStreamTrack, box = '', fit = 'cover'): void {
    const place = this.kind === 'audio' ? document.body : document.getElementById(box)
    if (!place) {
      this.stop()
      return
    }
    const element = (this.#element ??= document.createElement(this.kind))
    element.autoplay = true
    // Voices have elements of their own.
    element.muted ||= this.kind === 'video'
    if (element instanceof HTMLVideoElement) {
      element.playsInline = true
      const style = { display: 'block', width: '100%', height: '100%', objectFit: fit }
      Object.assign(element.style, style, { transform: this.mirrored ? 'scaleX(-1)' : '' })
    }
    this.renew(track)
    if (element.parentElement !== place) place.append(element)
    // An element that moves to another place stops.
    element.play().catch(() => {})
  }

  /** Another track takes the place of the one that plays. */
  renew(track: MediaStreamTrack): void {
    const shown = this.#element?.srcObject as MediaStream | null | undefined
    if (this.#element && shown?.getTracks()[0] !== track) this.#element.srcObject = new MediaStream([track])
  }

  setVolume(volume: number): void {
    if (!this.#element) return
    this.#element.volume = volume / 100
    // Tablets leave the volume to the student, and only let a page mute.
    this.#element.muted = this.kind === 'video' || volume === 0
  }

  stop(): void {
    this.#element?.remove()
    if (this.#element) this.#element.srcObject = null
    this.#element = undefined
  }
}
