import { type ChildProcess, execFile, spawn } from 'node:child_process'
import windowsScript from './system-volume.ps1?raw'

/** Each way to set the system's volume to full; those that a computer lacks fail, which does not matter. */
const programs: [program: string, ...args: string[]][] = [
  ['pactl', 'set-sink-volume', '@DEFAULT_SINK@', '100%'],
  ['amixer', '-q', 'set', 'Master', '100%'],
]

let lastRequest = Number.NEGATIVE_INFINITY

/** Stays, since it is asked for again every few seconds in class. */
let windowsHelper: ChildProcess | undefined

/** Each lesson begins with sound. From then on the family may mute it. */
export function setFullVolume(os: NodeJS.Platform): void {
  const begins = performance.now() - lastRequest > 60_000
  lastRequest = performance.now()
  if (os === 'linux')
    for (const [program, ...args] of programs) {
      const more = begins && program === 'amixer' ? ['unmute'] : []
      execFile(program, [...args, ...more], { timeout: 10_000 }, () => {})
    }
  if (os === 'win32') askWindowsHelper(begins ? 'unmute' : '')
}

/** A line on its input sets the volume once. It ends with its input, and so with the application. */
function askWindowsHelper(line: string): void {
  if (!windowsHelper) {
    const script = Buffer.from(windowsScript, 'utf16le').toString('base64')
    const helper = spawn('powershell', ['-NoProfile', '-NonInteractive', '-EncodedCommand', script], {
      stdio: ['pipe', 'ignore', 'ignore'],
      windowsHide: true,
    })
    windowsHelper = helper
    helper.on('error', () => {})
    helper.stdin.on('error', () => {})
    helper.on('close', () => (windowsHelper = undefined))
  }
  windowsHelper.stdin?.write(`${line}\n`)
}
