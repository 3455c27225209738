import { comesBack } from '#common/media-access'
import type { MicrophoneTrack, TrackKind } from './track-library'
import { TrackPlayback } from './track-playback'

/** The own camera, microphone or screen. */
export class OwnTrack {
  readonly #playback: TrackPlayback
  readonly #ended: (() => void)[] = []
  #track: MediaStreamTrack
  #closed = false
  /** Numbers of the device that was chosen last, and of the one that has come in its place. */
  #chosen = 0
  #taken = 0
  #meter: { context: AudioContext; analyser: AnalyserNode } | undefined
  /** Set by the client that sends the track: told when a device has changed. */
  renewed: (() => void) | undefined

  /** @param open opens another device of the same kind, any or the one that is asked for; a screen has none */
  constructor(
    track: MediaStreamTrack,
    readonly open?: (deviceId?: ConstrainDOMString) => Promise<MediaStreamTrack>,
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
    const own = ++this.#chosen
    const track = await this.open!({ exact: deviceId })
    // One that was chosen before it may open after it.
    if (this.#closed || own < this.#taken) return track.stop()
    this.#taken = own
    this.#replace(track)
  }

  #replace(track: MediaStreamTrack): void {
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
      if (track !== this.#track) return
      for (const listener of this.#ended) listener()
      if (this.open) void this.#takeAnother(this.open)
    })
  }

  /** In place of a device that was unplugged, unless the student has chosen one meanwhile. */
  async #takeAnother(open: () => Promise<MediaStreamTrack>): Promise<void> {
    const lost = this.#track
    const isMissed = () => !this.#closed && this.#track === lost
    while (await comesBack(this.trackMediaType, isMissed)) {
      const track = await open().catch(() => undefined)
      if (!track) continue
      if (isMissed()) this.#replace(track)
      else track.stop()
    }
  }

  #endMeter(): void {
    void this.#meter?.context.close()
    this.#meter = undefined
  }
}
