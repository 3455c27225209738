export function fullscreen(): Promise<void> {
  return document.documentElement.requestFullscreen()
}

export async function cancelFullScreen(): Promise<void> {
  if (checkFull()) await document.exitFullscreen()
}

export function checkFull(): boolean {
  return document.fullscreenElement !== null
}
