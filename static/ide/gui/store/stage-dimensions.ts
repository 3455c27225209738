import { isPad } from '../kit/device'

export const STAGE_SIZE_MODES = {
  landscape_4_3: 'landscape_4_3',
  landscape_16_9: 'landscape_16_9',
  portrait: 'portrait',
} as const
export type StageSizeMode = keyof typeof STAGE_SIZE_MODES

export const standardStageWidth = 960
export const standardStageHeight = 720

/** Ratio of the sides, and the share of the window's height that the stage takes beside the editor. */
const shapes = {
  landscape_4_3: { widthDefault: 960, heightDefault: 720, across: 4, up: 3, share: 0.5 },
  landscape_16_9: { widthDefault: 1280, heightDefault: 720, across: 16, up: 9, share: 0.45 },
  portrait: { widthDefault: 700, heightDefault: 1000, across: 7, up: 10, share: 1 },
}

/** Chosen by the width of the device's screen when the page loads, whatever the window's size. */
const compact = isPad()
export const ipadLayoutType = () => compact
export const spacingBorderAdjustment = 2
export const menuHeightAdjustment = compact ? 55 : 77
/** Height that menu bar, stage header and sprite row take from the stage outside full screen. */
const fixedHeight = compact ? 234 : 248

export interface StageDimensions {
  /** On the screen. */
  width: number
  height: number
  /** In stage units. */
  widthDefault: number
  heightDefault: number
  scale: number
}

export function getStageDimensions(
  mode: StageSizeMode | string,
  isFullScreen = false,
  isPlayerOnly = false,
): StageDimensions {
  const { innerWidth, innerHeight } = window
  const shape = Object.hasOwn(shapes, mode) ? shapes[mode as StageSizeMode] : undefined
  const room = isFullScreen
    ? innerHeight - (isPlayerOnly ? 0 : menuHeightAdjustment) - spacingBorderAdjustment
    : Math.max(0, innerHeight - fixedHeight)
  if (!shape) {
    const standard = { widthDefault: standardStageWidth, heightDefault: standardStageHeight }
    return { ...standard, width: 0, height: isFullScreen ? room : 0, scale: 0 }
  }

  const { widthDefault, heightDefault, across, up, share } = shape
  // By the window, not the screen: a tablet may be held upright, or show two applications.
  const cap = isFullScreen ? (innerWidth / across) * up : innerHeight * share
  let height = Math.min(room, cap)
  let width = (height / up) * across
  if (!isFullScreen && mode !== 'portrait' && width > innerWidth / 3) {
    width = innerWidth / 3
    height = (width / across) * up
  }
  return { width, height, widthDefault, heightDefault, scale: width / widthDefault }
}

/** The open project's stage in stage units; imported pictures are prepared for it. */
export const curStageSize = { width: standardStageWidth, height: standardStageHeight }

export function setCurStageSize(width: number, height: number): void {
  Object.assign(curStageSize, { width, height })
}
