import { spawn as spawnProcess } from 'node:child_process'
import { readSync } from 'node:fs'
import { delimiter, dirname } from 'node:path'
import { StringDecoder } from 'node:string_decoder'
import { type IPty, spawn } from 'node-pty'
import { newestLetters } from '#common/python-output'

export interface ProgramStart {
  command: string
  args: string[]
  env: Record<string, string | undefined>
}

/** What Windows has to know of a program. */
export interface ProgramNeeds {
  /** It may read texts in GBK, as Python on a Chinese Windows expects; otherwise texts are UTF-8. */
  textsInGbk?: boolean
  /** Its first words may be a question without any. */
  asksSilently?: boolean
}

export const asksSilently = (program: string) => /input\((''|"")?\)/.test(program)

/**
 * A terminal on Windows swallows a question without words that comes before any output. So this prints an empty line, and
 * then runs the student's program as it is. It is kept from modules that are named like Python's own.
 */
const lineFirst = [
  '-I',
  '-c',
  'import subprocess, sys; print(flush=True); sys.exit(subprocess.call([sys.executable, sys.argv[1]]))',
]

/** How a program file is run on a system. */
export function programStart(
  os: NodeJS.Platform,
  interpreter: string,
  file: string,
  environment: Record<string, string | undefined>,
  needs: ProgramNeeds = {},
): ProgramStart {
  // Compiled copies of the student's modules would turn up in the project.
  const env = { ...environment, PYTHONDONTWRITEBYTECODE: '1' }
  if (os === 'win32') {
    // Programs that start Python themselves get the same one. Windows writes the name in several ways.
    const name = Object.keys(env).find(key => key.toLowerCase() === 'path') ?? 'Path'
    Object.assign(env, { [name]: `${dirname(interpreter)}${delimiter}${environment[name] ?? ''}` })
    if (!needs.textsInGbk) Object.assign(env, { PYTHONUTF8: '1' })
  }
  const before = os === 'win32' && needs.asksSilently ? lineFirst : []
  return { command: interpreter, args: [...before, file], env }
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
  hear: Hear,
): RunningProgram {
  const size = { cols: 380, rows: 330 }
  const terminal = spawn(command, args, { name: 'xterm-256color', ...size, cwd: folder, env, encoding: null })
  const output = gatherOutput(hear)
  const letters = new StringDecoder()
  // Windows has texts all the same.
  const add = (piece: string | Buffer) => output.add(letters.write(piece))
  terminal.onData(add)
  if (process.platform !== 'win32') hearRest(terminal, add)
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

/**
 * The end of a program comes together with a piece of its output, which the terminal's stream takes for the last one. On a
 * busy computer there is more: it is read before the stream closes.
 */
function hearRest(terminal: IPty, hear: (piece: Buffer) => void): void {
  const stream = terminal as IPty & { fd: number; on(event: 'end', listener: () => void): void }
  stream.on('end', () => {
    const piece = Buffer.alloc(65_536)
    try {
      for (let length = 1; length > 0; ) {
        length = readSync(stream.fd, piece)
        hear(piece.subarray(0, length))
      }
    } catch {
      // Linux says so that nothing is left.
    }
  })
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
/** The page shows no more letters of output that goes on and on. */
const glimpse = 4000

/** Hears a piece of output; with `anew` it takes the place of all before. */
export type Hear = (output: string, anew: boolean) => void

/**
 * Hands output on in pieces that belong together. Of a program that prints faster than anybody reads, only glimpses;
 * when it pauses, everything that is kept follows.
 */
export function gatherOutput(hear: Hear) {
  const pieces: string[] = []
  let length = 0
  /** Letters at the end that nobody has heard yet. */
  let fresh = 0
  let hasSkipped = false
  let pause: ReturnType<typeof setTimeout> | undefined
  let limit: ReturnType<typeof setTimeout> | undefined

  const newest = (letters: number) => pieces.join('').slice(-letters)

  function flush(): void {
    clearTimeout(pause)
    clearTimeout(limit)
    limit = undefined
    if (fresh || hasSkipped) hear(newest(hasSkipped ? newestLetters : fresh), hasSkipped)
    fresh = 0
    hasSkipped = false
  }
  function glance(): void {
    limit = undefined
    hasSkipped ||= fresh > glimpse
    hear(newest(Math.min(fresh, glimpse)), false)
    fresh = 0
  }
  return {
    add(text: string): void {
      pieces.push(text)
      length += text.length
      while (length - pieces[0]!.length >= newestLetters) length -= pieces.shift()!.length
      fresh += text.length
      clearTimeout(pause)
      pause = setTimeout(flush, quiet)
      limit ??= setTimeout(glance, longest)
    },
    flush,
  }
}
