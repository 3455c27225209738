/**
 * Scenes are plain data which drawScene turns into SVG: a sky running between two colours, two
 * hills if there is a ground, then the things in the order of their list, so that a later one
 * covers an earlier one. makeCatalogue takes the outer keys as group titles and the inner keys as
 * backdrop titles, and finds further search words through the names of the drawings. What a pair
 * means depends on its place: in sky the first colour is the upper end, in ground it is the far
 * hill.
 */
export type Colours = readonly [string, string]

/**
 * x grows to the right and y downwards. A thing stands on its y: the school at 480, 530 with size
 * 330 covers x from 315 to 645 and y from 200 to 530. In a scene 720 high the far hill waves
 * around 446.4 and the near one around 504. A title or a size also takes away the margin that
 * other scenes have around them. A drawing that the collection lacks makes drawScene throw.
 */
export interface Scene {
  /** 960 by 720 unless it says otherwise. */
  size?: [number, number]
  /** From the top down. */
  sky: Colours
  /** The far and the near hill. */
  ground?: Colours
  /** Drawings with the middle of their lower edge, and their size. */
  things: [icon: string, x: number, y: number, size: number][]
  /** Written across the top. */
  title?: string
}

/**
 * Shared by several scenes. A new colour changes the drawn file, and with it the name under which
 * each of those backdrops is stored, as that is made from the content.
 */
export const day: Colours = ['#7cc8ff', '#e3f6ff']
/**
 * As a sky this runs from y 0 to the scene's height only; in the margins above and below, the end
 * colours go on unchanged.
 */
export const dusk: Colours = ['#ff9d76', '#ffe3b0']
export const night: Colours = ['#141b4d', '#4a4f9c']
/**
 * 太空 has no ground, so there this fills the whole picture; 月球 sets two hills in front of it.
 */
const space: Colours = ['#0b0f33', '#2b1f5e']
/**
 * The lighter green goes to the far hill and the darker one to the near hill, which is drawn
 * second and covers the lower part of the first.
 */
export const meadow: Colours = ['#a5dd6c', '#7cc653']
/**
 * 沙滩 and 沙漠 share this under different skies, so a new tone shows in both.
 */
const sand: Colours = ['#ffe6a6', '#fbd27c']
const snow: Colours = ['#f4fbff', '#dcefff']
/**
 * Drawn as the same two waves as a meadow, since drawScene has no flat ground.
 */
const street: Colours = ['#b6bccd', '#8f97ad']

