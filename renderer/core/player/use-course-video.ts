import { onScopeDispose, ref, watch } from 'vue'
import { percentOf, secondAt, stepBack, stepForward } from '#common/player/seeking'
import { setLevel } from '#common/player/volume'

const lookEvery = 200

/** Plays one video of the school: what its controls show, and what they do. */
export function useCourseVideo(
  element: () => HTMLVideoElement | null,
  { autoPlay, ended }: { autoPlay(): boolean; ended(): void },
) {
  const playStatus = ref(false)
  const loading = ref(true)
  const failed = ref(false)
  /** Played and loaded part, in percent. */
  const progress = ref(0)
  const buffer = ref(10)
  /** Whole seconds. */
  const nowTime = ref(0)
  const totalTime = ref(0)
  const volume = ref(50)
  /** The end was told, though the element may still play its last moment. */
  let atEnd = false
  /** What the child has pressed last, also while the video loads. */
  let wanted: 'play' | 'pause' | undefined
  /** Where a load that failed had come to. */
  let left = 0
  let timer: ReturnType<typeof setInterval> | undefined

  function loaded() {
    const video = element()
    // The page may be on its way out.
    if (!video) return
    totalTime.value = Math.floor(video.duration)
    setLevel(video, volume.value)
    moveTo(left)
    left = 0
    loading.value = false
    if (wanted ? wanted === 'play' : autoPlay()) play()
  }

  function loadFailed() {
    left = nowTime.value
    stop()
    failed.value = true
  }

  /** Another address has come, or the student asks for the same once more. */
  function load(again = false) {
    failed.value = false
    loading.value = true
    if (!again) return
    wanted = 'play'
    element()!.load()
  }

  function play() {
    wanted = 'play'
    const video = element()
    if (!video) return
    if (atEnd) moveTo(0)
    // Moved to its end, the element would begin anew.
    if (totalTime.value && video.currentTime >= totalTime.value) return finish()
    playStatus.value = true
    clearInterval(timer)
    timer = setInterval(look, lookEvery)
    video.play().catch(() => {
      if (video.paused && !loading.value) stop()
    })
  }

  function pause() {
    wanted = 'pause'
    stop()
  }

  function stop() {
    hold()
    playStatus.value = false
  }

  /** Stands still for a moment; `play` goes on. */
  function hold() {
    element()?.pause()
    clearInterval(timer)
  }

  function finish() {
    clearInterval(timer)
    atEnd = true
    nowTime.value = 0
    progress.value = 0
    playStatus.value = false
    ended()
  }

  function look() {
    const video = element()!
    if (video.buffered.length) buffer.value = percentOf(video.buffered.end(0), video.duration)
    nowTime.value = Math.floor(video.currentTime)
    progress.value = percentOf(nowTime.value, totalTime.value)
    if (totalTime.value && nowTime.value >= totalTime.value) finish()
  }

  function moveTo(second: number) {
    const video = element()!
    // Its last moment still plays, under the play sign.
    if (atEnd) video.pause()
    atEnd = false
    // Even a move to the place where it is takes the cover away.
    if (video.currentTime !== second) video.currentTime = second
    nowTime.value = second
    progress.value = percentOf(second, totalTime.value)
  }

  watch(volume, level => {
    const video = element()
    if (video) setLevel(video, level)
  })
  onScopeDispose(() => clearInterval(timer), true)

  return {
    playStatus,
    loading,
    failed,
    progress,
    buffer,
    nowTime,
    totalTime,
    volume,
    loaded,
    loadFailed,
    load,
    play,
    pause,
    hold,
    switchPlay: () => (playStatus.value ? pause() : play()),
    Rewind: () => moveTo(stepBack(nowTime.value)),
    fastForward: () => moveTo(stepForward(nowTime.value, totalTime.value)),
    seekPercent: (percent: number) => moveTo(secondAt(percent, totalTime.value)),
  }
}
