import type { Capabilities } from './capabilities'

type Hear = (...values: unknown[]) => void

/**
 * Runs in every top page of ours, as text, before the page's own code: offers the bridge of the robot hardware, which
 * only pages that drive the robot ask for. Its names and callbacks are those that the robot IDE knows.
 */
export function offerRobotBridge(): void {
  const page = globalThis as unknown as { arduino?: object; initSerialport: () => void }
  if (window.top !== window) return

  function makeBridge(robot: Capabilities['arduino']) {
    const HEX_FILE = '/hex-file/temp.ino.with_bootloader.hex'
    const program = (path: string) =>
      path === HEX_FILE ? Promise.resolve() : Promise.reject(new Error(`Only ${HEX_FILE} can be used`))
    return {
      HEX_FILE,
      INO_FILE: '/ino-file/temp.ino',
      AVRDUDE: '/avr/avrdude',
      listPort(fail?: Hear, found?: Hear) {
        robot.ports().then(ports => {
          if (!ports.length) fail?.('No ports discovered. ')
          found?.(ports)
        }, fail)
      },
      linkPort(port?: string, fail?: Hear, done?: Hear) {
        if (!port) return fail?.('Illegal port')
        robot.tryPort(port).then(
          () => done?.(port),
          error => fail?.(port, error),
        )
      },
      /** `complete` gets the exit code: only 0 is a success. */
      uploadHex(port: string, progress?: Hear, message?: Hear, complete?: Hear, fail?: Hear) {
        const hear = (kind: string, piece: string) => (kind === 'progress' ? progress : message)?.(piece)
        robot.upload(port, hear).then(complete, fail)
      },
      addExeMode(fail: Hear, _done: Hear) {
        robot.makeExecutable().catch(fail)
      },
      checkAuth(hear: Hear) {
        robot.permissions().then(hear, () => hear())
      },
      /** `hear` gets what has gone wrong behind the installer's output, which is never kept. */
      installDriver(hear: Hear) {
        robot.installDriver().then(
          complaint => hear(undefined, complaint),
          error => hear(undefined, String(error)),
        )
      },
      writeFile(path: string, data: string, done?: Hear, fail?: Hear) {
        program(path)
          .then(() => robot.writeProgram(data))
          .then(() => done?.(), fail)
      },
      readFile(path: string, done?: Hear, fail?: Hear) {
        program(path)
          .then(() => robot.readProgram())
          .then(done, fail)
      },
    }
  }

  page.initSerialport = () => {
    const robot = globalThis.tavomiDesktop?.capabilities.arduino
    if (!robot) throw new Error('The bridge of the robot hardware is missing')
    page.arduino ??= makeBridge(robot)
  }
}
