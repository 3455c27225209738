import type { BlockLesson } from './block-lesson'
import { brushLesson } from './brush'
import { guardLesson } from './guard'
import { harvestLesson } from './harvest'
import { mazeLesson } from './maze'
import { relayLesson } from './relay'
import { seaLesson } from './sea'
import { spaceLesson } from './space'
import { walkLesson } from './walk'

/** The lessons of the block IDE, in their order. */
export const blockLessons: readonly BlockLesson[] = [
  walkLesson,
  spaceLesson,
  seaLesson,
  mazeLesson,
  harvestLesson,
  brushLesson,
  relayLesson,
  guardLesson,
]
