import type { Runtime } from '../runtime'
import {
  STATUS_DONE,
  STATUS_PROMISE_WAIT,
  STATUS_YIELD,
  STATUS_YIELD_POLL,
  STATUS_YIELD_TICK,
} from './status'
import { Stretch } from './stretch'
import type { Thread } from './thread'

/** Share of the step interval that scripts may use. */
const workShare = 0.75
/** Milliseconds that a script without screen refresh may keep the page busy at a stretch. */
const longStretch = 500
/** While the student is in another window, which may have to wait for this one. */
const briefStretch = 20
/** Once one has taken all of it, the others of the same step have to hurry: 300 clones would take minutes. */
const shortStretch = 5

/** Steps the threads, in turns. */
export class Sequencer {
  readonly #time = new Stretch(0, 64)
  #isLate = false
  #longest = longStretch

  constructor(readonly runtime: Runtime) {}

  /**
   * One step: the threads run in list order, each up to its next pause, then again from the front, until nobody can go
   * on, a redraw was asked for or the time is used up. Answers the threads that have ended and leaves them out of the
   * runtime's list.
   */
  stepThreads(): Thread[] {
    const { runtime } = this
    const { threads } = runtime
    this.#isLate = false
    this.#longest = runtime.isInFront() ? longStretch : briefStretch
    this.#time.length = workShare * runtime.stepInterval
    this.#time.restart()
    // It begins now, not after the first round.
    this.#time.isLeft()
    for (const thread of threads) {
      if (thread.status === STATUS_YIELD_TICK) thread.status = STATUS_YIELD
    }
    while (this.#runRound(threads)) {
      if ((runtime.redrawRequested && !runtime.turboMode) || !this.#time.isLeft()) break
    }
    const ended = threads.filter(thread => thread.status === STATUS_DONE)
    if (ended.length > 0) {
      runtime.threads = threads.filter(thread => thread.status !== STATUS_DONE)
    }
    return ended
  }

  /** Whether any thread has moved on. Threads that are started on the way join in, while there is time. */
  #runRound(threads: Thread[]): boolean {
    let hasMoved = false
    const { length } = threads
    for (let index = 0; index < threads.length; index++) {
      // Scripts that start each other would make the round endless.
      if (index >= length && !this.#time.isLeft()) break
      const thread = threads[index]!
      const { status } = thread
      if (status === STATUS_DONE) continue
      if (status === STATUS_PROMISE_WAIT || status === STATUS_YIELD_TICK) continue
      this.stepThread(thread)
      // One that has moved on may wait for something else by now.
      const isWaiting = status === STATUS_YIELD_POLL && thread.status === status && !thread.hasMovedOn
      if (!isWaiting) hasMoved = true
    }
    return hasMoved
  }

  /** A block that throws ends its own script; the others go on. */
  stepThread(thread: Thread): void {
    thread.time.length = this.#isLate ? shortStretch : this.#longest
    try {
      thread.run()
    } catch (error) {
      console.warn('A block failed, so its script ends:', error)
      thread.retire()
    }
    this.#isLate ||= thread.time.isUsedUp
  }

  retireThread(thread: Thread): void {
    thread.retire()
  }
}
