import type { Runtime } from '../runtime'

export interface KeySample {
  /** As keyboard events name it: "a", " ", "ArrowUp", "Enter" … */
  key: string
  isDown: boolean
  keyCode?: number
}

/** How programs name the keys that bear no character. */
const namedKeys: Record<string, string> = {
  ' ': 'space',
  Enter: 'enter',
  ArrowUp: 'up arrow',
  Up: 'up arrow',
  ArrowDown: 'down arrow',
  Down: 'down arrow',
  ArrowLeft: 'left arrow',
  Left: 'left arrow',
  ArrowRight: 'right arrow',
  Right: 'right arrow',
}

/** Letters stand in capitals, since neither shift nor caps lock makes another key. */
function nameOf(key: string): string | undefined {
  if (Object.hasOwn(namedKeys, key)) return namedKeys[key]
  return [...key].length === 1 ? key.toUpperCase() : undefined
}

export class Keyboard {
  readonly #pressed = new Set<string>()

  constructor(readonly runtime: Runtime) {}

  /** Starts the key's scripts at every press, the keyboard's own repeats included: a held key keeps a sprite going. */
  postData({ key, isDown }: KeySample): void {
    const name = typeof key === 'string' ? nameOf(key) : undefined
    if (!name) return
    if (!isDown) {
      this.#pressed.delete(name)
      return
    }
    this.#pressed.add(name)
    this.runtime.startHats('event_whenkeypressed', { KEY_OPTION: name })
    this.runtime.startHats('event_whenkeypressed', { KEY_OPTION: 'any' })
  }

  /** @param key as a program names it: "space", "up arrow", "any" or one character */
  getKeyIsDown(key: unknown): boolean {
    const wanted = String(key)
    if (wanted.toLowerCase() === 'any') return this.#pressed.size > 0
    const name = Object.values(namedKeys).includes(wanted.toLowerCase())
      ? wanted.toLowerCase()
      : nameOf([...wanted][0] ?? '')
    return name !== undefined && this.#pressed.has(name)
  }
}
