import { execFile } from 'node:child_process'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

export interface SchemeHandler {
  scheme: string
  /** Shown by the system when it asks which program to use. */
  title: string
  /** Program and arguments in front of the address. */
  command: string[]
  /** Picture file of a program that belongs in the menu. */
  icon?: string
}

/** The file by which a Linux desktop knows who opens the scheme's addresses. */
export function desktopEntry({ scheme, title, command, icon }: SchemeHandler): string {
  const quoted = command.map(part => `"${part.replaceAll(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`)
  return `[Desktop Entry]
Type=Application
Name=${title}
Exec=${quoted.join(' ')} %u
${icon ? `Icon=${icon}` : 'NoDisplay=true'}
StartupWMClass=${scheme}
MimeType=x-scheme-handler/${scheme};
`
}

/** Makes the program the handler of the scheme. Elsewhere than on Linux the installer has done so. */
export function registerScheme(handler: SchemeHandler): void {
  if (process.platform !== 'linux') return
  const folder = join(process.env.XDG_DATA_HOME ?? join(homedir(), '.local/share'), 'applications')
  const name = `${handler.scheme}-address.desktop`
  const entry = desktopEntry(handler)
  try {
    if (readFileSync(join(folder, name), 'utf8') === entry) return
  } catch {}
  try {
    mkdirSync(folder, { recursive: true })
    writeFileSync(join(folder, name), entry)
    execFile('xdg-mime', ['default', name, `x-scheme-handler/${handler.scheme}`], () => {})
  } catch {}
}
