/** Events by name, with positional arguments. `on` hands back what takes the listener off again. */
export type EventMap = Record<string, unknown[]>
export type Listener<Arguments extends unknown[]> = (...args: Arguments) => void

export class Emitter<Events extends EventMap = EventMap> {
  /**
   * `never` as the arguments lets listeners of different events share one map; `emit` casts them
   * back.
   */
  readonly #listeners = new Map<keyof Events, Listener<never>[]>()

  on<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): () => void {
    // A new array instead of a push: an `emit` under way goes on over the old one.
    this.#listeners.set(name, [...(this.#listeners.get(name) ?? []), listener])
    return () => this.off(name, listener)
  }

  once<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): () => void {
    // The wrapper is what gets registered, so `off` with the caller's own listener does not find
    // it; the returned function does. It goes before the listener runs, so an `emit` from inside
    // does not call it twice.
    const off = this.on(name, (...args) => {
      off()
      listener(...args)
    })
    return off
  }

  off<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): void {
    const listeners = this.#listeners.get(name)
    const index = listeners?.indexOf(listener) ?? -1
    // Takes off one registration: a listener added twice is still called once.
    if (listeners && index >= 0) this.#listeners.set(name, listeners.toSpliced(index, 1))
  }

  /** True when somebody listened. Listeners added or removed meanwhile count from the next event on. */
  emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): boolean {
    const listeners = this.#listeners.get(name) ?? []
    // A listener that throws ends the loop, and the error reaches the caller of `emit`.
    for (const listener of listeners) (listener as Listener<Events[Name]>)(...args)
    return listeners.length > 0
  }

  listenerCount(name: keyof Events): number {
    return this.#listeners.get(name)?.length ?? 0
  }

  removeAllListeners(name?: keyof Events): void {
    if (name === undefined) this.#listeners.clear()
    else this.#listeners.delete(name)
  }
}
