import { computed, nextTick, onBeforeUnmount, reactive, toRefs, watch } from 'vue'
import { now } from '#common/clock'
import { loggedAddress } from '#common/http'
import { clamp, percentOf, secondAt, stepBack, stepForward } from '#common/player/position'
import { getChargingState } from '../charging-state'
import { $Ajax } from '../server-api'
import { AnalyticsEvent } from '../services/analytics'
import { $msgBox } from '../services/message-box'
import { $vmessage } from '../services/toast'
import { $tracker } from '../services/tracker'
import { useScratchStore } from '../stores/scratch'
import { TrackerEvent } from '../vocabulary/tracker-event'
import { isPlaylist, openPlaylist, type PlaylistError } from './playlist'
import { StallWatch, stallReason } from './stall-diagnosis'

/** A place of the video at which a question opens. */
export interface QuestionPoint {
  /** In seconds. */
  pause_time: number
  question_id: number
  flag?: unknown
}

export interface TimeReport {
  limitTime: number
  /** One second back: there a restored class goes on. */
  currentTime: number
  realCurrentTime: number
}

export interface PlayerProps {
  width?: string
  height?: string
  url?: string
  /** A video of the class, the explanation of a question, or any other. */
  type?: 'default' | 'classModel' | 'explainModel'
  /** Id by which the service gives a fresh address. */
  id?: string | number
  controls?: boolean
  /** Furthest second, in a class and in an explanation, or while a limit is switched on. */
  inputLimitTime?: number | null
}

export interface PlayerEvents {
  'update:url': [address: string]
  play: [flag: boolean]
  pause: [flag: boolean, manual: boolean]
  timeupdate: [report: TimeReport]
  palyEndEvent: []
  elePause: []
  elePlay: []
}

type Emit = <Name extends keyof PlayerEvents>(name: Name, ...args: PlayerEvents[Name]) => void

/** Loads that start again by themselves before the student is asked, and the time between them. */
const reloads = 3
const reloadPause = 2000

const hintAfter = 20_000

const classRecord = ['class_record']

export function timeReport(position: number, limit: number): TimeReport {
  const second = Math.floor(position)
  return {
    limitTime: Math.max(second, limit),
    currentTime: Math.max(second - 1, 0),
    realCurrentTime: position,
  }
}

