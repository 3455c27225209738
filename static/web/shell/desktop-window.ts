import type { TabletBridge } from '#ide/gui/page'
import { goesOnWith } from './entry/sign-in-again'

/** The desktop window that the page lives in. In a browser and in the tablet app most of this does nothing. */

let ask: (() => void) | undefined
let letGo: (() => Promise<boolean>) | undefined
/** Who asks again in a hurry gets the same answer. */
let leaving: Promise<boolean> | undefined

/** While the gate is shut, the application refuses to close the window and tells the page instead. */
function setCloseScratchFlag(open: boolean): void {
  globalThis.tavomiDesktop?.setGlobal('scratchData', { closeScratchFlag: open, guardsStudent: !open })
}

/** From here on closing the window leads back to the main window, which may be gone by then. */
export function guardWindow(): void {
  globalThis.tavomiDesktop?.on('window_close_request', askToClose)
  globalThis.tavomiDesktop?.on('student_change', async token => {
    const stays = await goesOnWith(token)
    if (!stays) leaving ??= letGo?.().finally(() => (leaving = undefined))
    globalThis.tavomiDesktop?.send('student_change_answer', !stays && ((await leaving) ?? true))
  })
  setCloseScratchFlag(false)
}

/** As the window's own cross does: the page puts its questions first. */
export function askToClose(): void {
  void (ask ?? closeWindow)()
}

/**
 * Lets a page put its questions before the window closes; hands back what takes them off again.
 * @param studentMayChange asked when the student makes room for another; true when the open work is safe
 */
export function askBeforeClosing(question: () => void, studentMayChange: () => Promise<boolean>): () => void {
  ask = question
  letGo = studentMayChange
  return () => {
    if (ask === question) ask = letGo = undefined
  }
}

export function closeHomePage(): void {
  globalThis.tavomiDesktop?.send('close_homepage')
}

/** For a window that cannot go on: the application ends, a browser loads the page anew. */
export function endApp(): void {
  if (globalThis.tavomiDesktop) globalThis.tavomiDesktop.send('exit_app')
  else location.reload()
}

/** In the tablet app back to its own pages. A tab that the browser does not let us close goes to the school's first page. */
function leaveTab(): void {
  // Whatever opens here next is another launch.
  sessionStorage.removeItem('project_url')
  const { UIManager } = (globalThis as { tavomi?: TabletBridge }).tavomi ?? {}
  if (UIManager?.pop) UIManager.pop()
  else {
    window.close()
    if (!window.closed) location.replace('/')
  }
}

/**
 * Closes the class window and brings the main window back, which opens while the page still does its `last` work. In a
 * browser the tab is left.
 */
export async function closeWindow(last?: Promise<unknown>): Promise<void> {
  // Sent first: with its last window the application would end.
  globalThis.tavomiDesktop?.send('create_homepage', false)
  if (last) await last
  if (!globalThis.tavomiDesktop) {
    leaveTab()
    return
  }
  giveWay()
}

/** Closes this window alone: another one goes on with what it has shown. */
export function giveWay(): void {
  setCloseScratchFlag(true)
  globalThis.tavomiDesktop?.closeWindow()
}
