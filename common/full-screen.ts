export function checkFull(): boolean {
  return document.fullscreenElement !== null
}