/** What the lesson video player does with its media element. */
export function usePlayback(props: PlayerProps, emit: Emit, element: () => HTMLVideoElement) {
  const scratch = useScratchStore()
  const controller = () => scratch.scratchController

  const state = reactive({
    nowTime: 0,
    totalTime: 0,
    /** Place of the bar's knob, and the loaded part, in percent. */
    progress: 0,
    buffer: 10,
    volume: 50,
    playStatus: false,
    loading: false,
    /** The student waits so long that the network must be the reason. */
    slow: false,
    hasLimitTime: false,
    pausesList: [] as QuestionPoint[],
  })

  const limitTime = computed(() =>
    state.hasLimitTime || props.type !== 'default' ? (props.inputLimitTime ?? 0) : state.totalTime,
  )
  const videoLock = computed(() => controller()?.videoLock ?? false)

  let start = 0
  let loadErrorCount = 0
  /** The address is one that the student has asked for after failures: no copy takes its place. */
  let renewed = false
  /** The first data of the present load are there. */
  let ready = false
  /** Place of a load that failed; the next one goes on there. */
  let left: { second: number; paused: boolean } | undefined
  /** Nothing can be played until the student has asked for a new address. */
  let given = false
  let turn = 0
  let retry: ReturnType<typeof setTimeout> | undefined
  let leaveSource = () => {}
  const stalls = new StallWatch()

  const log = (message: string) =>
    $tracker.info({ event_id: TrackerEvent.VIDEO, tags: classRecord, message, code: 0 })
  const logFailure = (message: string, code: number) =>
    $tracker.error({
      event_id: TrackerEvent.VIDEO_PLAY_ERROR,
      message,
      code,
      payload: { url: loggedAddress(props.url ?? '') },
    })

  // Loading

  async function init(pauses: QuestionPoint[] = [], hasLimit = false, from = 0): Promise<void> {
    Object.assign(state, { pausesList: pauses, hasLimitTime: hasLimit, nowTime: 0, progress: 0 })
    start = from
    loadErrorCount = 0
    renewed = false
    left = undefined
    await load()
  }

  /** Loads again from the place at which `init` has started. */
  async function reload(): Promise<void> {
    left = undefined
    await load()
  }

  async function load(): Promise<void> {
    leave()
    const own = turn
    if (!renewed) emit('update:url', controller()?.getLocalVideoUrl(props.url ?? '') ?? props.url ?? '')
    await nextTick()
    if (own !== turn) return
    state.loading = true
    const address = props.url ?? ''
    if (!isPlaylist(address)) {
      element().src = address
      leaveSource = () => {
        element().removeAttribute('src')
        element().load()
      }
      return
    }
    const end = await openPlaylist(element(), address, {
      missing: () => own === turn && loadFailed('视频加载失败:onerror'),
      stalled: () => (state.loading = true),
      error: playlistError,
    })
    if (own === turn) leaveSource = end
    else end()
  }

  /** Ends the present load and whatever it would still do. */
  function leave(): void {
    turn++
    clearTimeout(retry)
    ready = false
    given = false
    leaveSource()
    leaveSource = () => {}
  }

  /** The element has its first data. */
  async function loaded(): Promise<void> {
    const own = turn
    const video = element()
    const url = loggedAddress(props.url ?? '')
    $tracker.info({
      event_id: TrackerEvent.VIDEO_PLAY_INFO,
      message: '视频播放触发onloadeddata',
      code: 0,
      payload: { url },
    })
    readLength()
    const info = controller()?.classVideoInfo
    const inClass = props.type === 'classModel'
    const paused = inClass ? info?.playStatus === false : left?.paused
    moveTo((inClass ? info?.currentTime : (left?.second ?? start)) || 0)
    try {
      await play(false)
    } catch (failure) {
      if (own !== turn) return
      logFailure(`视频播放失败:${(failure as Error).message}`, 1)
      askForRetry(load)
      return
    }
    if (own !== turn) return
    readLength()
    applyVolume()
    state.loading = false
    video.focus({ preventScroll: true })
    ready = true
    left = undefined
    if (paused) pause(inClass)
  }

  function readLength(): void {
    state.totalTime = Math.floor(element().duration) || 0
  }

  /** A load has failed, or no more data come: tries again a few times, then asks the student. */
  function loadFailed(message: string): void {
    logFailure(message, 3)
    if (ready) left = { second: state.nowTime, paused: !state.playStatus }
    leave()
    state.loading = true
    if (loadErrorCount >= reloads) {
      askForRetry(renewAddress)
      return
    }
    loadErrorCount++
    retry = setTimeout(load, reloadPause)
  }

  function directFailure(message: string): void {
    if (!isPlaylist(props.url ?? '') && element().hasAttribute('src')) loadFailed(message)
  }

  let again = load
  function askForRetry(wayOn: () => Promise<void>): void {
    const own = turn
    again = wayOn
    $msgBox.show({ title: '提示', msg: '播放失败,点击重试' }).then(
      () => {
        if (own === turn) wayOn()
      },
      () => {
        // The play sign asks again.
        if (own !== turn) return
        Object.assign(state, { loading: false, playStatus: false })
        given = true
      },
    )
  }

  async function renewAddress(): Promise<void> {
    const own = turn
    loadErrorCount = 0
    try {
      const reply = await $Ajax.GetVideoUrl({ params: { video_id: props.id } })
      if (own !== turn) return
      const fresh = isPlaylist(props.url ?? '') ? reply.video_hls : reply.video_url
      if (fresh) {
        renewed = true
        emit('update:url', fresh)
      }
    } catch {
      logFailure('获取视频url错误', 2)
    }
    if (own === turn) await load()
  }

  function playlistError({ details, network, fatal, buffer, endDTS }: PlaylistError): void {
    if (!network && !(buffer !== undefined && buffer < 1)) diagnose()
    AnalyticsEvent.Video_Pause()
    if (endDTS === undefined) return
    const video = element()
    $tracker.error({
      event_id: TrackerEvent.VIDEO_PLAY_ERROR,
      tags: classRecord,
      message: details,
      code: 5,
      payload: {
        url: loggedAddress(props.url ?? ''),
        fatal,
        buffer: Math.round(buffer ?? 0),
        current_time: Math.round(video.currentTime),
        end_DTS: Math.round(endDTS),
        ready_state: video.readyState,
      },
    })
  }

  async function diagnose(): Promise<void> {
    const owner = controller()
    if (!owner?.inClass || !stalls.isStalling(now())) return
    const reason = await stallReason(owner.collectData.deviceData, getChargingState)
    if (reason) $vmessage.info(reason)
  }

  // Playing

  async function play(flag = true): Promise<string | undefined> {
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
    element().pause()
    state.playStatus = false
    emit('pause', flag, manual)
  }

  /** What the student's own presses do; a failure shows in the picture. */
  async function go(): Promise<void> {
    if (given) await again()
    else await play().catch(() => {})
  }

  function switchPlay(): void {
    if (element().paused) go()
    else pause()
    element().focus({ preventScroll: true })
  }

  function pressPlay(): void {
    go()
    log('点击播放')
  }

  function pressPause(): void {
    log('点击暂停')
    pause(true, true)
  }

  function timeUpdated(): void {
    const video = element()
    if (!ready) return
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
    controller()?.setClassVideoInfo({ playStatus: false })
    emit('palyEndEvent')
  }

  function close(): void {
    pause(false)
    leave()
    state.loading = false
  }

  function setLimit(on: boolean, second = 0): void {
    state.hasLimitTime = on
    if (second) controller()?.setClassVideoInfo({ limitTime: second })
  }

  // Seeking

  function moveTo(second: number): void {
    element().currentTime = second
    state.nowTime = Math.floor(second)
    state.progress = percentOf(second, state.totalTime)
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

  function applyVolume(level = state.volume): void {
    element().volume = level / 100
  }
  watch(
    () => state.volume,
    level => applyVolume(level),
  )
  let kept = 0
  function muted(): void {
    kept = state.volume
    state.volume = 0
  }
  function cancelMuted(): void {
    state.volume = kept || 50
  }

  let hint: ReturnType<typeof setTimeout> | undefined
  watch(
    () => state.loading,
    loading => {
      clearTimeout(hint)
      state.slow = false
      if (loading) hint = setTimeout(() => (state.slow = true), hintAfter)
    },
  )

  onBeforeUnmount(() => {
    clearTimeout(hint)
    leave()
  })

  return {
    ...toRefs(state),
    limitTime,
    videoLock,
    init,
    reload,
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
    moveTo,
    seekPercent,
    applyVolume,
    muted,
    cancelMuted,
    /** For the element's own events. */
    heard: {
      loaded,
      timeUpdated,
      ended,
      failed: () => directFailure('视频加载失败:onerror'),
      stalled: () => directFailure('视频加载失败，onstalled\u00a0触发'),
      waiting: () => {
        if (ready) state.loading = true
      },
    },
  }
}
