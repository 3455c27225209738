import { nextTick, onBeforeUnmount, watch } from 'vue'
import { now } from '#common/clock'
import { loggedAddress } from '#common/http'
import type { PausePoint } from '#common/school/lesson'
import { isTyping } from '#common/ui/typing'
import { getChargingState } from '../charging-state'
import { $Ajax } from '../server-api'
import { AnalyticsEvent } from '../services/analytics'
import { agrees } from '../services/message-box'
import { $vmessage } from '../services/toast'
import { $tracker } from '../services/tracker'
import { TrackerEvent, TrackerTag } from '../vocabulary/tracker-event'
import type { PlayerEmit, PlayerProps, PlayerState } from './player-props'
import { isPlaylist, openPlaylist, type PlaylistError } from './playlist'
import { StallWatch, stallReason } from './stall-diagnosis'

/** Loads that start again by themselves before the student is asked, and the time between them. */
const reloads = 3
const reloadPause = 2000

const hintAfter = 20_000

/** What loading asks of the rest of the player. */
interface LoadingPlayer {
  play(flag: boolean): Promise<unknown>
  pause(flag: boolean): void
  moveTo(second: number): void
  leaveLimit(): void
  applyVolume(): void
}

/** Brings a video into the media element, and does so again when it fails. */
export function useLoading(
  props: PlayerProps,
  emit: PlayerEmit,
  element: () => HTMLVideoElement,
  state: PlayerState,
  player: LoadingPlayer,
) {
  let start = 0
  let loadErrorCount = 0
  /** The address is one that the student has asked for after failures: no copy takes its place. */
  let renewed = false
  /** The present load has succeeded. */
  let ready = false
  /** Place of a load that failed; the next one goes on there. */
  let left: { second: number; paused: boolean } | undefined
  /** What the student has been offered after a failure, and has not wanted yet. */
  let declined: (() => Promise<void>) | undefined
  /** Number of the present load; what an older one still has to say doesn't count. */
  let turn = 0
  let retry: ReturnType<typeof setTimeout> | undefined
  let leaveSource = () => {}
  const stalls = new StallWatch()

  const logFailure = (message: string, code: number) =>
    $tracker.error({
      event_id: TrackerEvent.VIDEO_PLAY_ERROR,
      message,
      code,
      payload: { url: loggedAddress(props.url ?? '') },
    })

  async function init(pauses: PausePoint[] = [], hasLimit = false, from = 0): Promise<void> {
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
    if (!renewed) emit('update:url', props.lesson?.getLocalVideoUrl(props.url ?? '') ?? props.url ?? '')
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
    declined = undefined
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
    const info = props.lesson?.place
    const inClass = props.type === 'classModel'
    const wasPaused = left?.paused
    player.moveTo((inClass ? info?.currentTime : (left?.second ?? start)) || 0)
    player.leaveLimit()
    try {
      await player.play(false)
    } catch (failure) {
      if (own !== turn) return
      logFailure(`视频播放失败:${(failure as Error).message}`, 1)
      askForRetry(load)
      return
    }
    if (own !== turn) return
    readLength()
    player.applyVolume()
    state.loading = false
    if (!isTyping()) video.focus({ preventScroll: true })
    ready = true
    left = undefined
    // In class the teacher may have let it play meanwhile, or have paused it.
    if (inClass ? info?.playStatus === false : wasPaused) player.pause(inClass)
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

  async function askForRetry(wayOn: () => Promise<void>): Promise<void> {
    const own = turn
    const agreed = await agrees({ title: '提示', msg: '播放失败,点击重试' })
    if (own !== turn) return
    if (agreed) return wayOn()
    Object.assign(state, { loading: false, playStatus: false })
    // The play sign asks again.
    declined = wayOn
    emit('givenUp')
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
    AnalyticsEvent.videoStalled()
    if (endDTS === undefined) return
    const video = element()
    $tracker.error({
      event_id: TrackerEvent.VIDEO_PLAY_ERROR,
      tags: [TrackerTag.classRecord],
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
    const { lesson } = props
    if (!lesson?.inClass || !stalls.isStalling(now())) return
    const reason = await stallReason(lesson.deviceData, getChargingState)
    if (reason) $vmessage.info(reason)
  }

  let hint: ReturnType<typeof setTimeout> | undefined
  watch(
    () => state.loading,
    loading => {
      clearTimeout(hint)
      state.slow = false
      if (loading) hint = setTimeout(() => (state.slow = true), hintAfter)
    },
    { immediate: true },
  )

  onBeforeUnmount(() => {
    clearTimeout(hint)
    leave()
  })

  return {
    init,
    reload,
    leave,
    isReady: () => ready,
    /** The way on that the student has declined before, if any. */
    declined: () => declined,
    loaded,
    failed: () => directFailure('视频加载失败:onerror'),
    stalled: () => directFailure('视频加载失败，onstalled\u00a0触发'),
    waiting: () => {
      if (ready) state.loading = true
    },
  }
}
