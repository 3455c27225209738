import type { DrawableTarget } from '../drawable-target'
import type { Runtime } from '../runtime'
import type { Memory } from './frame'
import { STATUS_YIELD_POLL, STATUS_YIELD_TICK } from './status'
import type { Thread } from './thread'

/** What an operation may use besides its arguments. */
export class BlockUtility {
  /** The status in which the operation waits; undefined when it has finished. */
  wait: number | undefined

  constructor(readonly thread: Thread) {}

  get target(): DrawableTarget {
    return this.thread.target
  }

  get runtime(): Runtime {
    return this.thread.target.runtime
  }

  /** Kept while this block runs, from one `again()` to the next. */
  get memory(): Memory {
    const { frame } = this.thread
    if (!frame) return {}
    frame.memory ??= {}
    return frame.memory
  }

  /** Comes back to this block in the next step, with the same arguments. */
  again(): void {
    this.wait = STATUS_YIELD_TICK
  }

  /** Comes back to this block as soon as another script has moved on. */
  againSoon(): void {
    this.wait = STATUS_YIELD_POLL
  }
}
