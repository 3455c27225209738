import { spawn } from 'node:child_process'

/** Text and title come as variables, in which nothing counts as a part of the script. */
const windowsScript = `Add-Type -AssemblyName System.Windows.Forms
[void][System.Windows.Forms.MessageBox]::Show($env:MESSAGE_TEXT, $env:MESSAGE_TITLE, 'OK', 'Error', 'Button1', 'DefaultDesktopOnly')`

const macScript = `on run {heading, message}
display dialog message with title heading buttons {"好"} default button 1 with icon caution
end run`

type Command = (title: string, text: string) => [program: string, ...args: string[]]

const commands: Partial<Record<NodeJS.Platform, Command>> = {
  // Behind the command interpreter, whose console is hidden: run so itself, it would hide its first window as well.
  win32: () => [
    'cmd',
    '/c',
    'powershell',
    '-NoProfile',
    '-EncodedCommand',
    Buffer.from(windowsScript, 'utf16le').toString('base64'),
  ],
  darwin: (title, text) => ['osascript', '-e', macScript, title, text],
  linux: (title, text) => ['zenity', '--error', '--no-markup', `--title=${title}`, `--text=${text}`],
}

/** Shows a message in a window of the system, for when there is no browser to show one. Resolves when it has been read. */
export async function showSystemMessage(title: string, text: string): Promise<void> {
  const command = commands[process.platform]?.(title, text)
  if (!command) return
  const [program, ...args] = command
  const env = { ...process.env, MESSAGE_TITLE: title, MESSAGE_TEXT: text }
  await new Promise<unknown>(done => {
    spawn(program, args, { stdio: 'ignore', env, windowsHide: true }).on('close', done).on('error', done)
  })
}
