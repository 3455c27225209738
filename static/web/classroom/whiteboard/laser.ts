/**
 * Paints the laser's dot on a canvas of its own at the first call and returns that same canvas
 * afterwards.
 */
export const laserSize = 50

let picture: HTMLCanvasElement | undefined

/** A round dot, red in the middle and yellow at the rim. */
export function laserPicture(): HTMLCanvasElement {
  if (picture) return picture
  picture = document.createElement('canvas')
  Object.assign(picture, { width: laserSize, height: laserSize })
  const context = picture.getContext('2d')!
  const radius = laserSize / 2
  const glow = context.createRadialGradient(radius, radius, 0, radius, radius, radius)
  glow.addColorStop(0, '#ff2a1f')
  glow.addColorStop(0.35, '#ff4d1f')
  glow.addColorStop(0.65, '#ff9a2e')
  // Beyond the radius the last stop's colour goes on, so its zero alpha keeps the square's corners
  // clear.
  glow.addColorStop(1, 'rgb(255 225 77 / 0%)')
  context.fillStyle = glow
  context.fillRect(0, 0, laserSize, laserSize)
  return picture
}
