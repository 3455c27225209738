import type { DrawableTarget } from '../drawable-target'
import type { Runtime } from '../runtime'
import { STATUS_YIELD_POLL, STATUS_YIELD_TICK } from './status'
import type { Thread } from './thread'

/** What an operation keeps while it waits. `release` is called when the script ends before the operation has. */
// biome-ignore lint/suspicious/noExplicitAny: each operation knows what it keeps
export type Memory = Record<string, any> & { release?(): void }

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
    this.thread.memory ??= {}
    return this.thread.memory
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
