import { day, meadow, night, scenes } from '../materials/backdrops'
import { costumeSize, drawCostume, drawScene, placeIcon, svg } from '../materials/pictures'
import { drawPlace } from '../media/places/place'
import { places, star } from '../media/places/places'

/** Half the width and height of the stage, where the middle of every backdrop lies. */
export const middle = [480, 360] as const

/** Walls have the colour that the paint editor begins with: children draw more of them without looking for it. */
export const wallColour = '#4c7dff'

const wall = 20

/**
 * A maze seen from above, # being a wall. Every second row and column is a lane, which is much wider than the walls.
 */
function drawMaze(rows: readonly string[]): string {
  const laneOf = (length: number, fields: number) => (length - (wall * (fields + 1)) / 2) / ((fields - 1) / 2)
  const [width, height] = [laneOf(960, rows[0]!.length), laneOf(720, rows.length)]
  const start = (field: number, lane: number) => Math.ceil(field / 2) * wall + Math.floor(field / 2) * lane
  const walls = rows.flatMap((row, down) =>
    [...row].flatMap((sign, right) => {
      if (sign !== '#') return []
      const size = `width="${right % 2 ? width : wall}" height="${down % 2 ? height : wall}"`
      return `<rect x="${start(right, width)}" y="${start(down, height)}" ${size}/>`
    }),
  )
  return svg(
    [0, 0, 960, 720],
    `<rect width="960" height="720" fill="#fff4d6"/><g fill="${wallColour}" shape-rendering="crispEdges">${walls.join('')}</g>`,
  )
}

const mazes = {
  迷宫: [
    '###########',
    '#   #     #',
    '# # # ### #',
    '# #   #   #',
    '# ##### ###',
    '# #     # #',
    '# # ### # #',
    '#   #     #',
    '###########',
  ],
  小迷宫: ['#######', '# #   #', '# # # #', '#   #  ', '#######'],
}

const launchPad = `<path d="M330 590h300l50 60H280z" fill="#8d9ac8"/><path d="M330 590h300v16H330z" fill="#ffd04d"/><path d="M360 606v44M440 606v44M520 606v44M600 606v44" stroke="#6f7bb0" stroke-width="8"/>`

/** What the lessons' projects take place in front of. */
export const backdrops = {
  草地: () => drawScene({ sky: day, ground: meadow, things: [['house', 830, 560, 160]] }),
  公园: () => drawScene(scenes.户外!.草地!),
  发射场: () => drawScene(scenes.奇妙世界!.月球!).replace('</svg>', `${launchPad}</svg>`),
  太空: () => drawScene(scenes.奇妙世界!.太空!),
  海底: () => drawScene(scenes.户外!.海底!),
  迷宫: () => drawMaze(mazes.迷宫),
  小迷宫: () => drawMaze(mazes.小迷宫),
  空地: () => svg([0, 0, 960, 720], '<rect width="960" height="720" fill="#fff4d6"/>'),
  /** The basket is a sprite there, and fruits fall from where the sun was. */
  果园: () => {
    const { things, ...orchard } = scenes.户外!.果园!
    const left = things.filter(([icon]) => icon !== 'basket' && icon !== 'sun-with-face')
    return drawScene({ ...orchard, things: left })
  },
  画纸: () => svg([0, 0, 960, 720], '<rect width="960" height="720" fill="#fffdf6"/>'),
  /** Wider than the stage, as scenes are. */
  跑道: () => svg([-160, 0, 1280, 720], `<g transform="translate(-160 0)">${drawPlace(places.track)}</g>`),
  夜空: () =>
    drawScene({
      sky: night,
      things: [
        ['crescent-moon', 820, 190, 110],
        ['star', 130, 130, 32],
        ['star', 330, 90, 24],
        ['star', 600, 130, 28],
        ['star', 160, 560, 28],
        ['star', 840, 600, 32],
      ],
    }),
} satisfies Record<string, () => string>

export type Backdrop = keyof typeof backdrops

/** The school's star has a face, and no icon. */
export const schoolStar = '米优星'

/** A costume, turned by so many degrees to the right: some icons are drawn aslant. */
export function drawSprite(drawing: string, turned = 0): string {
  const half = costumeSize / 2
  const own = drawing === schoolStar ? star([half, half, costumeSize * 0.86]) : undefined
  if (!own && !turned) return drawCostume(drawing)
  const content = own ?? placeIcon(drawing, half, costumeSize, costumeSize)
  // A corner that has turned aside needs room.
  const beyond = turned ? 34 : 0
  const size = costumeSize + 2 * beyond
  return svg(
    [-beyond, -beyond, size, size],
    `<g transform="rotate(${turned} ${half} ${half})">${content}</g>`,
  )
}
