/*
 * Turns a maze written as lines of text into a picture, and tells where each of its fields lies.
 * The drawing and the positions rest on the same size of a field, so whatever is placed by them
 * fits the hedges. All lines must be as long as the first, which alone is measured.
 */
import { placeIcon } from '../../materials/pictures'
import { height, width } from './place'

/** The maze of the Python lesson's program: # is a hedge, * where the star waits. */
export const smallMaze = ['#######', '#   # #', '### # #', '#     #', '# ###*#', '#######']

export const largeMaze = [
  '#############',
  '#   #     # #',
  '# # # ### # #',
  '# #   #   # #',
  '# ##### ### #',
  '#     #    *#',
  '#############',
]

/** The middle of a field on the picture. */
export function field(maze: readonly string[], row: number, column: number): [x: number, y: number] {
  const size = sizeOf(maze)
  // The maze is centred on the picture. In the small one a field measures 133.3, so the star in
  // row 4, column 5 lies at 906.7 and 560.
  return [
    width / 2 + (column + 0.5 - maze[0]!.length / 2) * size,
    height / 2 + (row + 0.5 - maze.length / 2) * size,
  ]
}

/**
 * The 0.6 lets the outer hedges run over the edge by 0.3 of a field on each side, in the direction
 * that is tighter.
 */
export const sizeOf = (maze: readonly string[]) =>
  Math.min(width / (maze[0]!.length - 0.6), height / (maze.length - 0.6))

/** A maze of hedges on a meadow, seen from above. */
export function drawMaze(maze: readonly string[]): string {
  const size = sizeOf(maze)
  const hedges = maze.flatMap((line, row) =>
    [...line].flatMap((sign, column) => {
      if (sign !== '#') return []
      const [x, y] = field(maze, row, column)
      return [{ x: x - size / 2, y: y - size / 2, row, column }]
    }),
  )
  const isHedge = (row: number, column: number) => maze[row]?.[column] === '#'
  // Neighbours grow together: each reaches over to the one at its right and the one below.
  const grown = (inset: number, lower: number) =>
    hedges
      .map(({ x, y, row, column }) => {
        const right = isHedge(row, column + 1) ? size : 0
        const below = isHedge(row + 1, column) ? size : 0
        const side = size - 2 * inset
        const rect = (w: number, h: number) =>
          `<rect x="${(x + inset).toFixed(1)}" y="${(y + inset + lower).toFixed(1)}" width="${(side + w).toFixed(1)}" height="${(side + h).toFixed(1)}" rx="${(size * 0.24).toFixed(1)}"/>`
        const both = right && below && isHedge(row + 1, column + 1)
        // Where four hedges form a square, one large piece also fills its middle. Otherwise two
        // bars form a corner and leave the field between them free.
        return both ? rect(right, below) : rect(right, 0) + (below ? rect(0, below) : '')
      })
      .join('')
  const flowers = hedges
    .filter((_, index) => index % 5 === 2)
    .map(({ x, y }, index) =>
      placeIcon(index % 2 ? 'cherry-blossom' : 'blossom', x + size / 2, y + size * 0.62, size * 0.26),
    )
  // Half a row and half a column on is the corner where the outer hedges end, so the sand fills
  // just the inside.
  const [left, top] = field(maze, 0.5, 0.5)
  return `<rect width="${width}" height="${height}" fill="#a9df86"/><rect x="${left}" y="${top}" width="${width - 2 * left}" height="${height - 2 * top}" fill="#f8e6b8"/><g fill="#e6cd92">${grown(size * 0.04, size * 0.14)}</g><g fill="#3f9a55">${grown(size * 0.05, size * 0.07)}</g><g fill="#62bd62">${grown(size * 0.05, -size * 0.04)}</g><g fill="#7fd077">${grown(size * 0.24, -size * 0.08)}</g>${flowers.join('')}`
}
