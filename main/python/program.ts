import { spawn as spawnProcess } from 'node:child_process'
import { delimiter, dirname } from 'node:path'
import { spawn } from 'node-pty'

export interface ProgramStart {
  command: string
  args: string[]
  env: Record<string, string | undefined>
}

/**
 * How a program file is run on a system.
 * @param textsInGbk the program may read some, as Python on a Chinese Windows expects; otherwise texts are UTF-8
 */
export function programStart(
  os: NodeJS.Platform,
  interpreter: string,
  file: string,
  environment: Record<string, string | undefined>,
  textsInGbk = false,
): ProgramStart {
  // Compiled copies of the student's modules would turn up in the project.
  const env = { ...environment, PYTHONDONTWRITEBYTECODE: '1' }
  if (os === 'win32') {
    // Programs that start Python themselves get the same one. Windows writes the name in several ways.
    const name = Object.keys(env).find(key => key.toLowerCase() === 'path') ?? 'Path'
    Object.assign(env, { [name]: `${dirname(interpreter)}${delimiter}${environment[name] ?? ''}` })
    if (!textsInGbk) Object.assign(env, { PYTHONUTF8: '1' })
  }
  return { command: interpreter, args: [file], env }
}

/** What ends a program and everything that it has started: a command, or a signal to the group of this number. */
export function programEnd(os: NodeJS.Platform, id: number): { command: string[] } | { group: number } {
  return os === 'win32' ? { command: ['taskkill', '/pid', String(id), '/t', '/f'] } : { group: -id }
}

export interface RunningProgram {
  /** The exit code, once all output has been heard. */
  ended: Promise<number>
  type(text: string): void
}

/** Runs a program in a terminal until it ends or the signal comes. */
export function runProgram(
  { command, args, env }: ProgramStart,
  folder: string,
  signal: AbortSignal,
  hear: (output: string) => void,
): RunningProgram {
  const terminal = spawn(command, args, { name: 'xterm-256color', cols: 380, rows: 330, cwd: folder, env })
  const output = gatherOutput(hear)
  terminal.onData(output.add)
  const stop = () => endProgram(terminal.pid)
  signal.addEventListener('abort', stop)
  if (signal.aborted) stop()
  return {
    ended: new Promise(done =>
      terminal.onExit(({ exitCode }) => {
        signal.removeEventListener('abort', stop)
        output.flush()
        done(exitCode)
      }),
    ),
    type: text => terminal.write(text),
  }
}

function endProgram(id: number): void {
  const end = programEnd(process.platform, id)
  if ('command' in end) {
    const [command, ...args] = end.command
    spawnProcess(command!, args, { windowsHide: true }).on('error', () => {})
    return
  }
  try {
    process.kill(end.group, 'SIGKILL')
  } catch {
    // It has just ended by itself.
  }
}

/** Output that comes within these milliseconds belongs together, an error message for instance. */
const quiet = 30
const longest = 100
/** Nobody reads more than the newest characters of a program that prints without end. */
const newest = 200_000

/** Hands output on in pieces that belong together. */
export function gatherOutput(hear: (output: string) => void) {
  let waiting = ''
  let pause: ReturnType<typeof setTimeout> | undefined
  let limit: ReturnType<typeof setTimeout> | undefined
  function flush(): void {
    clearTimeout(pause)
    clearTimeout(limit)
    limit = undefined
    if (waiting) hear(waiting)
    waiting = ''
  }
  return {
    add(text: string): void {
      waiting = (waiting + text).slice(-newest)
      clearTimeout(pause)
      pause = setTimeout(flush, quiet)
      limit ??= setTimeout(flush, longest)
    },
    flush,
  }
}
