import { uniqueId } from '#ide/vm/unique-id'

/** One change of the project or of the screen's state, as a host mirrors it. */
export interface CaptureEvent {
  eventType: string
  /** A function writes it when the event leaves; if it answers nothing, there is nothing to send any more. */
  data: unknown
  /** What it is about: of throttled events the newest of each type and subject leaves. */
  subject?: string
}

/** A plain record that survives JSON. With `n` it may be dropped, and wants no answer. */
export interface SentEvent {
  eventType: string
  data: unknown
  n?: 1
  /** Tells every other one from this, which is sent again until its answer comes. */
  id?: string
}

let receiver: ((event: SentEvent) => void) | undefined
/** Milliseconds between two events that may be dropped. */
let interval = 150
let lastSent = 0
/** The newest throttled event of each type and subject. */
const waiting = new Map<string, CaptureEvent>()
let timer: ReturnType<typeof setTimeout> | undefined
/** The script that went out last, if nothing followed it. */
let lastScript: unknown

export function startSending(take: (event: SentEvent) => void, milliseconds?: number): void {
  receiver = take
  setCaptureInterval(milliseconds)
  lastSent = performance.now()
}

export function stopCapture(): void {
  receiver = undefined
  forgetWaiting()
}

/** What has not left yet belongs to a project that is no longer there. */
export function forgetWaiting(): void {
  takeWaiting()
  lastScript = undefined
}

function takeWaiting(): CaptureEvent[] {
  clearTimeout(timer)
  timer = undefined
  const events = [...waiting.values()]
  waiting.clear()
  return events
}

export function setCaptureInterval(milliseconds = 0): void {
  if (milliseconds > 0) interval = milliseconds
}

/** Whether a host mirrors this page now. */
export function isCapturing(): boolean {
  return receiver !== undefined
}

/**
 * Reports a change to a host that mirrors this page. `throttled` changes come so fast that only the newest of a kind
 * leaves in each interval; the last one always does.
 */
export function captureEvent(
  _vm: unknown,
  _workspace: unknown,
  event: CaptureEvent,
  throttled = false,
): void {
  if (!receiver) return
  if (!throttled) {
    sendWaiting()
    send(event)
    return
  }
  waiting.set(`${event.eventType} ${event.subject ?? ''}`, event)
  const left = lastSent + interval - performance.now()
  if (left <= 0) sendWaiting()
  else timer ??= setTimeout(sendWaiting, left)
}

function sendWaiting(): void {
  for (const event of takeWaiting()) send(event, 1)
}

function send({ eventType, data }: CaptureEvent, n?: 1): void {
  const written = typeof data === 'function' ? data() : data
  if (written === undefined) return
  // The library often tells several changes that lead to the same script.
  if (eventType === 'updateBlock' && written === lastScript) return
  lastScript = eventType === 'updateBlock' && !n ? written : undefined
  try {
    // A copy: the VM may go on changing what it has reported.
    const data = typeof written === 'string' ? written : JSON.parse(JSON.stringify(written))
    receiver?.({ eventType, data, ...(n ? { n } : { id: uniqueId() }) })
  } catch (error) {
    console.warn('The host did not take a change:', error)
  }
  lastSent = performance.now()
}
