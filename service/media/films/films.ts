/*
 * Ties the name of each film to the function that draws it and to the instrument that plays with
 * it. `drawCover` takes its still pictures from the same functions, so a change to a film changes
 * covers too.
 */
import type { Film } from './film'
import { journeys } from './journeys'
import { maze } from './mazes'
import { python } from './python'
import { robotFilm } from './robot'
import { space } from './space'
import type { Instrument } from './tune'

/** Every film of the lessons. Its file has the same name, and `node scripts/lesson-films.js` makes it anew. */
export const films = {
  meadow: { film: journeys.meadow, plays: 'box' },
  space: { film: space, plays: 'flute', higher: -2 },
  sea: { film: journeys.sea, plays: 'chime', higher: 3 },
  maze: { film: maze, plays: 'box', higher: 2 },
  orchard: { film: journeys.orchard, plays: 'flute', higher: 5 },
  studio: { film: journeys.studio, plays: 'chime' },
  track: { film: journeys.track, plays: 'box', higher: 5 },
  night: { film: journeys.night, plays: 'chime', higher: -3 },
  python: { film: python, plays: 'flute', higher: 2 },
  workshop: { film: robotFilm, plays: 'box', higher: -3 },
} satisfies Record<string, { film: Film; plays: Instrument; higher?: number }>

/**
 * `satisfies` keeps the exact keys, so a scene in the covers that names an unknown film does not
 * compile.
 */
export type FilmName = keyof typeof films