/** The catalogue's backdrops by group. */
export const scenes: Record<string, Record<string, Scene>> = {
  户外: {
    草地: {
      sky: day,
      ground: meadow,
      things: [
        ['sun', 820, 170, 120],
        ['cloud', 200, 180, 150],
        ['cloud', 520, 130, 110],
        ['tulip', 120, 640, 70],
        ['sunflower', 850, 660, 100],
      ],
    },
    森林: {
      sky: day,
      ground: ['#78b94f', '#5c9f3e'],
      things: [
        ['evergreen-tree', 90, 520, 260],
        ['deciduous-tree', 270, 500, 220],
        ['evergreen-tree', 420, 480, 180],
        ['deciduous-tree', 700, 490, 220],
        ['evergreen-tree', 870, 530, 280],
        ['brown-mushroom', 200, 650, 70],
        ['rock', 780, 670, 90],
      ],
    },
    果园: {
      sky: day,
      ground: meadow,
      things: [
        ['sun-with-face', 480, 150, 110],
        ['deciduous-tree', 160, 540, 300],
        ['red-apple', 110, 390, 40],
        ['red-apple', 200, 420, 40],
        ['deciduous-tree', 790, 540, 300],
        ['tangerine', 740, 400, 40],
        ['tangerine', 840, 380, 40],
        ['basket', 480, 640, 110],
      ],
    },
    沙滩: {
      sky: ['#59c3f5', '#c9f1ff'],
      ground: sand,
      things: [
        ['sun', 160, 160, 120],
        ['palm-tree', 830, 560, 320],
        ['sailboat', 420, 460, 120],
        ['spiral-shell', 240, 660, 70],
        ['umbrella-on-ground', 620, 640, 150],
      ],
    },
    雪地: {
      sky: ['#a9d4f5', '#eef8ff'],
      ground: snow,
      things: [
        ['snow-capped-mountain', 480, 480, 260],
        ['evergreen-tree', 120, 540, 200],
        ['evergreen-tree', 860, 560, 230],
        ['snowflake', 260, 150, 50],
        ['snowflake', 560, 110, 40],
        ['snowflake', 740, 210, 50],
      ],
    },
    沙漠: {
      sky: dusk,
      ground: sand,
      things: [
        ['sun', 700, 230, 130],
        ['cactus', 150, 590, 200],
        ['cactus', 850, 620, 150],
        ['rock', 440, 640, 100],
      ],
    },
    夜晚: {
      sky: night,
      ground: ['#3f6b5a', '#2f5547'],
      things: [
        ['crescent-moon', 780, 200, 120],
        ['star', 180, 120, 36],
        ['star', 380, 200, 28],
        ['star', 560, 100, 32],
        ['tent', 300, 620, 200],
        ['fire', 500, 650, 80],
        ['evergreen-tree', 860, 560, 230],
      ],
    },
    海底: {
      sky: ['#2f9be0', '#0d4f95'],
      ground: ['#e8cf93', '#d9b873'],
      things: [
        ['coral', 140, 600, 170],
        ['coral', 830, 620, 200],
        ['spiral-shell', 420, 670, 60],
        ['bubbles', 300, 260, 90],
        ['bubbles', 680, 180, 70],
      ],
    },
  },
  城市: {
    街道: {
      sky: day,
      ground: street,
      things: [
        ['office-building', 130, 510, 280],
        ['convenience-store', 380, 500, 190],
        ['bank', 600, 500, 200],
        ['office-building', 840, 510, 260],
        ['bus-stop', 270, 640, 110],
      ],
    },
    校园: {
      sky: day,
      ground: meadow,
      things: [
        ['cloud', 180, 170, 130],
        ['school', 480, 530, 330],
        ['deciduous-tree', 130, 560, 220],
        ['deciduous-tree', 840, 560, 220],
      ],
    },
    游乐园: {
      sky: ['#ffb3d1', '#fff0c9'],
      ground: meadow,
      things: [
        ['ferris-wheel', 190, 520, 300],
        ['circus-tent', 500, 530, 230],
        ['roller-coaster', 800, 520, 260],
        ['balloon', 380, 220, 90],
        ['balloon', 640, 190, 70],
      ],
    },
    小镇: {
      sky: dusk,
      ground: meadow,
      things: [
        ['house', 160, 540, 200],
        ['house-with-garden', 430, 530, 230],
        ['house', 780, 550, 220],
        ['evergreen-tree', 600, 520, 160],
      ],
    },
  },
  奇妙世界: {
    太空: {
      sky: space,
      things: [
        ['ringed-planet', 760, 330, 230],
        ['globe-showing-asia-australia', 180, 640, 210],
        ['star', 160, 120, 36],
        ['star', 420, 220, 26],
        ['star', 560, 90, 34],
        ['star', 470, 520, 30],
        ['star', 860, 560, 34],
      ],
    },
    月球: {
      sky: space,
      ground: ['#b9bccb', '#9a9eb3'],
      things: [
        ['globe-showing-asia-australia', 730, 290, 170],
        ['star', 140, 150, 34],
        ['star', 400, 100, 28],
        ['hole', 260, 650, 120],
        ['hole', 690, 620, 80],
      ],
    },
    城堡: {
      sky: ['#b9a6ff', '#ffe1f0'],
      ground: meadow,
      things: [
        ['rainbow', 250, 360, 280],
        ['castle', 560, 540, 360],
        ['rose', 180, 650, 80],
      ],
    },
    火山岛: {
      sky: dusk,
      ground: ['#9cc26b', '#7aa352'],
      things: [
        ['volcano', 480, 510, 340],
        ['palm-tree', 130, 580, 240],
        ['palm-tree', 850, 590, 250],
      ],
    },
  },
}
