import { execFile } from 'node:child_process'

/** Each way to set the system's volume to full; those that a computer lacks fail, which does not matter. */
const ways: Partial<Record<NodeJS.Platform, [program: string, ...args: string[]][]>> = {
  linux: [
    ['pactl', 'set-sink-volume', '@DEFAULT_SINK@', '100%'],
    ['amixer', '-q', 'set', 'Master', '100%', 'unmute'],
  ],
  win32: [
    [
      'powershell',
      '-NoProfile',
      '-Command',
      '$keys = New-Object -ComObject WScript.Shell; 1..50 | ForEach-Object { $keys.SendKeys([char]175) }',
    ],
  ],
}

export function setFullVolume(os: NodeJS.Platform): void {
  for (const [program, ...args] of ways[os] ?? []) execFile(program, args, { timeout: 10_000 }, () => {})
}
