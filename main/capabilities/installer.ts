import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

/** Of every installation on macOS; `scripts/installers/macos.js` writes it. */
const bundle = 'com.velqis.tavomi-mac'

/** The system's own installer works on after the application has ended, on macOS alone. */
export function installer() {
  return {
    async isRunning(): Promise<boolean> {
      if (process.platform !== 'darwin') return false
      const { stdout } = await promisify(execFile)('ps', ['-axo', 'command='])
      return stdout.split('\n').some(line => line.includes('ShipIt') && line.includes(bundle))
    },
  }
}
