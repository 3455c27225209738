import { useSeriesStore } from '../stores/series'

const pause = 1000

/** Acts once, as soon as a lesson is near: no update keeps a child from it. Hands back what ends the watch. */
export function whenLessonIsNear(act: () => void): () => void {
  const timer = setInterval(() => {
    if (!useSeriesStore().classIsNear()) return
    clearInterval(timer)
    act()
  }, pause)
  return () => clearInterval(timer)
}
