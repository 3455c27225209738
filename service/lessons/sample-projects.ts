/*
 * Maps the file names of projects to their contents. Tasks and homeworks of the block lessons come
 * first, then three named here; with equal names the later entry replaces the earlier.
 */
import { blockLessons } from './block-lessons/block-lessons'
import { singingFish } from './block-lessons/sea'
import { walk } from './block-lessons/walk'
import type { SampleProject } from './sample-project'
import type { Script, ScriptBlock } from './scripts'

/**
 * Gives the same scripts to every sprite of the walk project, in copies, so that the project
 * itself stays as it is for its own lesson.
 */
const withScripts = (...scripts: Script[]): SampleProject => ({
  ...walk,
  sprites: walk.sprites.map(cat => ({ ...cat, scripts })),
})

const glide = (x: number, y: number): ScriptBlock => ['motion_glidesecstoxy', { SECS: 1, X: x, Y: y }]
/**
 * A negative number of steps goes to the left, as -40 does for the left arrow.
 */
const keyMove = (key: string, steps: number): Script => [
  ['event_whenkeypressed', { KEY_OPTION: key }],
  ['motion_changexby', { DX: steps }],
]

/** What lessons and homeworks begin with, and some of what students have made of it, by their addresses. */
export const sampleProjects: ReadonlyMap<string, SampleProject> = new Map([
  ...blockLessons
    .flatMap(({ task, homeworks }) => (task ? [task, ...homeworks] : homeworks))
    .map(({ file, project }) => [file, project] as const),
  [
    'lap',
    withScripts([
      ['event_whenflagclicked'],
      glide(300, -120),
      glide(300, 180),
      glide(-300, 180),
      glide(-300, -120),
    ]),
  ],
  [
    'walked',
    withScripts(
      [['event_whenflagclicked'], ['looks_say', { MESSAGE: '按方向键，带我回家！' }]],
      keyMove('right arrow', 40),
      keyMove('left arrow', -40),
    ),
  ],
  ['singing-fish', singingFish],
])
