/**
 * The page that runs a block work offers this as `tavoPlayer` on its window. It is updated apart from the pages that use
 * it: the names stay as they are.
 */
export interface WorkPlayer {
  /** Who plays: programs read the name, and cloud values belong to the id. */
  setUserInfo(user: { id?: number; nickname?: string } | null): void
  /**
   * Settles when the work is ready to run.
   * @param id the work's, by which the service knows its cloud values
   */
  loadProject(address: string, id?: number): Promise<void>
  play(): void
  stop(): void
  /** Tells of every stop: the work's own, and those that `play` and `stop` begin with. Older players don't have it. */
  onStop?(listener: () => void): void
}
