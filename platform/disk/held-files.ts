import { existsSync } from 'node:fs'
import { rename, rm, writeFile } from 'node:fs/promises'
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

/** Written beside, flushed and renamed: a crash or a power cut leaves the old content or the new one. */
export async function writeWhole(
  file: string,
  content: string | Uint8Array,
  beside = `${file}.new`,
): Promise<void> {
  await writeFile(beside, content, { flush: true })
  await renameHeld(beside, file)
}

/** Puts a new folder in another one's place, which goes aside, and returns when the new one cannot come. */
export async function replaceHeld(folder: string, fresh: string, old: string): Promise<void> {
  await renameHeld(folder, old)
  await renameHeld(fresh, folder).catch(async error => {
    await renameHeld(old, folder)
    throw error
  })
}

/** A replacement that was cut short can leave a folder's place empty: the old one returns. */
export async function restoreHeld(folder: string, old: string): Promise<void> {
  if (!existsSync(folder) && existsSync(old)) await renameHeld(old, folder)
}

/** Removes what nobody needs any more. What is held for longer stays: it must not make a failure of what has been done. */
export async function clearAway(path: string): Promise<void> {
  await rm(path, { recursive: true, force: true, maxRetries: 5 }).catch(() => {})
}
