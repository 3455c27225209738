/*
 * Receives tracks over a peer connection that is made at the first want and made anew when it
 * fails or takes too long. want sets the directions of the transceivers; the browser then asks for
 * a negotiation, and the offer goes out through tell. Answer and candidates come in through take,
 * after which received lets the owner look at track again.
 */
import { deployment } from '#common/deployment'
import type { MediaKind, Signal } from '#common/school/media-room'

/** A connection that has not come about after this time is made anew. */
const patience = 30_000
const pause = 1000

/** The connection by which a member's tracks arrive. The receiver makes every offer. */
export class Reception {
  id = ''
  #connection: RTCPeerConnection | undefined
  #kinds: MediaKind[] = []
  #timer: ReturnType<typeof setTimeout> | undefined

  /** @param received new tracks have come */
  constructor(
    readonly tell: (signal: Signal) => void,
    readonly received: () => void,
  ) {}

  want(kinds: MediaKind[]): void {
    this.#kinds = kinds
    const connection = (this.#connection ??= this.#connect())
    for (const transceiver of connection.getTransceivers())
      transceiver.direction = kinds.includes(kindOf(transceiver)) ? 'recvonly' : 'inactive'
  }

  /**
   * currentDirection is what both sides have agreed on, direction only what is wished for: there
   * is no track before the answer has come.
   */
  track(kind: MediaKind): MediaStreamTrack | undefined {
    const found = this.#connection?.getTransceivers().find(transceiver => kindOf(transceiver) === kind)
    return found?.currentDirection === 'recvonly' ? found.receiver.track : undefined
  }

  async take({ description, candidate }: Signal): Promise<void> {
    const connection = this.#connection
    if (candidate) await connection?.addIceCandidate(candidate).catch(() => {})
    if (!description) return
    await connection?.setRemoteDescription(description).catch(console.warn)
    // The connection may have been closed or replaced during the waits, and an old one has nothing
    // to report.
    if (connection === this.#connection) this.received()
  }

  close(): void {
    clearTimeout(this.#timer)
    if (this.#connection) this.tell({ connection: this.id, end: true })
    this.#connection?.close()
    this.#connection = undefined
  }

  #connect(): RTCPeerConnection {
    const { iceServers } = deployment()
    const connection = new RTCPeerConnection({ iceServers })
    const id = crypto.randomUUID()
    this.id = id
    for (const kind of ['audio', 'video'] satisfies MediaKind[])
      connection.addTransceiver(kind, { direction: 'inactive' })
    // Also when other kinds are wanted than before.
    connection.onnegotiationneeded = async () => {
      await connection.setLocalDescription().catch(() => {})
      if (connection === this.#connection)
        this.tell({ connection: id, description: connection.localDescription!.toJSON() })
    }
    connection.onicecandidate = ({ candidate }) => {
      if (candidate) this.tell({ connection: id, candidate: candidate.toJSON() })
    }
    connection.onconnectionstatechange = () => {
      if (connection.connectionState === 'connected') clearTimeout(this.#timer)
      if (connection.connectionState === 'failed') this.#startAgain(pause)
    }
    // Only 'connected' calls this off, so an offer that nobody answers is followed by a new
    // connection after 30 seconds.
    this.#startAgain(patience)
    return connection
  }

  /**
   * One timer serves both waits: a failure after 10 seconds replaces the remaining 20 by a single
   * one.
   */
  #startAgain(after: number): void {
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => {
      this.close()
      this.want(this.#kinds)
    }, after)
  }
}

const kindOf = ({ receiver }: RTCRtpTransceiver) => receiver.track.kind as MediaKind
