import { hostPage } from '#ide/gui/page'

/** The robot's hardware, as the desktop client puts it on the page around this one. Each part may be missing. */
export interface RobotBridge {
  HEX_FILE: string
  listPort?(fail: (error: unknown) => void, found: (ports: string[]) => void): void
  addExeMode?(fail: (error: unknown) => void, done: (text: string) => void): void
  checkAuth?(hear: (text?: string) => void): void
  installDriver?(hear: (text?: string, complaint?: string) => void): void
  writeFile?(path: string, text: string, done: () => void, fail: (error: unknown) => void): void
  uploadHex?(
    port: string,
    progress: (piece: string) => void,
    message: (text: string) => void,
    complete: (exitCode: number) => void,
    fail: (error: unknown) => void,
  ): void
}

interface RobotHost {
  arduino?: RobotBridge
  initSerialport?(): void
}

/** Outside the desktop client there is none. */
export function robotBridge(): RobotBridge | undefined {
  const host = hostPage as RobotHost
  if (!host.arduino) host.initSerialport?.()
  return host.arduino
}
