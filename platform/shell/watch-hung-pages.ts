import { setTimeout as pause } from 'node:timers/promises'
import type { Shell } from './shell'
import type { ShellWindow } from './shell-window'

/** Milliseconds between two looks: each wakes the page and three more processes. */
const lookPause = 2000
/** A page that has not answered for so many looks is hung. */
const hungAfter = 5

/**
 * Watches for pages of ours that block. They share a process, so that one holds up the others: `deal` is told the one to
 * blame, with what resolves when it answers after all, and of no other until it is done.
 */
export function watchHungPages(
  shell: Shell,
  deal: (window: ShellWindow, answered: Promise<unknown>) => Promise<void>,
): void {
  const silent = new Map<ShellWindow, { looks: number; answered: Promise<unknown> }>()
  let dealing = false
  setInterval(async () => {
    // Counted in looks instead of by the clock: a computer that slept has not waited for the page.
    for (const window of shell.windows) {
      const silence = silent.get(window)
      if (!window.shouldAnswer) silent.delete(window)
      else if (silence) silence.looks++
      else {
        const answered = window.answer()
        silent.set(window, { looks: 0, answered })
        void answered.then(() => silent.delete(window))
      }
    }
    if (dealing || ![...silent.values()].some(({ looks }) => looks >= hungAfter)) return
    dealing = true
    // Those that share a process have fallen silent within one look.
    const hung = [...silent].filter(([, { looks }]) => looks >= hungAfter - 1)
    const window = await findBlocking(hung.map(([window]) => window))
    const answered = silent.get(window)?.answered
    if (answered) await deal(window, answered)
    silent.clear()
    dealing = false
  }, lookPause)
}

/** The window whose script runs. What else may block a process does not tell whose it is: then it is the newest one. */
async function findBlocking(windows: ShellWindow[]): Promise<ShellWindow> {
  const running = await Promise.all(
    windows.map(async window => {
      const before = await scriptTime(window)
      await pause(200)
      return (await scriptTime(window)) > before
    }),
  )
  return windows.findLast((_, index) => running[index]) ?? windows.at(-1)!
}

/** Seconds that the scripts of a window have run for. The browser tells it in the middle of one. */
async function scriptTime(window: ShellWindow): Promise<number> {
  const answer = await Promise.race([window.ask('Performance.getMetrics'), pause(1000)])
  const { metrics = [] } = (answer ?? {}) as { metrics?: { name: string; value: number }[] }
  return metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? 0
}
