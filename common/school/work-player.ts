/** The page that runs a block work offers this as `tavoPlayer` on its window. */
export interface WorkPlayer {
  setUserInfo(user: { nickname?: string } | null): void
  /** Settles when the work is ready to run. */
  loadProject(address: string): Promise<void>
  play(): void
  stop(): void
}
