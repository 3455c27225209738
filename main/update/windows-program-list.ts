import { execFile } from 'node:child_process'

/** Spelled so by the Windows installer. */
const entry = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\tavomi'

/** Windows shows the version in its list of programs. The installer has written down its own there. */
export function listVersion(version: string): void {
  if (process.platform === 'win32')
    execFile('reg', ['add', entry, '/v', 'DisplayVersion', '/d', version, '/f'], () => {})
}
