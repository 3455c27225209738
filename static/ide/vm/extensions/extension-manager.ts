import type { Runtime } from '../runtime'
import type { Extension } from './extension'

type ExtensionClass = new (runtime: Runtime) => Extension

/** Each is fetched when it is first asked for. There are no others: nothing that a project names is ever run. */
const extensions: Record<string, () => Promise<ExtensionClass>> = {
  pen: async () => (await import('./pen')).PenExtension,
  music: async () => (await import('./music')).MusicExtension,
  videoSensing: async () => (await import('./video-sensing')).VideoSensingExtension,
}

/** Brings extensions into the program model, one time each. */
export class ExtensionManager {
  readonly #loaded = new Map<string, Extension>()
  readonly #loading = new Map<string, Promise<void>>()

  constructor(readonly runtime: Runtime) {}

  /** The extensions that this IDE fetches; the blocks of others may be part of its own table. */
  get known(): string[] {
    const allowed = this.runtime.profile.extensions
    return allowed === 'any' ? [] : allowed.filter(id => Object.hasOwn(extensions, id))
  }

  isExtensionLoaded(id: string): boolean {
    return this.#loaded.has(id)
  }

  /** Whoever asks meanwhile waits for the same. After a failure it is fetched anew. */
  loadExtensionURL(id: string): Promise<void> {
    if (this.#loaded.has(id)) return Promise.resolve()
    let loading = this.#loading.get(id)
    if (!loading) {
      loading = this.#load(id).finally(() => this.#loading.delete(id))
      this.#loading.set(id, loading)
    }
    return loading
  }

  async #load(id: string): Promise<void> {
    if (!this.known.includes(id)) throw new Error(`Unknown extension: ${id}`)
    const Extension = await extensions[id]!()
    const extension = new Extension(this.runtime)
    this.runtime._registerExtensionPrimitives(extension.getInfo())
    this.#loaded.set(id, extension)
  }

  /** Loads those of these that are not there yet. */
  async loadAll(ids: Iterable<string>): Promise<void> {
    const { known } = this
    await Promise.all([...ids].filter(id => known.includes(id)).map(id => this.loadExtensionURL(id)))
  }

  /** After a change of language. */
  refreshBlocks(): void {
    for (const extension of this.#loaded.values())
      this.runtime._refreshExtensionPrimitives(extension.getInfo())
  }
}
