import type { Socket } from 'socket.io-client'
import { deployment } from '#common/deployment'
import { Emitter } from '#common/emitter'
import {
  type MediaKind,
  type MemberEvents,
  mediaRoomPath,
  type RoomEntry,
  type RoomEvents,
  type Signal,
} from '#common/school/media-room'
import { openSchoolSocket } from '#common/school-socket'
import type { Audience } from './audience'
import { Reception } from './reception'
import { Sending, type SendingLimits } from './sending'

/** A line that is away no longer than this, in milliseconds, does not make an entry fail. */
const patience = 8000
/** Milliseconds between two new connections for one person. */
const connectionPause = 1000
/** Before somebody who was in and is refused on the way back comes again. */
const returnPause = 5000

export type MediaRoomEvents = {
  /** In the room; again after each lost connection. */
  entered: []
  lost: []
  /** Somebody has taken the own person out of the room. */
  removed: []
  joined: [person: string]
  left: [person: string]
  /** What a member sends is not what it was. */
  sends: [person: string, now: MediaKind[], before: MediaKind[]]
  /** New tracks of a member have come. */
  received: [person: string]
}

/**
 * A room in which people see and hear each other. Receiver and sender have a connection of their own, which exists
 * as long as somebody wants something: nobody sends what nobody looks at. After a loss the room is entered again by
 * itself; the others then count as new.
 */
export class MediaRoom {
  readonly #events = new Emitter<MediaRoomEvents>()
  #socket: Socket | undefined
  readonly #members = new Map<string, MediaKind[]>()
  readonly #wanted = new Map<string, MediaKind[]>()
  readonly #receptions = new Map<string, Reception>()
  /** One for each person who receives something, or would like to. */
  readonly #sendings = new Map<string, Sending>()
  /** The newest offer, and what has followed it, of whoever has got a new connection a moment ago. */
  readonly #waiting = new Map<string, Signal[]>()
  #tracks: MediaStreamTrack[] = []
  #limits: SendingLimits = {}
  #audience: Audience = () => ['audio', 'video']
  #isIn = false

  readonly on: Emitter<MediaRoomEvents>['on'] = (name, listener) => this.#events.on(name, listener)

  /** From the entry to the loss or the leaving: only then the others hear of what is sent. */
  get isIn(): boolean {
    return this.#isIn
  }

