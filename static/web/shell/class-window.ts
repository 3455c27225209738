/** The desktop window that the page lives in. In a browser and in the tablet app all this does nothing. */

/** While shut, the application refuses to close the window and tells the page instead. */
export function setCloseScratchFlag(open: boolean): void {
  globalThis.tavomiDesktop?.setGlobal('scratchData', { closeScratchFlag: open })
}

export function closeHomePage(): void {
  globalThis.tavomiDesktop?.send('close_homepage')
}

/** Closes the class window and brings the main window back. */
export function closeWindow(): void {
  setCloseScratchFlag(true)
  // Sent first: with its last window the application would end.
  globalThis.tavomiDesktop?.send('create_homepage', false)
  globalThis.tavomiDesktop?.closeWindow()
}
