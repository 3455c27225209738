import { onBeforeUnmount, onMounted, watch } from 'vue'
import { $tracker } from '../services/tracker'
import { TrackerEvent } from '../vocabulary/tracker-event'
import type { ClassMember } from './classroom-rtc'

/** A stream that never says it can be played is played after this time; a refused start is tried again. */
const startAnyway = 10_000
const tryAgain = 3000
/** Errors and halts that a running picture may have before it is started again. */
const patience = 4

interface StreamView {
  kind: 'video' | 'audio'
  element(): HTMLMediaElement
  stream(): MediaStream | null
  member(): ClassMember | null
}

/** Plays a live stream in a media element as long as the view stands, whatever comes between. */
export function useStreamPlayback({ kind, element, stream, member }: StreamView) {
  let starting: ReturnType<typeof setTimeout> | undefined
  let retrying: ReturnType<typeof setTimeout> | undefined
  let troubles = 0

  function cancel(): void {
    clearTimeout(starting)
    clearTimeout(retrying)
  }

  function start(): void {
    cancel()
    element().srcObject = stream()
    starting = setTimeout(play, startAnyway)
  }

  async function play(): Promise<void> {
    cancel()
    try {
      await element().play()
      troubles = 0
    } catch (failure) {
      // A view that has gone meanwhile has no stream any more.
      if (!element()?.srcObject) return
      console.warn(failure)
      clearTimeout(retrying)
      retrying = setTimeout(play, tryAgain)
    }
  }

  /** The element tells of an error or a halt. */
  function troubled(): void {
    troubles++
    if (troubles > patience && stream()) start()
  }

  function playing(): void {
    const id = member()?.id
    if (!id) return
    $tracker.info({
      event_id: TrackerEvent.TRTC_PLAYING,
      tags: ['webrtc'],
      message: `${id} ${kind} playing`,
      code: 0,
    })
  }

  function trackAdded({ track }: MediaStreamTrackEvent): void {
    if (kind === 'audio' || track.kind === 'video') start()
  }

  function follow(next: MediaStream | null, last?: MediaStream | null): void {
    last?.removeEventListener('addtrack', trackAdded)
    next?.addEventListener('addtrack', trackAdded)
    if (next) start()
    else {
      cancel()
      element().srcObject = null
    }
  }
  onMounted(() => {
    if (stream()) follow(stream())
  })
  watch(stream, follow)
  onBeforeUnmount(() => follow(null, stream()))

  return { play, pause: () => element().pause(), canPlay: play, playing, troubled }
}
