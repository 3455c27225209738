import { execFile } from 'node:child_process'

/**
 * Runs the installer of the serial port's driver, and answers what Windows says against it. Programs of ours cannot ask
 * for administrator's rights: the command interpreter does.
 */
export function installDriver(folder: string): Promise<string> {
  const options = { cwd: folder, encoding: 'buffer', windowsHide: true } as const
  return new Promise(done =>
    execFile('cmd', ['/c', 'SETUP.EXE'], options, (error, _output, complaint) => {
      // It speaks the system's language and encoding.
      const text = new TextDecoder('gbk').decode(complaint).trim()
      done(text || (typeof error?.code === 'string' ? error.message : ''))
    }),
  )
}
