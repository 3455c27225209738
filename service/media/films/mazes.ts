import { drawCat } from '../places/cat'
import { drawMaze, field, largeMaze, sizeOf } from '../places/maze'
import { star } from '../places/places'
import { at, confetti, type Film, swing } from './film'
import { gone, thinks } from './questions'

type Maze = readonly string[]

const moves: Record<string, readonly [down: number, right: number]> = {
  上: [-1, 0],
  下: [1, 0],
  左: [0, -1],
  右: [0, 1],
}

/** Where the way from the upper left corner leads after so many steps, and whether it went to the left last. */
function follow(way: string, steps: number): { row: number; column: number; left: boolean } {
  const place = { row: 1, column: 1, left: false }
  for (const [index, step] of [...way].entries()) {
    const part = Math.min(1, Math.max(0, steps - index))
    const [down, right] = moves[step]!
    if (part > 0 && right) place.left = right < 0
    place.row += down * part
    place.column += right * part
  }
  return place
}

/** The cat after so many steps of its way, and the star that waits for it. */
export function walkMaze(maze: Maze, way: string, steps: number, second: number): string {
  const { row, column, left } = follow(way, steps)
  const size = sizeOf(maze)
  const [x, y] = field(maze, row, column)
  const goal = maze.findIndex(line => line.includes('*'))
  const found = steps >= way.length
  const walks = steps % 1 > 0.02 && !found
  const cat = drawCat(0, 0, size * 0.98, { step: walks ? steps * 1.5 : 0, tail: swing(second, 0.8) })
  const hop = found ? Math.abs(swing(second, 1.1)) * size * 0.2 : 0
  const [starX, starY] = found ? [x, y - size * 0.95 - hop] : field(maze, goal, maze[goal]!.indexOf('*'))
  return `${drawMaze(maze)}${star([starX, starY + 6 * swing(second, 0.6), size * 0.66], 8 * swing(second, 0.4))}${at(x, y + size * 0.4 - hop, `<g transform="scale(${left ? -1 : 1} 1)">${cat}</g>`)}`
}

const way = '右右下下右右上上右右右右下下左左下下右右右右'

/** The cat goes through the whole maze while the lesson asks its questions. */
export const maze: Film = second => {
  const steps = Math.min(way.length, gone('maze', second) * (way.length / 9.7))
  const { row, column } = follow(way, steps)
  const [x, y] = field(largeMaze, row, column)
  const fromRight = x > 640
  const thoughtX = x + (fromRight ? -350 : 350)
  return `${walkMaze(largeMaze, way, steps, second)}${thinks('maze', second, thoughtX, Math.max(150, y - 160), fromRight)}${confetti(second, 18.9)}`
}