  /** Fails when the person is refused, or gets no connection for some seconds. Whoever leaves meanwhile hears nothing. */
  enter(entry: RoomEntry): Promise<void> {
    this.leave()
    const start = Date.now()
    const socket = openSchoolSocket(deployment().mediaOrigin + mediaRoomPath, {
      auth: { ...entry },
      tryAllTransports: true,
      // The others wait for the student.
      reconnectionDelayMax: 2000,
    })
    this.#socket = socket
    const hear = <Name extends keyof RoomEvents>(
      name: Name,
      take: (...values: RoomEvents[Name]) => void,
    ): void => void socket.on(name as string, take as (...values: unknown[]) => void)
    hear('member', ({ person, sends }) => this.#change(person, sends))
    hear('left', person => this.#forget(person))
    hear('signal', (from, signal) => this.#take(from, signal))
    hear('removed', () => {
      this.leave()
      this.#events.emit('removed')
    })
    socket.on('disconnect', reason => {
      // A newer page of the same person has the place.
      if (reason === 'io server disconnect') return this.leave()
      this.#close()
      this.#events.emit('lost')
    })
    return new Promise((done, fail) => {
      let succeeded = false
      hear('members', members => {
        succeeded = true
        this.#isIn = true
        done()
        this.#events.emit('entered')
        if (this.#tracks.length) this.#tell('sends', this.#kinds)
        for (const { person, sends } of members) this.#change(person, sends)
      })
      socket.on('connect_error', failure => {
        if (succeeded && !socket.active)
          setTimeout(() => this.#socket === socket && socket.connect(), returnPause)
        if (succeeded || (socket.active && Date.now() - start < patience)) return
        this.leave()
        fail(failure)
      })
    })
  }

  /** The others are gone then; that the room is left tells no event. */
  leave(): void {
    this.#socket?.off().close()
    this.#socket = undefined
    this.#close()
  }

  /** What a member sends; nothing while it is not in the room. */
  sendsOf(person: string): MediaKind[] {
    return this.#members.get(person) ?? []
  }

  /** Sends these tracks, at most one of each kind, and no others. */
  send(tracks: MediaStreamTrack[], limits: SendingLimits = {}): void {
    const before = this.#kinds
    this.#tracks = tracks
    this.#limits = limits
    for (const sending of this.#sendings.values()) this.#fill(sending)
    if (String(before) !== String(this.#kinds)) this.#tell('sends', this.#kinds)
  }

  /** Without one, every student receives everything. To be set again whenever its answers have changed. */
  setAudience(audience: Audience): void {
    this.#audience = audience
    for (const sending of this.#sendings.values()) this.#fill(sending)
  }

  /** Receives these kinds from a member and no others, whenever the member sends them. */
  receive(person: string, kinds: MediaKind[]): void {
    this.#wanted.set(person, kinds)
    this.#receive(person)
  }

  track(person: string, kind: MediaKind): MediaStreamTrack | undefined {
    return this.#receptions.get(person)?.track(kind)
  }

  get #kinds(): MediaKind[] {
    return this.#tracks.map(({ kind }) => kind as MediaKind).sort()
  }

  /** What is said while there is no connection is said anew by the next entry. */
  #tell<Name extends keyof MemberEvents>(name: Name, data: MemberEvents[Name]): void {
    if (this.#socket?.connected) this.#socket.emit(name, data)
  }

  #change(person: string, sends: MediaKind[]): void {
    const before = this.#members.get(person)
    this.#members.set(person, sends)
    if (!before) this.#events.emit('joined', person)
    if (String(before ?? '') === String(sends)) return
    this.#receive(person)
    this.#events.emit('sends', person, sends, before ?? [])
  }

  #forget(person: string): void {
    if (!this.#members.has(person)) return
    this.#change(person, [])
    this.#members.delete(person)
    this.#stopSending(person)
    this.#events.emit('left', person)
  }

  #receive(person: string): void {
    const sent = this.sendsOf(person)
    const kinds = (this.#wanted.get(person) ?? []).filter(kind => sent.includes(kind))
    let reception = this.#receptions.get(person)
    if (!kinds.length) {
      reception?.close()
      this.#receptions.delete(person)
      return
    }
    if (!reception) {
      reception = new Reception(
        signal => this.#tell('signal', { to: person, ...signal }),
        () => this.#events.emit('received', person),
      )
      this.#receptions.set(person, reception)
    }
    reception.want(kinds)
  }

  #take(from: string, signal: Signal): void {
    const { connection, description, end } = signal
    const reception = this.#receptions.get(from)
    if (reception?.id === connection) return void reception.take(signal)
    const sending = this.#sendings.get(from)
    const waiting = this.#waiting.get(from)
    if (sending?.id === connection) {
      if (end) sending.close()
      else void sending.take(signal)
    } else if (description?.type === 'offer') {
      this.#stopSending(from)
      if (waiting) waiting.push(signal)
      else this.#answer(from, [signal])
    } else if (waiting?.[0]?.connection === connection) {
      if (end) waiting.length = 0
      else waiting.push(signal)
    }
  }

  /**
   * A browser has room for some hundred connections, and counts closed ones until it clears them away: whoever offers one
   * after the other must not use them up.
   */
  #answer(receiver: string, signals: Signal[]): void {
    const id = signals[0]!.connection
    const sending: Sending = new Sending(
      id,
      receiver,
      answer => this.#tell('signal', { to: receiver, connection: id, ...answer }),
      () => {
        // An older one can fail late.
        if (this.#sendings.get(receiver) === sending) this.#sendings.delete(receiver)
      },
    )
    this.#sendings.set(receiver, sending)
    this.#fill(sending)
    for (const signal of signals) void sending.take(signal)
    const next: Signal[] = []
    this.#waiting.set(receiver, next)
    setTimeout(() => {
      this.#waiting.delete(receiver)
      if (next.length) this.#answer(receiver, next)
    }, connectionPause)
  }

  #stopSending(receiver: string): void {
    this.#sendings.get(receiver)?.close()
    this.#waiting.get(receiver)?.splice(0)
  }

  #fill(sending: Sending): void {
    const { receiver } = sending
    const kinds = receiver.startsWith('u-') ? this.#audience(receiver) : this.#kinds
    sending.send(
      this.#tracks.filter(({ kind }) => kinds.includes(kind as MediaKind)),
      this.#limits,
    )
  }

  #close(): void {
    this.#isIn = false
    for (const receiver of [...this.#sendings.keys(), ...this.#waiting.keys()]) this.#stopSending(receiver)
    for (const person of [...this.#members.keys()]) this.#forget(person)
  }
}
