import { spawn } from 'node:child_process'

/** The system's own way to open an address. No shell reads it. */
const programs: Partial<Record<NodeJS.Platform, string[]>> = {
  linux: ['xdg-open'],
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
}

/** What lies outside the application. */
export function outside() {
  return {
    /** Opens a web page in the student's own browser. Other addresses do nothing. */
    async open(address: string): Promise<void> {
      const url = URL.canParse(address) ? new URL(address) : undefined
      if (url?.protocol !== 'http:' && url?.protocol !== 'https:') return
      const [program, ...args] = programs[process.platform] ?? []
      if (!program) return
      const started = spawn(program, [...args, url.href], { detached: true, stdio: 'ignore' })
      started.on('error', () => {})
      started.unref()
    },
  }
}
