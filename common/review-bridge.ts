/** The interactive review and the exercise page in its frame, which comes from any host, talk by messages. */

/** Name of the frame that the exercise page lies in. */
export const exerciseFrame = 'tavomiExercise'

/** What the exercise page asks of the lesson's video. */
export type VideoCall =
  | ['seek', second: number]
  | ['playSlice', start: number, duration: number, end: number]
  /** From the beginning, with a way to jump to the exercises. */
  | ['restart']

/** What the review asks of the exercise page: to show a level, or to fit a width (exercises of the older kind). */
export type ExerciseCall = ['JumpLevel', level: number] | ['FrameScale', scale: number]

/** What a message of either side carries. */
export interface ReviewMessage<Call> {
  reviewCall: Call
}

/**
 * Puts into the exercise page's window what the page expects to find there. In the desktop application it runs as text
 * in every frame, before the page's first line, and wakes in that page's only: nothing from outside may be used in it.
 */
export function reviewBridge(frameName: string, window: Window = globalThis.window): void {
  if (window.name !== frameName || window.parent === window) return

  type Members = Record<string, (...args: never[]) => unknown>
  const page = window as unknown as {
    tavomi?: Record<string, Members>
    FrameScale?(scale: number): void
  }
  const tell = (...reviewCall: VideoCall) => window.parent.postMessage({ reviewCall }, '*')
  const seek = (second: number) => tell('seek', second)

  /** Exercise pages may look for the player by its id. */
  function play(name?: string, onEnded?: () => void, onError?: (error?: unknown) => void) {
    const { document } = window
    let player = document.getElementById('__palyAudio') as HTMLAudioElement | null
    if (!player) {
      player = document.createElement('audio')
      player.id = '__palyAudio'
      player.preload = 'auto'
      document.body.append(player)
    }
    if (!name) {
      onError?.()
      return
    }
    const sound = player
    sound.oncanplay = () => {
      sound.oncanplay = null
      sound.play().catch(error => onError?.(error))
    }
    sound.onended = () => onEnded?.()
    sound.onerror = error => onError?.(error)
    sound.src = `sounds/${name}`
  }

  // Exercise pages, which others write, call all of these names.
  page.tavomi ??= {}
  const own = page.tavomi
  own.ZuzarUdoz = {
    ...own.ZuzarUdoz,
    seek,
    complete: seek,
    playSlice: (start: number, duration: number, end: number) => tell('playSlice', start, duration, end),
    setCourseware: (courseware?: { level?: unknown }) => {
      if (courseware?.level === 1) tell('restart')
    },
    answer: () => {},
  }
  own.AudioPlayer = { ...own.AudioPlayer, play }

  window.addEventListener('message', ({ source, data }) => {
    if (source !== window.parent || !Array.isArray(data?.reviewCall)) return
    const [name, value] = data.reviewCall as ExerciseCall
    if (name === 'JumpLevel') page.tavomi?.ZuzarUdoz?.JumpLevel?.(value as never)
    else if (name === 'FrameScale') page.FrameScale?.(value)
  })
}
