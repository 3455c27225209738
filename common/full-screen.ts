/** The web views of tablets have no full screen of the system: the page fills theirs already. */
export async function fullscreen(): Promise<void> {
  await document.documentElement.requestFullscreen?.()
}

export async function cancelFullScreen(): Promise<void> {
  if (checkFull()) await document.exitFullscreen()
}

export function checkFull(): boolean {
  return Boolean(document.fullscreenElement)
}
