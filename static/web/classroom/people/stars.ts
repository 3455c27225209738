import { nextTick } from 'vue'
import { askedAgainHeader, hasRelay } from '#common/relay'
import { starsComing } from '../../class-window/praise/praise'
import { Watched } from '../../class-window/watched'
import { $Ajax } from '../../shell/server-api'
import { NoticeScope, type RewardKind } from '../../shell/vocabulary/classroom'
import type { Steering } from '../steering/steering'

/** A new star flies, and the number beats. */
const flight = 500
const beat = 200
/** By then the class server has told of new stars, and the student has been praised for them. */
const settled = 10_000
/** Then the student is asked whether to try again. */
const longestBooking = 20_000

interface Place {
  left: string
  top: string
}

/** The student's stars, as the class server counts them and as the page does. */
export class Stars extends Watched {
  /** The server's number; null until it has told. */
  count: number | null = null
  /** What the newest were for. */
  kind: number | null = null
  /** What the whole lesson has brought; told at its end. */
  ofLesson = 0
  /** The page's number: a new star counts when it has arrived. */
  shown = 0
  beats = false
  /** Where a new one is on its way to the others; unset while none flies. */
  flying: Place | undefined
  /** Where they are counted. */
  private counter: Element | undefined
  private readonly timers = new Set<ReturnType<typeof setTimeout>>()
  private beating: ReturnType<typeof setTimeout> | undefined
  private settling: ReturnType<typeof setTimeout> | undefined
  /** Of the server's newest record, and of the one that was there when the last star arrived. */
  private version = -1
  private versionThen = Number.NEGATIVE_INFINITY
  /** Stars that the page has taken over from the server's number. If they fly here after all, they count already. */
  private takenOver = 0
  /** What the service has not booked yet, or not told of. */
  private unbooked: string | undefined

  constructor(readonly steering: Steering) {
    super()
    steering.events.on('record', ({ studentStatus }) => {
      const { myId, publicList } = steering.roomStatus
      const own = { ...publicList.find(({ id }) => id === myId), ...studentStatus! }
      this.ofLesson = Number(own.integralsSkip ?? 0)
      this.kind = own.roleType ?? 0
      this.take(own.integrals ?? 0, own.version)
    })
  }

  /** The server counts anew. Not every new star flies here: the teacher may have led on, or the page was loaded anew. */
  take(count: number, version: number): void {
    const before = this.count
    this.version = version
    this.count = count
    if (before === null) this.settle()
    else if (before !== count) this.settleSoon()
  }

  /** The stars are counted in this place from now on. Hands back what ends it. */
  countAt(counter: Element): () => void {
    this.counter = counter
    this.settle()
    return () => {
      this.counter = undefined
      for (const timer of this.timers) clearTimeout(timer)
      clearTimeout(this.beating)
      clearTimeout(this.settling)
      this.flying = undefined
    }
  }

  /** The page shows the server's number as it is. */
  settle(): void {
    this.shown = this.count ?? 0
  }

  private settleSoon(): void {
    clearTimeout(this.settling)
    this.settling = setTimeout(() => {
      // The server counts already what would then fly here once more.
      const areComing = starsComing.answer || starsComing.work || this.flying
      // On a slow line it does not know the last star yet.
      const isNewer = this.version > this.versionThen || (this.count ?? 0) >= this.shown
      if (!isNewer || areComing) return this.settleSoon()
      this.takenOver = Math.max(0, (this.count ?? 0) - this.shown)
      this.settle()
    }, settled)
  }

  /** New ones leave this element; `done` runs when they are counted, unless others follow them. */
  async fly(stars: number, from: Element | null, done?: () => void): Promise<void> {
    if (!this.counter) return
    this.flying = placeOf(from ?? document.body)
    this.later(() => {
      this.add(stars)
      this.flying = undefined
      this.beats = true
      clearTimeout(this.beating)
      this.beating = setTimeout(() => {
        this.beats = false
        done?.()
      }, beat)
    }, flight)
    await nextTick()
    this.later(() => {
      if (this.flying && this.counter) this.flying = placeOf(this.counter)
    }, 10)
  }

  /** They have come to the count, which may have taken them over already. */
  private add(stars: number): void {
    this.shown += Math.max(0, stars - this.takenOver)
    this.takenOver = 0
    this.versionThen = this.version
    this.settleSoon()
  }

  private later(run: () => void, time: number): void {
    const timer = setTimeout(() => {
      this.timers.delete(timer)
      run()
    }, time)
    this.timers.add(timer)
  }

  /**
   * The service books stars for the student alone.
   * @param reason what they are for: asked for again after a lost answer or a reload, it brings them once
   */
  async book(kind: RewardKind, reason: string) {
    const { connection, roomStatus } = this.steering
    const { lesson } = connection
    const order = {
      add_user_id_list: [roomStatus.myId],
      room_id: connection.knownRoom,
      role_type: kind,
      course_id: Number(lesson?.course_id),
      notice_type: NoticeScope.only,
      request_id: `${lesson?.id}-${reason}`,
    }
    // The connection of the first try may have died in silence.
    const headers = this.unbooked === reason && hasRelay() ? { [askedAgainHeader]: '1' } : {}
    this.unbooked = reason
    const reply = await $Ajax.GiveIntegrals(order, { timeout: longestBooking, headers })
    this.unbooked = undefined
    return reply
  }
}

function placeOf(element: Element): Place {
  const { left, top } = element.getBoundingClientRect()
  return { left: `${left}px`, top: `${top}px` }
}
