import { useSeriesStore } from '../stores/series'

const pause = 1000

/** So close to a lesson, in minutes, nothing else begins. */
const near = 5

export const lessonIsNear = (): boolean => useSeriesStore().startsWithin(near)

/**
 * Acts once, as soon as a lesson is near: no update keeps a child from it. Hands back what ends the watch.
 * @param first milliseconds until the first look
 */
export function whenLessonIsNear(act: () => void, first = pause): () => void {
  const look = () => {
    if (lessonIsNear()) act()
    else timer = setTimeout(look, pause)
  }
  let timer = setTimeout(look, first)
  return () => clearTimeout(timer)
}
