import type { ShellWindow } from '#platform/shell/shell-window'
import type { Application } from './application'
import type { ChannelsToMain } from './channels'

/** Whether the page of a class or Python window is there, and wants to be heard before its work goes. */
export function wantsToBeHeard(
  { gates }: Application,
  window: ShellWindow | undefined,
): window is ShellWindow {
  return window !== undefined && !window.closing && gates.get(window)?.guardsStudent === true
}

/** What the page says next on a channel; undefined when it has gone. */
export function pageAnswer<Channel extends keyof ChannelsToMain>(
  app: Application,
  window: ShellWindow,
  channel: Channel,
): Promise<ChannelsToMain[Channel] | undefined> {
  return new Promise(done => {
    const settle = (answer?: ChannelsToMain[Channel]) => {
      for (const end of listening) end()
      done(answer)
    }
    const listening = [
      window.events.on('closed', () => settle()),
      window.events.on('lost', () => settle()),
      app.shell.events.on('message', (from, name, args) => {
        if (from === window && name === channel) settle(args as ChannelsToMain[Channel])
      }),
    ]
  })
}
