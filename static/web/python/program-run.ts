import { ref, shallowRef, watch } from 'vue'
import { $vmessage } from '../shell/services/toast'
import { usePythonProject } from './project-store'
import { report } from './report'
import { endItems } from './run-end'
import { programText } from './source-text'
import { addWindowsChunk, appendOutput, errorItem, type OutputItem, outputItem } from './terminal-text'

/** Runs the file that is shown, and holds what the output panel shows of it. */
export function useProgramRun() {
  const project = usePythonProject()
  const desktop = globalThis.tavomiDesktop
  const running = ref(false)
  const items = shallowRef<OutputItem[]>([])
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
    items.value = []
    const ended = () => run !== current || !running.value
    let lastOutput = ''
    let heard = false
    const hear = (output: string) => {
      // The file gets back what was added to it for the run.
      if (!heard) project.save()
      heard = true
      if (run !== current) return
      inputShown.value = running.value
      if (desktop.facts.os === 'darwin') items.value = appendOutput(items.value, outputItem(output))
      else {
        items.value = addWindowsChunk(items.value, output)
        lastOutput = items.value.at(-1)!.value
      }
    }
    let end: OutputItem[]
    try {
      await project.replaceText(tab, programText(tab.text, desktop.facts.os))
      if (ended()) return
      const code = await desktop.capabilities.python.run(run, tab.route, hear)
      end = endItems(code, lastOutput, tab.text.split('\n').length)
      if (code === 1) report('python运行情况', { info: lastOutput })
    } catch (error) {
      report('python运行情况', { info: String(error) })
      end = [errorItem('python环境异常，请联系您的服务老师')]
    } finally {
      project.save()
    }
    if (run !== current) return
    items.value = end.reduce(appendOutput, items.value)
    running.value = false
    inputShown.value = false
  }

  function stopCode(): void {
    if (!running.value) return
    running.value = false
    inputShown.value = false
    desktop?.capabilities.python.stop(current)
  }

  // A program without its files would not get far.
  watch(() => project.projects, stopCode)

  return {
    running,
    items,
    inputShown,
    covered,
    runCode,
    stopCode,
    clearValue(): void {
      covered.value = true
      stopCode()
    },
    /** Answers the program with a line. */
    enter(line: string): void {
      inputShown.value = false
      desktop?.capabilities.python.input(current, `${line}\r`)
    },
  }
}
