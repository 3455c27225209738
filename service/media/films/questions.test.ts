/*
 * Guards the agreement between the stops in `thoughts` and the questions of the block lessons,
 * matched through the film address.
 */
import { expect, test } from 'vitest'
import { blockLessons } from '../../lessons/block-lessons/block-lessons'
import { filmAddress } from '../covers'
import { thoughts } from './questions'

test('in each film the cat thinks at the seconds at which its lesson asks', () => {
  // Missing stops count as none, so a film without thoughts fits only a lesson without questions.
  const secondsOf = (stops: readonly (readonly [second: number, ...unknown[]])[] = []) =>
    stops.map(([second]) => second)
  const films = new Map(Object.entries(thoughts).map(([name, stops]) => [`/media/${name}/lesson.mp4`, stops]))
  films.set('/media/lesson.mp4', thoughts.meadow)
  for (const { title, questions } of blockLessons)
    expect(secondsOf(films.get(filmAddress(title))), title).toEqual(secondsOf(questions))
})
