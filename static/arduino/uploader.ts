import { spawn } from 'node:child_process'
import { accessSync, constants, statSync } from 'node:fs'
import { copyFile } from 'node:fs/promises'
import { basename, delimiter, dirname, join, resolve } from 'node:path'

export interface Platform {
  os: NodeJS.Platform
  /** Folder of the tools that come with the application. */
  tools: string
  environment: Record<string, string | undefined>
}

export interface Uploader {
  program: string
  /** Its own configuration; one that is installed on the computer knows where that is. */
  configuration?: string
}

/** Where the uploader may be, best first: the setting, the one that comes along, the PATH. */
export function uploaderPlaces({ os, tools, environment }: Platform): Uploader[] {
  const setting = environment.TAVOMI_AVRDUDE
  if (setting) return [{ program: setting }]
  const name = os === 'win32' ? 'avrdude.exe' : 'avrdude'
  const shipped = {
    program: join(tools, 'avr', name),
    configuration: join(tools, 'avr', os === 'win32' ? 'avrdude_win.conf' : 'avrdude.conf'),
  }
  const onPath = (environment.PATH ?? '')
    .split(delimiter)
    .filter(Boolean)
    .map(folder => ({ program: join(folder, name) }))
  return [shipped, ...onPath]
}

export function findUploader(platform: Platform): Uploader | undefined {
  return uploaderPlaces(platform).find(({ program }) => {
    try {
      accessSync(program, constants.X_OK)
      return statSync(program).isFile()
    } catch {
      return false
    }
  })
}

const uploadArguments = (configuration: string | undefined, port: string, file: string): string[] => [
  ...(configuration ? ['-C', configuration] : []),
  ...['-p', 'atmega328p', '-P', port, '-b', '115200', '-c', 'arduino', '-D'],
  ...['-U', `flash:w:${file}:i`],
]

/**
 * The uploader says so after some seconds, at each attempt. A board may miss the first one; who says nothing at the second
 * would be asked for half a minute.
 */
const silence = 'programmer is not responding'

/** After this time the board does not answer any more, and the port has to be free for the next upload. */
const longest = 30_000

/** The upload that runs. It goes on when its page is gone: half a program would leave the robot without any. */
let running: Promise<unknown> = Promise.resolve()

let current: { port: string; stop(): void } | undefined

/** Ends an upload whose board is no longer plugged in: the uploader would wait for its answers. */
export function keepUploadsTo(ports: readonly string[]): void {
  if (current && !ports.includes(current.port)) current.stop()
}

/** Resolves when no upload runs any more. */
export const uploadsEnded = (): Promise<unknown> => running

type Hear = (kind: 'progress' | 'message', piece: string) => void

function run(program: string, args: string[], folder: string, port: string, hear: Hear): Promise<number> {
  return new Promise((done, fail) => {
    hear('message', [program, ...args].join(' '))
    const child = spawn(resolve(program), args, {
      cwd: folder,
      stdio: ['ignore', 'pipe', 'pipe'],
      windowsHide: true,
    })
    const stop = () => void child.kill('SIGKILL')
    const timer = setTimeout(stop, longest)
    current = { port, stop }
    const written = { progress: '', message: '' }
    for (const [stream, kind] of [
      [child.stderr, 'progress'],
      [child.stdout, 'message'],
    ] as const)
      stream.setEncoding('utf8').on('data', (text: string) => {
        for (const piece of text.split('\n')) hear(kind, piece)
        // It may come in pieces.
        written[kind] += text
        if (Object.values(written).join('\n').split(silence).length > 2) stop()
      })
    child.on('error', fail)
    child.on('close', code => {
      clearTimeout(timer)
      current = undefined
      done(code ?? -1)
    })
  })
}

/**
 * Writes a program to the board. The uploader runs in the program's folder, beside a copy of its configuration: it reads
 * no path with letters that the system's language lacks.
 * @param hear gets each piece of a line that the uploader writes, and first its command line
 * @returns its exit code: only 0 is a success, whatever it has written
 */
export function upload(
  { program, configuration }: Uploader,
  port: string,
  file: string,
  hear: Hear,
): Promise<number> {
  const folder = dirname(file)
  const own = configuration && basename(configuration)
  const upload = running.then(async () => {
    if (own) await copyFile(configuration, join(folder, own))
    return run(program, uploadArguments(own, port, basename(file)), folder, port, hear)
  })
  running = upload.catch(() => {})
  return upload
}
