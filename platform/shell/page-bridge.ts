/** What a page of the application can reach of the main process. The start-up script installs it. */
export interface PageBridge<
  ToMain extends object,
  ToPages extends object,
  Globals extends object,
  Capabilities extends object,
  Facts,
> {
  /** Unchanging facts about the application and the computer. */
  readonly facts: Facts & WindowFacts
  /** Typed objects of asynchronous functions, one for each thing that the main process lends to pages. */
  readonly capabilities: Capabilities
  send<Channel extends keyof ToMain>(channel: Channel, ...args: Arguments<ToMain[Channel]>): void
  /** Hands back what takes the listener off again. */
  on<Channel extends keyof ToPages>(
    channel: Channel,
    listener: (...args: Arguments<ToPages[Channel]>) => void,
  ): () => void
  /** A value that all windows share; undefined until it is set. Replace it as a whole to change it. */
  getGlobal<Name extends keyof Globals>(name: Name): Globals[Name] | undefined
  setGlobal<Name extends keyof Globals>(name: Name, value: Globals[Name]): void
  /** A lasting JSON store of the user-data folder. Reading is immediate, writing goes through in order. */
  store(name: string): PageStore
  /** Closes the page's window without asking; the page's own `window.close()` has no effect. */
  closeWindow(): void
}

export interface WindowFacts {
  /** Name that the window was opened under, such as "main". */
  windowName: string
}

export interface PageStore {
  readonly path: string
  readonly size: number
  /** A copy of everything in the store. */
  readonly store: Record<string, unknown>
  get(key: string): unknown
  has(key: string): boolean
  set(key: string, value: unknown): void
  delete(key: string): void
  clear(): void
  /** Hears changes by any window; hands back what ends it. */
  onDidChange(key: string, listener: (value: unknown) => void): () => void
}

type Arguments<Value> = Value extends unknown[] ? Value : never
