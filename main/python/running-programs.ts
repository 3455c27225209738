import { setTimeout as pause } from 'node:timers/promises'

interface RunningProgram {
  stop(): void
  ended: Promise<unknown>
}

const running = new Set<RunningProgram>()

export function noteProgram(program: RunningProgram): void {
  running.add(program)
  const forget = () => running.delete(program)
  program.ended.then(forget, forget)
}

/** Ends the programs of all pages. Resolves when they have gone, or when one can't be ended. */
export async function endPrograms(): Promise<void> {
  for (const { stop } of running) stop()
  const gone = Promise.allSettled([...running].map(({ ended }) => ended))
  await Promise.race([gone, pause(5000, undefined, { ref: false })])
}
