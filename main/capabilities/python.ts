import { chmod, readFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { PageContext } from '#platform/shell/page-context'
import { findInterpreter, interpreterPlaces } from '../python/interpreter'
import type { Hear, RunningProgram } from '../python/program'
import { locate } from '../python/project-folder'
import { endPrograms, noteProgram } from '../python/running-programs'
import { selfTest } from '../python/self-test'
import { holdsGbk } from '../python/text-encoding'
import { toolsFolder } from '../static-folder'
import { userDataFolder } from '../user-data'
import { pythonProject, pythonProjectFolder } from './python-project'

const platform = {
  os: process.platform,
  toolsFolder,
  environment: process.env,
}

interface Run {
  stop: AbortController
  /** Missing until the interpreter has started. */
  program?: RunningProgram
}

/** The Python interpreter of this computer. */
export function python({ signal }: PageContext) {
  const runs = new Map<number, Run>()

  async function runFile(own: Run, route: string, hear: Hear): Promise<number> {
    const { asksSilently, programStart, runProgram } = await import('../python/program')
    const file = await locate(pythonProjectFolder, route)
    const command = await interpreter()
    if (!command) throw new Error('No Python interpreter found')
    // On a full computer it runs as it is.
    await pythonProject()
      .writeProgramsInUtf8()
      .catch(() => {})
    const text = await readFile(file, 'latin1').catch(() => '')
    const textsInGbk = platform.os === 'win32' && (await holdsGbk(pythonProjectFolder))
    const needs = { textsInGbk, asksSilently: asksSilently(text) }
    const start = programStart(platform.os, command, file, platform.environment, needs)
    const end = AbortSignal.any([signal, own.stop.signal])
    own.program = runProgram(start, dirname(file), end, hear)
    return own.program.ended
  }

  return {
    /** Answers what is wrong with the interpreter, or nothing. */
    selfTest: async () => selfTest(await interpreter(), userDataFolder),

    /**
     * Runs a file of the project and answers its exit code when it has ended. It ends with its page, too.
     * @param run the page's own number for `input` and `stop`
     */
    async run(run: number, route: string, hear: Hear): Promise<number> {
      const own: Run = { stop: new AbortController() }
      runs.set(run, own)
      const ended = runFile(own, route, hear).finally(() => runs.delete(run))
      noteProgram({ stop: () => own.stop.abort(), ended })
      return ended
    },
    /** Types into the program's terminal. */
    async input(run: number, text: string): Promise<void> {
      runs.get(run)?.program?.type(text)
    },
    async stop(run: number): Promise<void> {
      runs.get(run)?.stop.abort()
    },
    endPrograms,
  }
}

async function interpreter(): Promise<string | undefined> {
  // On macOS the one that comes along may have lost its permission on the way.
  if (platform.os === 'darwin') await chmod(interpreterPlaces(platform)[0]!, 0o755).catch(() => {})
  return findInterpreter(platform)
}
