import { type ChildProcess, spawn } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { uploadsEnded } from '#arduino/uploader'
import { schoolOrigins } from '#common/deployment'
import { exerciseFrame, reviewBridge } from '#common/review-bridge'
import type { GlobalSetting } from '#common/school/settings'
import {
  BrowserForbiddenError,
  BrowserOutdatedError,
  BrowserStartError,
} from '#platform/shell/browser-process'
import { findBrowsers } from '#platform/shell/find-browser'
import { lockInstance } from '#platform/shell/instance-lock'
import { pageOrigin } from '#platform/shell/page-server'
import { registerScheme } from '#platform/shell/register-scheme'
import { SettingsStore } from '#platform/shell/settings-store'
import { Shell, type ShellOptions } from '#platform/shell/shell'
import { trustSystemCertificates } from '#platform/shell/system-certificates'
import { showSystemMessage } from '#platform/shell/system-message'
import { mayReplace, removeOldVersions } from '#platform/updater/installed-versions'
import { type Application, newLaunchState, setGlobal } from './application'
import { capabilities } from './capabilities'
import { registerChannels } from './channel-handlers'
import { CrashReports, type ReportedUser } from './crash-reports'
import { readDeployment } from './deployment-settings'
import { engineSwitches, oldestBrowser, ownSwitches } from './engine-switches'
import { askToEndSilent } from './hung-application'
import { keepOpenWork } from './keep-open-work'
import { knowsToken } from './knows-token'
import { handleSchemeAddress, handleSecondInstance } from './later-launches'
import { readLaunch } from './launch-values'
import { lends } from './lent'
import { awaitLocalService } from './local-service'
import { restoreFolders } from './page-folders/replace'
import { recoverBrowser, recoverHungWindows } from './recovery'
import { nextStart } from './relaunch-process'
import { offerRobotBridge } from './robot-page-bridge'
import { staticFolder } from './static-folder'
import { installation } from './update/updates-folder'
import { coursewareFolder, userDataFolder } from './user-data'
import { applicationVersion } from './version'
import { openFirstWindow } from './windows'

const headlessSwitch = '--headless'
const script = process.argv[1]!
const given = process.argv.slice(2).filter(argument => argument !== headlessSwitch)
const headless = process.argv.includes(headlessSwitch)
// Every account of this computer reads what a program was started with, and the address may hold the login.
process.title = 'tavomi'
const folder = join(import.meta.dirname, '..')

// A terminal that has been closed takes no text any more: each line would be an error, which would be told in a line.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})

/** What the student still reads. */
let told: Promise<void> | undefined
function failStart(error: unknown): void {
  console.error(error)
  told ??= tell(whyNoWindow(error))
  void told.then(() => process.exit(1))
}
process.on('uncaughtException', failStart)

mkdirSync(userDataFolder, { recursive: true })
const config = new SettingsStore(join(userDataFolder, 'config.json'))
const engineSettings = (config.get('setting') ?? {}) as Partial<GlobalSetting>
// An installation brings the school's own.
const deployment = readDeployment([join(folder, '..'), userDataFolder], process.env)
Object.assign(globalThis, { tavomiDeployment: deployment })
const reports = new CrashReports(deployment.errorReports, config.get('user') as ReportedUser | undefined)

let app: Application | undefined
const later: string[][] = []
let ending = false

function hearSecond(args: string[]): boolean {
  if (ending) return false
  // The local service may have ended meanwhile. One that the other start has brought along ends with it.
  setTimeout(() => void awaitLocalService(deployment.apiOrigin), 1000)
  if (!app) later.push(args)
  else if (process.platform === 'darwin' && args.length === 2 && args[1]!.startsWith('tavomi:'))
    void handleSchemeAddress(app, args[1]!)
  else void handleSecondInstance(app, args)
  return true
}

/** Nobody sees the console of a client that was started by its picture. */
async function tell(text: string): Promise<void> {
  console.error(text)
  if (!headless) await showSystemMessage('塔沃米优', text)
}

function whyNoWindow(error: unknown): string {
  if (error instanceof BrowserForbiddenError)
    return '这台电脑上有一条规则，不让别的软件使用浏览器，所以塔沃米优打不开。请安装没有这条规则的 Chrome 或 Edge，或者请管理这台电脑的人帮忙。'
  if (error instanceof BrowserOutdatedError)
    return '这台电脑上的浏览器太旧了，塔沃米优打不开。请先更新 Chrome 或 Edge，再重新打开。'
  if (error instanceof BrowserStartError)
    return `浏览器无法启动：请单独打开 ${executables[0]} 看看它是否正常，或者用环境变量 TAVOMI_BROWSER 指定另一个浏览器。`
  const { code, message } = error as NodeJS.ErrnoException
  if (code === 'ENOSPC') return '磁盘已经满了，塔沃米优打不开。请先删除一些不需要的文件，再重新打开。'
  return `塔沃米优打不开，请重新启动电脑再试一次。\n（${message}）`
}

const executables = findBrowsers()
if (!executables.length) {
  await tell('没有找到浏览器：请安装 Chrome、Edge 或 Chromium，或者用环境变量 TAVOMI_BROWSER 指定它的位置。')
  process.exit(1)
}
if (process.platform === 'linux' && !headless && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) {
  console.error(`这台电脑没有显示器：用 npm start -- ${headlessSwitch} 可以不显示窗口运行。`)
  process.exit(1)
}

registerScheme({
  scheme: 'tavomi',
  title: '塔沃米优',
  command: [process.execPath, script],
  icon: installation && join(script, '../icon.svg'),
})

