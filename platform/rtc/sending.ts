import { deployment } from '#common/deployment'
import type { Signal } from '#common/school/media-room'

export interface SendingLimits {
  /** In kbit/s. */
  bitrate?: number
  /** Pictures a second. */
  frameRate?: number
}

/** The connection by which one other member receives the own tracks. */
export class Sending {
  readonly #connection = new RTCPeerConnection({ iceServers: deployment().iceServers })
  /** What keeps its tracks in step at the other end. */
  readonly #stream = new MediaStream()
  #tracks: MediaStreamTrack[] = []
  #limits: SendingLimits = {}

  constructor(
    readonly id: string,
    readonly receiver: string,
    readonly tell: (answer: Omit<Signal, 'connection'>) => void,
    readonly closed: () => void,
  ) {
    const connection = this.#connection
    connection.onicecandidate = ({ candidate }) => {
      if (candidate) tell({ candidate: candidate.toJSON() })
    }
    connection.onconnectionstatechange = () => {
      if (connection.connectionState === 'failed') this.close()
    }
  }

  send(tracks: MediaStreamTrack[], limits: SendingLimits): void {
    this.#tracks = tracks
    this.#limits = limits
    // A connection that is closing needs none any more.
    for (const { sender, receiver } of this.#connection.getTransceivers())
      this.#fill(sender, receiver.track.kind).catch(() => {})
  }

  async take({ description, candidate }: Signal): Promise<void> {
    const connection = this.#connection
    try {
      if (candidate) await connection.addIceCandidate(candidate)
      if (!description) return
      await connection.setRemoteDescription(description)
      for (const transceiver of connection.getTransceivers()) {
        transceiver.direction = 'sendonly'
        transceiver.sender.setStreams(this.#stream)
        await this.#fill(transceiver.sender, transceiver.receiver.track.kind)
      }
      await connection.setLocalDescription()
      this.tell({ description: connection.localDescription!.toJSON() })
    } catch (failure) {
      // The receiver will try again.
      if (connection.signalingState !== 'closed') console.warn(failure)
      this.close()
    }
  }

  close(): void {
    this.#connection.close()
    this.closed()
  }

  async #fill(sender: RTCRtpSender, kind: string): Promise<void> {
    await sender.replaceTrack(this.#tracks.find(track => track.kind === kind) ?? null)
    const parameters = sender.getParameters()
    const [encoding] = parameters.encodings
    if (kind !== 'video' || !encoding) return
    const { bitrate, frameRate } = this.#limits
    if (bitrate) encoding.maxBitrate = bitrate * 1000
    if (frameRate) encoding.maxFramerate = frameRate
    // With so few pictures a second each should at least be sharp.
    await sender.setParameters({ ...parameters, degradationPreference: 'maintain-resolution' })
  }
}
