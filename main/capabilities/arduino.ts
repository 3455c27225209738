import { chmod, mkdir, readFile, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { installDriver } from '#arduino/driver'
import { listPorts, tryPort } from '#arduino/ports'
import { findUploader, keepUploadsTo, upload } from '#arduino/uploader'
import { toolsFolder } from '../static-folder'
import { userDataFolder } from '../user-data'

const tools = join(toolsFolder, 'arduino')
const platform = { os: process.platform, tools, environment: process.env }
/** An installation may be read-only. */
const programFile = join(userDataFolder, 'hex-file/temp.ino.with_bootloader.hex')

let known: string[] = []

function knownPort(name: string): string {
  if (!known.includes(name)) throw new Error('Illegal port')
  return name
}

/** The robot's hardware: what `robot-page-bridge.ts` makes the page's own object of. */
export const arduino = () => ({
  async ports(): Promise<string[]> {
    known = await listPorts()
    keepUploadsTo(known)
    return known
  },
  async tryPort(name: string): Promise<void> {
    await tryPort(knownPort(name))
  },
  async writeProgram(text: string): Promise<void> {
    await mkdir(dirname(programFile), { recursive: true })
    await writeFile(programFile, text)
  },
  readProgram: () => readFile(programFile, 'utf8'),
  async upload(port: string, hear: (kind: 'progress' | 'message', piece: string) => void): Promise<number> {
    const uploader = findUploader(platform)
    if (!uploader) throw new Error('No avrdude found')
    return upload(uploader, knownPort(port), programFile, hear)
  },
  /** The uploader that comes along may have lost its permission on the way. */
  async makeExecutable(): Promise<void> {
    await chmod(join(tools, 'avr/avrdude'), 0o755)
  },
  /** The uploader's permissions, for the log. */
  async permissions(): Promise<string> {
    const uploader = findUploader(platform)
    if (!uploader) return 'No avrdude found'
    const { mode } = await stat(uploader.program)
    return `${(mode & 0o777).toString(8)} ${uploader.program}`
  },
  /** Answers what has gone wrong, if anything. */
  async installDriver(): Promise<string> {
    if (process.platform !== 'win32') throw new Error('Only Windows needs the driver')
    return installDriver(join(tools, 'avr'))
  },
})
