/** The stage's layer groups, back to front. A drawable stays in the group that it was made in. */
export const BACKGROUND_LAYER = 'background'
export const VIDEO_LAYER = 'video'
export const PEN_LAYER = 'pen'
export const SPRITE_LAYER = 'sprite'
export const SUBTITLE_LAYER = 'subtitle'
export const GRID_LAYER = 'grid'

export const LAYER_GROUPS = [
  BACKGROUND_LAYER,
  VIDEO_LAYER,
  PEN_LAYER,
  SPRITE_LAYER,
  SUBTITLE_LAYER,
  GRID_LAYER,
] as const

export type LayerGroup = (typeof LAYER_GROUPS)[number]
