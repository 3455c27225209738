interface AudioPage {
  audio_context?: AudioContext
  tracker?: { warn(record: object): void }
}

/** The page's one audio context, made at the first call and kept as long as the page; nothing where there can't be one. */
export function sharedAudioContext(): AudioContext | undefined {
  const page = globalThis as AudioPage
  page.audio_context ??= newContext(page)
  return page.audio_context
}

function newContext({ tracker }: AudioPage): AudioContext | undefined {
  try {
    const context = new AudioContext()
    wakeAtFirstGesture(context)
    return context
  } catch (error) {
    console.error(`出错了，您访问的页面出现了错误，请关闭其他tab后刷新。\nexception：${error}`)
    tracker?.warn({
      event_id: 'audio_exception',
      tags: ['ide', 'exception'],
      code: 0,
      message: 'window.audio_context exception, audio context有限制',
      payload: {},
    })
    return
  }
}

/** On a web site a browser lets no page sound before the student has touched it. */
function wakeAtFirstGesture(context: AudioContext): void {
  const gestures = ['pointerdown', 'pointerup', 'keydown'] as const
  const awake = new AbortController()
  for (const gesture of gestures)
    addEventListener(
      gesture,
      () => {
        context.resume().then(
          () => awake.abort(),
          () => {},
        )
      },
      { capture: true, signal: awake.signal },
    )
}
