import { readFileSync, writeFileSync } from 'node:fs'
import { type BrowserOptions, BrowserProcess, BrowserStartError } from './browser-process'

/** The student's browsers: the one that worked last, or the first that does, is taken. */
export class BrowserChoice {
  /**
   * @param executables the next one to try first; those that don't work are taken out
   * @param lastFile keeps which one has worked
   */
  constructor(
    readonly executables: string[],
    readonly lastFile: string,
  ) {}

  async start(options: Omit<BrowserOptions, 'executable'>): Promise<BrowserProcess> {
    const { executables } = this
    const last = this.#workedLast()
    executables.sort((one, other) => Number(other === last) - Number(one === last))
    for (;;)
      try {
        return await BrowserProcess.start({ ...options, executable: executables[0]! })
      } catch (error) {
        // The last one is tried again at the next window.
        if (executables.length === 1 || !(error instanceof BrowserStartError)) throw error
        executables.shift()
      }
  }

  /** False when there is no other. */
  takeOut({ options: { executable } }: BrowserProcess): boolean {
    const others = this.executables.filter(file => file !== executable)
    if (!others.length) return false
    this.executables.splice(0, this.executables.length, ...others)
    return true
  }

  /** A browser that may not be driven can take ten seconds to show it: the next start begins with this one. */
  worked({ options: { executable } }: BrowserProcess): void {
    if (executable === this.#workedLast()) return
    try {
      writeFileSync(this.lastFile, executable)
    } catch {
      // No space left, for instance.
    }
  }

  #workedLast(): string | undefined {
    try {
      return readFileSync(this.lastFile, 'utf8')
    } catch {
      return undefined
    }
  }
}
