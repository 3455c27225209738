import type { MicrophoneTrack, TrackKind } from './track-library'
import { TrackPlayback } from './track-playback'

/** The own camera, microphone or screen. */
export class OwnTrack {
  readonly #playback: TrackPlayback
  readonly #ended: (() => void)[] = []
  #track: MediaStreamTrack
  #closed = false
  #meter: { context: AudioContext; analyser: AnalyserNode } | undefined
  /** Set by the client that sends the track: told when a device has changed. */
  renewed: (() => void) | undefined

  /** @param open opens another device of the same kind; a screen has none */
  constructor(
    track: MediaStreamTrack,
    readonly open?: (deviceId: string) => Promise<MediaStreamTrack>,
  ) {
    this.#track = track
    this.#playback = new TrackPlayback(track.kind as TrackKind, open !== undefined)
    this.#watch()
  }

  get source(): MediaStreamTrack {
    return this.#track
  }

  get trackMediaType(): TrackKind {
    return this.#track.kind as TrackKind
  }

  play(element?: string, { fit }: { fit?: 'cover' | 'contain' } = {}): void {
    if (!this.#closed) this.#playback.play(this.#track, element, fit)
  }

  stop(): void {
    this.#playback.stop()
  }

  close(): void {
    this.#closed = true
    this.stop()
    this.#track.stop()
    this.#endMeter()
  }

  getTrackLabel(): string {
    return this.#track.label
  }

  on(_event: 'track-ended', listener: () => void): void {
    this.#ended.push(listener)
  }

  async setDevice(deviceId: string): Promise<void> {
    const track = await this.open!(deviceId)
    if (this.#closed) return track.stop()
    this.#track.stop()
    this.#track = track
    this.#watch()
    this.#endMeter()
    this.#playback.renew(track)
    this.renewed?.()
  }

  readonly getVolumeLevel: MicrophoneTrack['getVolumeLevel'] = () => {
    if (this.#closed) return 0
    if (!this.#meter) {
      const context = new AudioContext()
      const analyser = context.createAnalyser()
      // A third of a second: what is heard between two looks counts too.
      analyser.fftSize = 16_384
      context.createMediaStreamSource(new MediaStream([this.#track])).connect(analyser)
      this.#meter = { context, analyser }
    }
    const { analyser } = this.#meter
    const samples = new Float32Array(analyser.fftSize)
    analyser.getFloatTimeDomainData(samples)
    return Math.min(
      1,
      samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0),
    )
  }

  #watch(): void {
    const track = this.#track
    // Comes when the device or the screen is gone, not after `close`.
    track.addEventListener('ended', () => {
      if (track === this.#track) for (const listener of this.#ended) listener()
    })
  }

  #endMeter(): void {
    void this.#meter?.context.close()
    this.#meter = undefined
  }
}
