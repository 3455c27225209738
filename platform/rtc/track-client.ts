/*
 * Shows a MediaRoom one track at a time: its lists of what a person sends become an event for each
 * kind that changed, and the tracks that arrive become playable objects on that person's record. A
 * subscription adds its kind to the wanted set, asks the room for the whole set, and waits until
 * the track is found there. Own tracks also form one set, sent whole after each change. Member
 * records stay in their map, so listeners get the same object for a person again and again.
 */
import { Emitter } from '#common/emitter'
import type { Audience } from './audience'
import type { OwnTrack } from './own-track'
import { MediaRoom } from './room'
import type { LocalTrack, RemoteUser, TrackClient, TrackKind } from './track-library'
import { TrackPlayback } from './track-playback'

const kinds: TrackKind[] = ['audio', 'video']
/** A room that could not be entered is tried again after this time. */
const entryPause = 5000

class ReceivedTrack {
  readonly #playback: TrackPlayback

  constructor(
    readonly trackMediaType: TrackKind,
    public source: MediaStreamTrack,
  ) {
    this.#playback = new TrackPlayback(trackMediaType)
  }

  /**
   * Keeps the track even when nothing plays: the playback ignores it without an element, and a
   * later `play` starts from this source.
   */
  renew(source: MediaStreamTrack): void {
    this.source = source
    this.#playback.renew(source)
  }

  play(element?: string, { fit }: { fit?: 'cover' | 'contain' } = {}): void {
    this.#playback.play(this.source, element, fit)
  }

  stop(): void {
    this.#playback.stop()
  }

  setVolume(volume: number): void {
    this.#playback.setVolume(volume)
  }
}

/** Somebody else in the room. */
class Member implements RemoteUser {
  /**
   * The kinds asked of the room for this person. Only for these does `#settle` create tracks.
   */
  readonly wanted = new Set<TrackKind>()
  readonly tracks: Partial<Record<TrackKind, ReceivedTrack>> = {}
  /** Who waits for a track. */
  waiting: { kind: TrackKind; done: () => void; fail: (failure: Error) => void }[] = []

  constructor(readonly uid: string) {}

  get videoTrack() {
    return this.tracks.video as RemoteUser['videoTrack']
  }

  get audioTrack() {
    return this.tracks.audio as RemoteUser['audioTrack']
  }
}

/** One person in one of the school's own rooms, track by track. */
export class RoomTrackClient implements TrackClient {
  readonly #room = new MediaRoom()
  readonly #events = new Emitter<{
    'user-published': [user: RemoteUser, kind: TrackKind]
    'user-unpublished': [user: RemoteUser, kind: TrackKind]
  }>()
  readonly #members = new Map<string, Member>()
  readonly #published = new Set<OwnTrack>()
  #retry: ReturnType<typeof setTimeout> | undefined

  constructor() {
    const room = this.#room
    room.on('sends', (person, now, before) => {
      const member = this.#memberOf(person)
      for (const kind of kinds) {
        // From ['audio'] to ['audio', 'video'] only the video is announced, because audio is in
        // both lists.
        if (now.includes(kind) === before.includes(kind)) continue
        if (now.includes(kind)) this.#events.emit('user-published', member, kind)
        else {
          // Comes before the event, so that a listener finds the track stopped and gone from the
          // record.
          this.#forget(member, kind)
          this.#events.emit('user-unpublished', member, kind)
        }
      }
    })
    room.on('received', person => this.#settle(this.#memberOf(person)))
  }

  readonly on: TrackClient['on'] = (name, listener) => void this.#events.on(name, listener)

  setAudience(audience: Audience): void {
    this.#room.setAudience(audience)
  }

  async join(appId: string, channel: string, token: string, uid: string): Promise<void> {
    // An entry by hand takes the place of the one still waiting, so that the two don't both run.
    clearTimeout(this.#retry)
    try {
      await this.#room.enter({ room: channel, person: uid, signature: token })
    } catch (failure) {
      // The caller learns of the first failure by the rejection below. Each later try that fails
      // sets the next timer itself, and its rejection is swallowed because nobody awaits it.
      this.#retry = setTimeout(() => this.join(appId, channel, token, uid).catch(() => {}), entryPause)
      throw failure
    }
  }

  async leave(): Promise<void> {
    // A timer left running would enter the room again after the person has left.
    clearTimeout(this.#retry)
    this.#room.leave()
  }

  async publish(tracks: LocalTrack | LocalTrack[]): Promise<void> {
    for (const track of [tracks].flat() as unknown as OwnTrack[]) {
      this.#published.add(track)
      track.renewed = () => this.#send()
    }
    this.#send()
  }

  async unpublish(tracks: LocalTrack | LocalTrack[]): Promise<void> {
    for (const track of [tracks].flat() as unknown as OwnTrack[]) {
      this.#published.delete(track)
      track.renewed = undefined
    }
    this.#send()
  }

  async subscribe({ uid }: RemoteUser, kind: TrackKind): Promise<void> {
    const member = this.#memberOf(String(uid))
    if (!this.#room.sendsOf(member.uid).includes(kind)) throw new Error(`${uid} sends no ${kind}`)
    member.wanted.add(kind)
    // The room gets the full set, not the addition: with audio already wanted, asking for video
    // passes both.
    this.#room.receive(member.uid, [...member.wanted])
    // The entry must be in the list before `#settle` runs, since the track may be there already
    // and nothing else would then resolve it.
    const received = new Promise<void>((done, fail) => member.waiting.push({ kind, done, fail }))
    this.#settle(member)
    await received
  }

  async unsubscribe({ uid }: RemoteUser, kind: TrackKind): Promise<void> {
    this.#forget(this.#memberOf(String(uid)), kind)
  }

  #memberOf(person: string): Member {
    let member = this.#members.get(person)
    if (!member) this.#members.set(person, (member = new Member(person)))
    return member
  }

  #send(): void {
    this.#room.send([...this.#published].map(({ source }) => source))
  }

  /** Takes what has come of the wanted tracks. */
  #settle(member: Member): void {
    for (const kind of member.wanted) {
      const track = this.#room.track(member.uid, kind)
      if (!track) continue
      if (member.tracks[kind]) member.tracks[kind].renew(track)
      else member.tracks[kind] = new ReceivedTrack(kind, track)
      for (const entry of member.waiting) if (entry.kind === kind) entry.done()
      member.waiting = member.waiting.filter(entry => entry.kind !== kind)
    }
  }

  #forget(member: Member, kind: TrackKind): void {
    member.wanted.delete(kind)
    this.#room.receive(member.uid, [...member.wanted])
    member.tracks[kind]?.stop()
    delete member.tracks[kind]
    // A subscription still waiting for this kind is rejected instead of hanging forever. Waiters
    // for the other kind stay.
    const ended = member.waiting.filter(entry => entry.kind === kind)
    member.waiting = member.waiting.filter(entry => entry.kind !== kind)
    for (const { fail } of ended) fail(new Error(`${member.uid} is no longer received`))
  }
}
