/*
 * Connects what pages send to the code that acts on it. The shell's `message` event brings a
 * window, a channel name and arguments; the name picks an entry of `handlers`, which gets the
 * application and the sending window ahead of the arguments. What an entry returns goes nowhere,
 * so an answer has to be sent with `sendTo`. Other events of the shell, such as downloads, are
 * dealt with apart from that table.
 */
import type { ShellWindow } from '#platform/shell/shell-window'
import { type Application, sendTo } from './application'
import { outside } from './capabilities/outside'
import type { ChannelsToMain } from './channels'
import { mainWindowDownload } from './courseware-download'
import type { Globals } from './desktop'
import { checkScripts } from './page-folders/check-scripts'
import { restart } from './restart'
import { leaveClassWindows } from './student-change'
import { setFullVolume } from './system-volume'
import { updateHandlers } from './update/update-app'
import { openClassWindow, openMainWindow, openPythonWindow } from './windows'

export type ChannelHandlers = {
  [Channel in keyof ChannelsToMain]?: (
    app: Application,
    from: ShellWindow,
    ...args: ChannelsToMain[Channel]
  ) => void
}

/** What the main process does with each message of a page. */
const handlers: ChannelHandlers = {
  create_homepage: app => openMainWindow(app),
  open_scratch: (app, _from, ...request) => openClassWindow(app, ...request),
  open_python: (app, _from, ...request) => openPythonWindow(app, ...request),
  reload_app: app => void restart(app),
  exit_app: app => void app.end(),
  check_static: app => void checkScripts(app),
  ...updateHandlers,
  close_homepage({ launch, mainWindow }) {
    if (!launch.guide && !launch.tokenStart) void mainWindow?.close()
  },
  close_other_windows({ shell }, from) {
    for (const window of shell.windows) if (window !== from) void window.close()
  },
  student_leaves: async (app, from) => {
    // On a false result nothing is sent, so the page cannot count on an answer.
    if (await leaveClassWindows(app)) sendTo(from, 'student_may_leave')
  },
  toggle_devTools: async ({ shell }) => {
    // Windows are asked one after another, and the first with the focus ends the search; when none
    // has it, nothing happens.
    for (const window of shell.windows) if (await window.hasFocus()) return window.toggleDevTools()
  },
  set_full_volume: () => setFullVolume(process.platform),
  mainWindow_download(app, from, address, savePath) {
    if (from === app.mainWindow) void mainWindowDownload.start(from, address, savePath)
  },
  cancel_mainWindow_download(app, from) {
    if (from === app.mainWindow) mainWindowDownload.cancel()
  },
}

/** From now on the messages of every page are heard. */
export function registerChannels(app: Application): void {
  app.shell.events.on('download', (window, state, file) => sendTo(window, 'linkDownload', state, file))
  app.shell.events.on('outside', address => void outside().open(address))
  app.shell.events.on('global', (window, name, value) => {
    // A later value from the same window replaces its earlier one; other globals are not kept
    // here.
    if (name === 'scratchData') app.gates.set(window, value as Globals['scratchData'])
  })
  app.shell.events.on('message', (window, channel, args) => {
    // Looks at the table's own keys alone: a channel named `toString` would otherwise find the
    // function that objects inherit. A name without an entry is ignored.
    const handler = Object.hasOwn(handlers, channel) ? handlers[channel as keyof ChannelsToMain] : undefined
    ;(handler as ((app: Application, from: ShellWindow, ...args: unknown[]) => void) | undefined)?.(
      app,
      window,
      ...args,
    )
  })
}