const options: ShellOptions = {
  executables,
  headless,
  pages: folder,
  folder: userDataFolder,
  switches: [
    ...engineSwitches(engineSettings, process.platform, join(folder, 'static')),
    ...(process.env.TAVOMI_BROWSER_SWITCHES?.split(' ') ?? []),
  ],
  ownSwitches,
  oldestBrowser,
  title: '塔沃米优',
  products: `tavomi/${applicationVersion} electron/${applicationVersion}`,
  bridgeName: 'tavomiDesktop',
  facts: {
    version: applicationVersion,
    installation: installation !== undefined,
    replaceable: installation !== undefined && mayReplace(installation),
    // The application's own place: an update of it lies elsewhere.
    inApplicationsFolder:
      process.platform !== 'darwin' || !installation || script.startsWith('/Applications/'),
    os: process.platform,
    coursewareAddress: `${pageOrigin}/courseware`,
  },
  everywhere: { tavomiDeployment: deployment },
  ownPages: { tavomiRelay: true },
  script: `(${offerRobotBridge})();`,
  frameScript: `(${reviewBridge})(${JSON.stringify(exerciseFrame)})`,
  stores: {
    config,
    courseware: new SettingsStore(join(userDataFolder, 'courseware.json')),
    /** What belongs to the open Python project, and is not part of it. */
    python: new SettingsStore(join(userDataFolder, 'python.json')),
  },
  capabilities,
  lends,
  trusted: [new URL(deployment.siteOrigin).origin],
  relayOrigins: schoolOrigins(deployment),
  folders: { '/courseware/': coursewareFolder },
}

const lock = await lockInstance(userDataFolder, [script, ...given], {
  onSecond: hearSecond,
  endSilent: () => askToEndSilent(options),
  outOfReach: () => tell('塔沃米优已经打开了，请在任务栏里找到它的窗口。'),
})
if (!lock) process.exit()

await restoreFolders(staticFolder)
let startService = () => {}
const servicesReady = new Promise<void>(done => {
  startService = () => done(awaitLocalService(deployment.apiOrigin))
})
const shell = await Shell.start({ ...options, servicesReady })

const launch = newLaunchState(readLaunch(given.length === 1 ? given[0]! : ''))
// The browser takes longest to start. Whether it can, the first window tells.
if (!launch.lookUrl) shell.engine('ours').catch(() => {})
// While the browser starts, and before anything leaves this computer: the system may take a moment.
trustSystemCertificates()
startService()
if (installation) void removeOldVersions(installation, join(folder, '..'))

async function end(code = process.exitCode): Promise<void> {
  if (ending) return
  ending = true
  await keepOpenWork(running)
  await Promise.all([shell.end(), reports.sent, uploadsEnded()])
  await lock!.release()
  await told
  process.exit(code)
}

/** The application from a restart on. */
let next: ChildProcess | undefined
let isToldToEnd = false

async function relaunch(): Promise<void> {
  if (ending) return
  ending = true
  await keepOpenWork(running)
  await Promise.all([shell.end(), uploadsEnded()])
  await lock!.release()
  if (isToldToEnd) process.exit()
  // A token has done its work: with it an earlier student would be signed in again.
  const args = process.argv.slice(1).filter(argument => !readLaunch(argument).token)
  // The local service would end with the process that has started it. Who is connected to its starter is waited for.
  const keepsService = Boolean(globalThis.startLocalService) || process.connected
  next = spawn(process.execPath, args, nextStart(process.platform, keepsService))
  if (keepsService) await new Promise(done => next!.once('close', done))
  process.exit(next.exitCode ?? undefined)
}

const running: Application = {
  shell,
  launch,
  gates: new Map(),
  knowsToken: token => servicesReady.then(() => knowsToken(token)),
  relaunch,
  end: () => end(),
}
setGlobal(running, '__static', `${pageOrigin}/static`)
registerChannels(running)
recoverHungWindows(running)

process.off('uncaughtException', failStart)
process.on('uncaughtException', error => {
  console.error(error)
  reports.send('main', error)
  // A fault here is no reason to close the windows in which children work.
  if (ending || shell.windows.size > 0) return
  told ??= tell(whyNoWindow(error))
  void end(1)
})
// The last one comes when the console window closes.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
  process.on(signal, () => {
    isToldToEnd = true
    if (!next) void end()
    // On Windows the next one has heard it as well, and would be ended in the middle of its work.
    else if (process.platform !== 'win32') next.kill(signal)
  })
shell.events.on('browserLost', windows => {
  if (!ending) void recoverBrowser(running, windows)
})
shell.events.on('lost', what => reports.send(what, 'The process has ended'))
shell.events.on('failed', error => {
  console.error(error)
  reports.send('main', error)
})
shell.events.on('notOpened', error => {
  if (!(error instanceof BrowserStartError)) console.error(error)
  reports.send('main', error)
  told ??= tell(whyNoWindow(error))
  process.exitCode = 1
})
shell.events.on('closed', (_window, left) => {
  if (left === 0 && !launch.reopening) void end()
})

const { tokenStart } = launch
await openFirstWindow(running)
app = running
// Whoever has pressed the same link again meanwhile has its window now, unless the school has not confirmed its login.
const done = new Set(launch.tokenStart === tokenStart ? [String([script, ...given])] : [])
for (const args of later.splice(0)) {
  if (!done.has(String(args))) hearSecond(args)
  done.add(String(args))
}
