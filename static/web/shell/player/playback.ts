import { computed, nextTick, reactive, toRefs, watch } from 'vue'
import { clamp, percentOf, secondAt, stepBack, stepForward } from '#common/player/seeking'
import { setLevel } from '#common/player/volume'
import { $vmessage } from '../services/toast'
import { logInClass } from '../services/tracker'
import { TrackerEvent } from '../vocabulary/tracker-event'
import { useLoading } from './loading'
import type { PlayerEmit, PlayerProps, PlayerState, TimeReport } from './player-props'

/** So many seconds a look back has to show at least. */
const shortest = 2

export function timeReport(position: number, limit: number): TimeReport {
  const second = Math.floor(position)
  return {
    limitTime: Math.max(second, limit),
    currentTime: Math.max(second - 1, 0),
    realCurrentTime: position,
  }
}

/** What the lesson video player does with its media element. */
export function usePlayback(props: PlayerProps, emit: PlayerEmit, element: () => HTMLVideoElement) {
  const state = reactive<PlayerState>({
    nowTime: 0,
    totalTime: 0,
    progress: 0,
    buffer: 10,
    volume: 50,
    playStatus: false,
    // In class a player comes with its first film, which is still on its way.
    loading: props.type === 'classModel',
    slow: false,
    hasLimitTime: false,
    pausesList: [],
  })
  const loading = useLoading(props, emit, element, state, {
    play,
    pause,
    moveTo,
    leaveLimit,
    applyVolume,
  })

  const limitTime = computed(() =>
    state.hasLimitTime || props.type !== 'default' ? (props.inputLimitTime ?? 0) : state.totalTime,
  )
  const videoLock = computed(() => props.lesson?.videoLock ?? false)

  const log = (message: string) => logInClass(TrackerEvent.VIDEO, message)

  const held = computed(() => props.held || props.lesson?.voices.areHeard)
  /** With which `flag` it plays as soon as nothing holds it any more. */
  let waiting: boolean | undefined
  /** Nobody has played it since teacher and student have begun to talk. */
  let rests = false

  async function play(flag = true): Promise<string | undefined> {
    if (!props.held) props.lesson?.voices.endNote()
    if (flag) rests = false
    if (held.value || rests) {
      waiting = flag
      return
    }
    waiting = undefined
    const video = element()
    if (state.hasLimitTime && Math.floor(video.currentTime) >= limitTime.value) {
      pause(false)
      return '暂停点播放拦截'
    }
    try {
      await video.play()
    } catch (failure) {
      // A pause or a new load has come between.
      if ((failure as DOMException).name === 'AbortError') return
      throw failure
    }
    state.playStatus = true
    emit('play', flag)
  }

  function pause(flag = true, manual = false): void {
    waiting = undefined
    element().pause()
    state.playStatus = false
    emit('pause', flag, manual)
    void nextTick(letGoOfKeys)
  }

  /** A film that has been put away would go on hearing the keys that are meant for the work. */
  function letGoOfKeys(): void {
    const video: HTMLVideoElement | null = element()
    if (!video?.getClientRects().length) video?.blur()
  }

  function wait(): void {
    if (element().paused) return
    // Not as the student's or the teacher's pause: a page that is loaded anew shall play on, too.
    pause(false)
    waiting = true
  }

  function goOn(): void {
    if (waiting === undefined || rests) return
    const flag = waiting
    waiting = undefined
    play(flag).catch(() => {})
  }

  watch(held, waits => (waits ? wait() : goOn()))
  watch(
    () => props.talks,
    talks => {
      rests = talks === true
      if (talks) wait()
      else goOn()
    },
  )

  /** What the student's own presses do; a failure shows in the picture. */
  async function go(): Promise<void> {
    const declined = loading.declined()
    if (declined) await declined()
    else await play().catch(() => {})
  }

  /** The student's own start: a tip has been heard, and nobody waits at the end of a look back. */
  function start(): void {
    if (!props.held) props.lesson?.voices.endAnnouncement()
    leaveLimit()
    go()
  }

  function switchPlay(): void {
    if (element().paused) start()
    else pause()
    element().focus({ preventScroll: true })
  }

  function pressPlay(): void {
    start()
    log('点击播放')
  }

  function pressPause(): void {
    log('点击暂停')
    pause(true, true)
  }

  function timeUpdated(): void {
    const video = element()
    if (!loading.isReady()) return
    if (video.readyState > HTMLMediaElement.HAVE_CURRENT_DATA) state.loading = false
    if (video.buffered.length) state.buffer = percentOf(video.buffered.end(0), video.duration)
    if (video.paused) return
    const second = Math.floor(video.currentTime)
    if (state.hasLimitTime && second >= limitTime.value) pause()
    state.nowTime = second
    state.progress = percentOf(second, state.totalTime)
    emit('timeupdate', timeReport(video.currentTime, limitTime.value))
  }

  function ended(): void {
    Object.assign(state, { nowTime: 0, progress: 0, playStatus: false })
    // An explanation, or the lesson seen again, leaves the class where it is.
    if (props.type === 'classModel') props.lesson?.setPlace({ playStatus: false })
    emit('ended')
  }

  /** Lets go of the video. In class another one follows. */
  function close(): void {
    pause(false)
    loading.leave()
    const beginning = { nowTime: 0, totalTime: 0, progress: 0, buffer: 0, pausesList: [] }
    Object.assign(state, beginning, { loading: props.type === 'classModel' })
  }

  function setLimit(on: boolean, second = 0): void {
    state.hasLimitTime = on
    if (second) props.lesson?.setPlace({ limitTime: second })
  }

  // Seeking

  function moveTo(second: number): void {
    element().currentTime = second
    state.nowTime = Math.floor(second)
    state.progress = percentOf(second, state.totalTime)
  }

  /** A look back that stands at its limit has nothing more to show: it begins again at the last stop before. */
  function leaveLimit(): void {
    if (props.type !== 'default' || !state.hasLimitTime) return
    if (Math.floor(element().currentTime) < limitTime.value) return
    const stops = state.pausesList.map(({ pause_time }) => Number(pause_time))
    moveTo(Math.max(0, ...stops.filter(second => second <= limitTime.value - shortest)))
  }

  function setCurrentTime(second: number): void {
    if (second) element().currentTime = second
  }

  /** An explanation is watched as it is. */
  function refusesSeeking(): boolean {
    if (props.type !== 'explainModel') return false
    $vmessage.show('视频不可操作，请认真操作哦', 'default', 2000)
    return true
  }

  function step(second: number, message: string): void {
    moveTo(second)
    go()
    log(message)
  }
  function rewind(): void {
    if (!refusesSeeking()) step(stepBack(state.nowTime), '点击后退10s')
  }
  function fastForward(): void {
    if (!refusesSeeking()) step(stepForward(state.nowTime, limitTime.value), '点击快进10s')
  }

  /** Goes to a place of the bar, at most to the limit. */
  function seekPercent(percent: number): void {
    const second = secondAt(percent, state.totalTime)
    moveTo(Math.min(second, limitTime.value))
    if (second <= limitTime.value) state.progress = clamp(percent, 0, 100)
  }

  // Sound

  function applyVolume(): void {
    setLevel(element(), state.volume)
  }
  watch(() => state.volume, applyVolume)
  let kept = 0
  function muted(): void {
    kept = state.volume
    state.volume = 0
  }
  function cancelMuted(): void {
    state.volume = kept || 50
  }

  return {
    ...toRefs(state),
    limitTime,
    videoLock,
    init: loading.init,
    reload: loading.reload,
    play,
    pause,
    close,
    setLimit,
    setCurrentTime,
    switchPlay,
    pressPlay,
    pressPause,
    rewind,
    fastForward,
    refusesSeeking,
    seekPercent,
    muted,
    cancelMuted,
    /** For the element's own events. */
    heard: {
      timeUpdated,
      ended,
      loaded: loading.loaded,
      failed: loading.failed,
      stalled: loading.stalled,
      waiting: loading.waiting,
    },
  }
}
