/** The seven graphic effects of a target; 0 means none. */
export interface GraphicEffects {
  color: number
  fisheye: number
  whirl: number
  pixelate: number
  mosaic: number
  brightness: number
  ghost: number
}

export const noEffects = (): GraphicEffects => ({
  color: 0,
  fisheye: 0,
  whirl: 0,
  pixelate: 0,
  mosaic: 0,
  brightness: 0,
  ghost: 0,
})
