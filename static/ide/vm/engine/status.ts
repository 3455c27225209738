/** What a thread is doing between two of its turns. */
export const STATUS_RUNNING = 0
export const STATUS_PROMISE_WAIT = 1
/** Goes on in the same step, after the other threads. */
export const STATUS_YIELD = 2
/** Waits for what others do: looks again whenever another thread has moved on. */
export const STATUS_YIELD_POLL = 3
/** Goes on in the next step. */
export const STATUS_YIELD_TICK = 4
export const STATUS_DONE = 5
