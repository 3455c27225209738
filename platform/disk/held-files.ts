import { rename, rm } from 'node:fs/promises'
import { setTimeout as pause } from 'node:timers/promises'

/** What Windows answers while a virus scanner looks at a new file, or a program that ends still has it open. */
const held = new Set(['EPERM', 'EACCES', 'EBUSY'])
const patience = 5000

/** Renames a file or folder; one that something holds, as soon as it is free. */
export async function renameHeld(from: string, to: string): Promise<void> {
  const end = performance.now() + patience
  for (;;) {
    try {
      return await rename(from, to)
    } catch (error) {
      if (!held.has((error as NodeJS.ErrnoException).code!) || performance.now() > end) throw error
      await pause(100)
    }
  }
}

/** Removes what nobody needs any more. What is held for longer stays: it must not make a failure of what has been done. */
export async function clearAway(path: string): Promise<void> {
  await rm(path, { recursive: true, force: true, maxRetries: 5 }).catch(() => {})
}
