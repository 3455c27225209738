import { askBox } from '#platform/shell/message-box'
import type { Application } from './application'

/** A restart closes every window: work that is open in a class must be saved first. */
export async function classesAreClosed(app: Application): Promise<boolean> {
  if (!app.classWindow && !app.pythonWindow) return true
  await askBox(app.shell, app.mainWindow, {
    title: '提示',
    text: '请先保存作品并关闭课堂窗口，再重新启动软件',
    buttons: ['知道了'],
  })
  return false
}

export async function restart(app: Application): Promise<void> {
  if (await classesAreClosed(app)) await app.relaunch()
}

/** Resolves when no class or Python window is open any more. */
export async function whenClassesClose(app: Application): Promise<void> {
  for (const window of [app.classWindow, app.pythonWindow])
    if (window) await new Promise<void>(done => void window.events.once('closed', () => done()))
}
