import type { ObjectDirective } from 'vue'
import look from './button.module.css'
import { composes, takesText, typesOutside } from './typing'

interface Opened {
  /** What had the keyboard. */
  before: Element | null
  level: number
  /** The student may type beside it. */
  isShared: boolean
  /** On the page's own clock. */
  at: number
  /** A key counts once so many milliseconds have passed since this moment. */
  settling: number
  since: number
}

const opened = new Map<HTMLElement, Opened>()

/** Children press twice and hold keys down: for so many milliseconds a key still means what has opened the dialog. */
const settling = 400
/** Who plays or writes when a dialog comes by itself goes on, until the keys have rested for so long. */
const resting = 1000
const busyPlaces = 'iframe, textarea, [contenteditable]'

/** When the student has last pressed something on this page: what comes soon after that is awaited. */
let pressedAt = -Infinity
globalThis.addEventListener?.('pointerdown', ({ timeStamp }) => (pressedAt = timeStamp), true)

export const dialogIsOpen = () => opened.size > 0

/** The one that lies above all others; of two at the same height the younger one. */
function topmost(): HTMLElement | undefined {
  let top: [HTMLElement, number] | undefined
  for (const [box, { level }] of opened) if (!top || level >= top[1]) top = [box, level]
  return top?.[0]
}

/** How high it lies: by itself, or by what holds it. */
function levelOf(box: Element): number {
  let level = 0
  for (let at: Element | null = box; at; at = at.parentElement)
    level = Math.max(level, Number.parseInt(getComputedStyle(at).zIndex, 10) || 0)
  return level
}

/**
 * What Enter or a typed text is most likely meant for: the only field, else the first choice, never a deletion.
 * `data-workplace` marks a dialog in which keys have other work to do.
 */
function likeliest(box: HTMLElement): HTMLElement | undefined {
  if (box.dataset.workplace) return undefined
  const fields = [...box.querySelectorAll<HTMLElement>('input:enabled, textarea:enabled')].filter(takesText)
  if (fields.length) return fields.length === 1 ? fields[0] : undefined
  const choice = box.querySelector<HTMLElement>(`.${look.button}`)
  return choice?.matches(`.${look.red}, :disabled`) ? undefined : (choice ?? undefined)
}

function giveKeys(box: HTMLElement): void {
  const { activeElement } = document
  // A text box in it may have them already.
  if (box.contains(activeElement) || typesOutside()) return
  if (opened.get(box)!.isShared && activeElement && takesText(activeElement as HTMLElement)) return
  likeliest(box)?.focus({ preventScroll: true })
  if (box.contains(document.activeElement)) return
  box.tabIndex = -1
  box.style.outline = 'none'
  box.focus({ preventScroll: true })
}

/** A press beside the dialog, or on its text, leaves the keyboard to nobody. What is typed then is still meant for it. */
function takeBack({ target, key }: KeyboardEvent): void {
  const box = topmost()
  if (!box || (target !== document.body && target !== box)) return
  const heir = likeliest(box)
  if (key === 'Enter' || heir?.matches('input, textarea')) heir?.focus({ preventScroll: true })
}

function holdBack(event: KeyboardEvent): void {
  const box = topmost()
  const own = box && opened.get(box)!
  // Who has pressed something since it came has turned to it.
  const isSeen = own?.settling === resting && pressedAt > own.at
  const isEarly = own && !isSeen && event.timeStamp - own.since < own.settling
  if (isEarly && own.settling === resting && event.key !== 'Tab') own.since = event.timeStamp
  const button = document.activeElement?.closest('button, a')
  if (!box || !button || !box.contains(button) || !['Enter', ' '].includes(event.key)) return
  if (event.repeat || isEarly) event.preventDefault()
}

/** Escape does what the close mark does. */
function leaveByKey(event: KeyboardEvent): void {
  const box = topmost()
  if (!box || event.key !== 'Escape' || event.repeat || composes(event) || event.defaultPrevented) return
  const elsewhere = event.target !== document.body && !box.contains(event.target as Node)
  if (elsewhere && !opened.get(box)!.isShared) return
  box.querySelector<HTMLElement>('[data-closes]')?.click()
}

function begin(box: HTMLElement, before = document.activeElement, isShared = false): void {
  const at = performance.now()
  const comesByItself = at - pressedAt > resting && before?.matches(busyPlaces)
  opened.set(box, {
    before,
    level: 0,
    isShared,
    at,
    settling: comesByItself ? resting : settling,
    since: at,
  })
}

function take(box: HTMLElement): void {
  opened.get(box)!.level = levelOf(box)
  if (topmost() === box) giveKeys(box)
  window.addEventListener('keydown', takeBack, true)
  window.addEventListener('keydown', holdBack, true)
  window.addEventListener('keydown', leaveByKey)
}

function giveBack(box: HTMLElement): void {
  const { before, at, isShared } = opened.get(box)!
  opened.delete(box)
  if (!opened.size) {
    window.removeEventListener('keydown', takeBack, true)
    window.removeEventListener('keydown', holdBack, true)
    window.removeEventListener('keydown', leaveByKey)
  }
  const { activeElement } = document
  // One that fades out is still there.
  if ((activeElement !== document.body && !box.contains(activeElement)) || typesOutside()) return
  const next = topmost()
  // One that has opened below has waited for them.
  if (next && opened.get(next)!.at > at) giveKeys(next)
  // What has been enlarged would be framed, as if it were chosen.
  else if (!isShared) (before as HTMLElement | null)?.focus({ preventScroll: true })
}

/**
 * `v-takes-keys`: a dialog has the keyboard as long as it is there, unless another one lies above it. Enter would else
 * press again what has opened it. With `true` a text box beside it keeps the keyboard; Escape closes the dialog there,
 * too.
 */
export const vTakesKeys: ObjectDirective<HTMLElement, boolean | undefined> = {
  beforeMount: (box, { value }) => begin(box, undefined, value),
  mounted: take,
  unmounted: giveBack,
}

/**
 * The same for a dialog of a React page.
 * @param before had the keyboard when the dialog came
 * @returns what gives it back, once the dialog is gone
 */
export function takeKeys(box: HTMLElement, before: Element | null): () => void {
  begin(box, before)
  take(box)
  return () => giveBack(box)
}
