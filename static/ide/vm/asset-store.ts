import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex } from '@noble/hashes/utils.js'
import { toBase64 } from '#common/base64'
import { fetchFile } from '#common/fetch-file'
import { isWebPage } from '#common/http'
import { relayed } from '#common/relay'

export type AssetType = 'Project' | 'ImageVector' | 'ImageBitmap' | 'Sound'

/** File extensions by the names that the built-in assets use. */
export const DataFormat = {
  JSON: 'json',
  SVG: 'svg',
  PNG: 'png',
  JPG: 'jpg',
  MP3: 'mp3',
  WAV: 'wav',
} as const

/** Milliseconds of silence after which a request has failed; otherwise one lost answer would lock loading and saving. */
const silence = 60_000

const mediaTypes: Record<string, string> = {
  svg: 'image/svg+xml',
  jpg: 'image/jpeg',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  json: 'application/json',
}

export class Asset {
  /** A picture that nothing may show: it would fill the computer's memory. */
  isOversized = false

  constructor(
    readonly type: AssetType,
    readonly assetId: string,
    readonly dataFormat: string,
    readonly data: Uint8Array<ArrayBuffer>,
  ) {}

  /** Name of the asset's file in archives and in the asset folder. */
  get fileName(): string {
    return `${this.assetId}.${this.dataFormat}`
  }

  get mediaType(): string {
    return mediaTypes[this.dataFormat] ?? `image/${this.dataFormat}`
  }

  decodeText(): string {
    return new TextDecoder().decode(this.data)
  }

  encodeDataURI(): string {
    return `data:${this.mediaType};base64,${toBase64(this.data)}`
  }
}

/** Pictures and sounds are named by their content: the MD5 of their bytes. */
export function contentId(bytes: Uint8Array): string {
  return bytesToHex(md5(bytes))
}

/** What a web source sees of the asset that is wanted. */
export interface AssetRequest {
  type: AssetType
  assetId: string
  dataFormat: string
  /** The asset's own address, for pictures that lie outside the asset folder. */
  rawURL?: string
}

export type AssetAddress = (request: AssetRequest) => string

/** Every asset that the page has seen, by id, and where to fetch the others from. */
export class AssetStore {
  readonly #assets = new Map<string, Asset>()
  /** Assets with ids of their own come with the page, and nobody could fetch them again. */
  readonly #builtIn = new Set<string>()
  /** Pictures and sounds that no other page can fetch. */
  readonly #made = new Set<string>()
  readonly #requests = new Map<string, Promise<Asset>>()
  #addRare: (() => void) | undefined

  /** @param addRare puts in what also comes with the page, but is seldom needed: called when an asset is missing */
  constructor(
    readonly addresses: Partial<Record<AssetType, AssetAddress>> = {},
    addRare?: () => void,
  ) {
    this.#addRare = addRare
  }

  /**
   * Puts bytes into the store, which nobody changes any more, and answers their id: the MD5 of the bytes unless one is
   * given.
   */
  cache(type: AssetType, dataFormat: string, data: Uint8Array | ArrayBuffer, id?: string | number): string {
    const assetId = this.#put(type, dataFormat, data, id)
    const own = id === undefined ? this.#made : this.#builtIn
    own.add(assetId)
    return assetId
  }

  /** Whether the asset lies in this page alone: it was made or opened here. */
  isOnlyHere(id: string): boolean {
    return this.#made.has(id) && !this.#builtIn.has(id)
  }

  /** Of all that is in the store now. */
  ids(): ReadonlySet<string> {
    return new Set(this.#assets.keys())
  }

  /** Drops what is neither built in nor needed. */
  forget(isNeeded: (asset: Asset) => boolean): void {
    for (const [id, asset] of this.#assets) {
      if (!this.#builtIn.has(id) && !isNeeded(asset)) this.#assets.delete(id)
    }
  }

  #put(type: AssetType, dataFormat: string, data: Uint8Array | ArrayBuffer, id?: string | number): string {
    const bytes = (data instanceof Uint8Array ? data : new Uint8Array(data)) as Uint8Array<ArrayBuffer>
    const assetId = String(id ?? contentId(bytes))
    // One name for both spellings: costumes and archives have to agree on it.
    const format = dataFormat === 'jpeg' ? 'jpg' : dataFormat
    this.#assets.set(assetId, new Asset(type, assetId, format, bytes))
    return assetId
  }

  /** The name under which the screens put assets into the store. */
  readonly builtinHelper = {
    cache: (type: AssetType, dataFormat: string, data: Uint8Array | ArrayBuffer, id?: string | number) =>
      this.cache(type, dataFormat, data, id),
  }

  get(id: string | number): Asset | undefined {
    const known = this.#assets.get(String(id))
    if (known || !this.#addRare) return known
    const addRare = this.#addRare
    this.#addRare = undefined
    addRare()
    return this.get(id)
  }

  /** The asset from the store, else from its web source. An asset with an address of its own needs no id. */
  async load(type: AssetType, id: string | number, dataFormat: string, rawURL?: string): Promise<Asset> {
    const assetId = String(id)
    const known = rawURL ? undefined : this.get(assetId)
    if (known) return known
    const address = this.addresses[type]?.({ type, assetId, dataFormat, rawURL })
    if (!address) throw new Error(`No source for the asset ${assetId}.${dataFormat}`)
    const running = this.#requests.get(address)
    if (running) return running
    const request = this.#fetch(type, rawURL ? undefined : assetId, dataFormat, address)
    this.#requests.set(address, request)
    return request.finally(() => this.#requests.delete(address))
  }

  async #fetch(type: AssetType, id: string | undefined, dataFormat: string, address: string): Promise<Asset> {
    // No login token goes along: the asset host is not part of the school's API.
    const accept = ({ ok, status, headers }: Response) => {
      if (!ok) throw new Error(`Asset ${address.split('?')[0]} was refused with status ${status}`)
      if (isWebPage(headers.get('content-type')))
        throw new Error(`Something else answers for ${address.split('?')[0]}`)
    }
    const data = await fetchFile(relayed(address), silence, accept, { credentials: 'omit' })
    // A project's file changes under the same address, so it never stays in the store.
    if (type === 'Project') return new Asset(type, id ?? address, dataFormat, data)
    return this.get(this.#put(type, dataFormat, data, id))!
  }
}
