import { ref, shallowRef, watch } from 'vue'
import { $vmessage } from '../shell/services/toast'
import { type EndLine, endLines } from './error-texts'
import { report } from './log-fault'
import { usePythonProject } from './project-store'
import { openTerminal, shownText, write } from './terminal'

/** The message of an error is not longer, even where a function has called itself too often. */
const messageLines = 200

/** Runs the file that is shown, and holds what the output panel shows of it. */
export function useProgramRun() {
  const project = usePythonProject()
  const desktop = globalThis.tavomiDesktop
  const running = ref(false)
  const output = shallowRef(shownText(openTerminal()))
  const ending = shallowRef<EndLine[]>([])
  /** The program may be asking for something. */
  const inputShown = ref(false)
  /** Nothing has run yet, or its output was cleared away. */
  const covered = ref(true)
  /** What comes late from an earlier run belongs to nobody. */
  let current = 0

  async function runCode(): Promise<void> {
    if (!desktop) {
      $vmessage.show('网页版不支持python运行！请下载客户端塔沃米优上课')
      return
    }
    const tab = project.shown
    if (!tab?.text || tab.type === 'image') return
    const run = ++current
    covered.value = false
    running.value = true
    inputShown.value = true
    let terminal = openTerminal()
    output.value = shownText(terminal)
    ending.value = []
    const ended = () => run !== current || !running.value
    const hear = (text: string, anew: boolean) => {
      if (run !== current) return
      inputShown.value = running.value
      if (anew) terminal = openTerminal()
      write(terminal, text)
      output.value = shownText(terminal, text.length)
    }
    let end: EndLine[]
    try {
      await project.beginProgram()
      if (ended()) return
      const code = await desktop.capabilities.python.run(run, tab.route, hear)
      // On macOS the program's own words are all that is said.
      const message = desktop.facts.os === 'darwin' ? '' : terminal.lines.slice(-messageLines).join('\n')
      end = endLines(code, message, tab.route, tab.text.split('\n').length)
      if (code === 1) report('python运行情况', { info: message })
    } catch (error) {
      report('python运行情况', { info: String(error) })
      end = [{ text: 'python环境异常，请联系您的服务老师', isError: true }]
    } finally {
      project.endProgram()
    }
    if (run !== current) return
    ending.value = end
    running.value = false
    inputShown.value = false
  }

  function stopCode(): void {
    if (!running.value) return
    running.value = false
    inputShown.value = false
    desktop?.capabilities.python.stop(current)
  }

  function clearValue(): void {
    covered.value = true
    stopCode()
  }

  // A program without its files would not get far, and another project has printed nothing yet.
  watch(() => project.projects, clearValue)

  return {
    running,
    output,
    ending,
    inputShown,
    covered,
    runCode,
    stopCode,
    clearValue,
    /** Answers the program with a line. */
    enter(line: string): void {
      inputShown.value = false
      desktop?.capabilities.python.input(current, `${line}\r`)
    },
  }
}
