import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { IPty } from 'node-pty'

/** Why Python programs can't run here: a detail for the log and the text for the student. */
export interface PythonFailure {
  /** Where it failed: at the program's file, at the interpreter's start, or in its run. */
  step: 'file' | 'start' | 'exit'
  errorInfo: string
  showInfo: string
}

const broken = 'python环境异常，请联系您的服务老师'

/**
 * Proves that the interpreter runs, by a program of one line. Answers the failure, or nothing when all is well.
 * @param patience milliseconds after which an interpreter that never ends counts as broken. After the computer was switched on, a virus scanner looks at
 * each of its files first.
 */
export async function selfTest(
  interpreter: string | undefined,
  folder: string,
  patience = 60_000,
): Promise<PythonFailure | undefined> {
  const program = join(folder, 'test.py')
  try {
    await writeFile(program, 'print(1)')
  } catch (error) {
    return { step: 'file', errorInfo: String(error), showInfo: '检测到软件异常，请退出塔沃米优重新进入' }
  }
  // A terminal ends with the code 1 when its program is missing, just as a working interpreter may.
  if (!interpreter) return { step: 'start', errorInfo: 'No Python interpreter found', showInfo: broken }
  let terminal: IPty
  try {
    // Loaded when first needed. Virus scanners take its native part away.
    const { spawn } = await import('node-pty')
    terminal = spawn(interpreter, [program], {
      name: 'xterm-256color',
      cols: 380,
      rows: 330,
      env: process.env,
    })
  } catch (error) {
    return { step: 'start', errorInfo: String(error), showInfo: broken }
  }
  try {
    const code = await exitCode(terminal, patience)
    if (code > 1) return { step: 'exit', errorInfo: String(code), showInfo: broken }
  } catch (error) {
    return { step: 'exit', errorInfo: String(error), showInfo: broken }
  }
}

function exitCode(terminal: IPty, patience: number): Promise<number> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      terminal.kill()
      reject(new Error(`No end after ${patience} ms`))
    }, patience)
    terminal.onExit(({ exitCode }) => {
      clearTimeout(timer)
      resolve(exitCode)
    })
  })
}
