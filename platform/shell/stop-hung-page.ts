import type { ShellWindow } from './shell-window'

/**
 * Stops a page that hangs, for good: its window can only be closed. What no script does cannot be stopped. Then it is false,
 * and the process has ended: all windows that shared it are lost.
 */
export async function stopHungPage(window: ShellWindow): Promise<boolean> {
  // Without the first the page's next timer could block again, and without the frost while the window closes.
  void window.ask('Emulation.setScriptExecutionDisabled', { value: true })
  void window.ask('Runtime.terminateExecution')
  const stopped = await window.answers(2000)
  if (stopped) await window.ask('Page.setWebLifecycleState', { state: 'frozen' })
  else await endProcess(window)
  return stopped
}

async function endProcess(window: ShellWindow): Promise<void> {
  const { shell } = window
  const gone = new Promise<void>(done => {
    window.events.once('lost', done)
    window.events.once('closed', done)
  })
  shell.endsPages = true
  // The browser ends no page that is on its way to another one.
  await window.ask('Page.stopLoading')
  void window.ask('Page.crash')
  await gone
  // The other windows learn of it at the same moment.
  setTimeout(() => (shell.endsPages = false), 200)
}
