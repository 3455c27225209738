/**
 * Tries a fresh canvas for WebGL, then under its older name.
 */
export function hasWebGl(): boolean {
  const canvas = document.createElement('canvas')
  return Boolean(canvas.getContext('webgl') ?? canvas.getContext('experimental-webgl'))
}
