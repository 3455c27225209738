import type { Asset, AssetStore, AssetType } from './asset-store'
import { countPixels, openPicture } from './picture'

export interface CostumeRecord {
  name: string
  assetId?: string
  /** File name of the picture: the asset's id, a dot and the data format. */
  md5?: string
  dataFormat?: string
  /** 1 once loaded; 2 for pictures that older projects store at double resolution. */
  bitmapResolution?: number
  /** In picture pixels for a bitmap, in the picture's own units for a vector. */
  rotationCenterX?: number
  rotationCenterY?: number
  skinId?: number | null
  size?: [number, number]
  /** Where the picture is fetched from when it lies outside the asset folder. */
  rawURL?: string
  /** A picture that the paint editor offers to add as a layer. */
  newCostumeData?: CostumeRecord
}

type Point = [number, number]

/** A picture of more pixels is taken for a damaged one: a small file can hold so many that they fill the computer. */
const mostPixels = 50_000_000
/** Such pictures are made one after the other, when they are first drawn: together they would fill it, too. */
const manyPixels = 16_000_000

/** What loading a costume needs of the runtime. Without a renderer the record stays without a skin. */
export interface CostumeHost {
  storage?: AssetStore | null
  renderer?: {
    createSVGSkin(svg: string, center?: Point): number
    createBitmapSkin(picture: CanvasImageSource, resolution: number, center?: Point): number
    getSkinSize(skin: number): Point
    getSkinRotationCenter(skin: number): Point
  } | null
  v2SvgAdapter?: SvgAdapter | null
  v2BitmapAdapter?: BitmapAdapter | null
  /** Makes a bitmap of a file's bytes; by default one whose pixels are made when it is first drawn. */
  openPicture?(bytes: Uint8Array<ArrayBuffer>): Promise<CanvasImageSource>
}

/**
 * For costumes that are in sight at once: the first frame would wait for their pixels, which are made beside everything
 * else.
 */
export function hostOfShown({ storage, renderer, v2SvgAdapter, v2BitmapAdapter }: CostumeHost): CostumeHost {
  const openAtOnce = (bytes: Uint8Array<ArrayBuffer>) => createImageBitmap(new Blob([bytes]))
  return { storage, renderer, v2SvgAdapter, v2BitmapAdapter, openPicture: openAtOnce }
}

/** Rewrites the vector pictures of older projects. */
export interface SvgAdapter {
  loadString(svg: string, fromVersion2: boolean): void
  toString(): string
}

/** Halves the pictures that older projects store at double resolution. */
export interface BitmapAdapter {
  convertResolution2Bitmap(dataURI: string, done: (error: unknown, converted?: string) => void): void
  convertDataURIToBinary(dataURI: string): Uint8Array
}

/** Splits a picture's file name at its last dot. */
function splitName(fileName: string): { id: string; extension: string } {
  const dot = fileName.lastIndexOf('.')
  return dot < 0
    ? { id: fileName, extension: '' }
    : { id: fileName.slice(0, dot), extension: fileName.slice(dot + 1).toLowerCase() }
}

/**
 * Fetches the costume's picture and completes the record. A failure is logged and gives nothing: the caller goes on
 * with the record that it passed in, which then has no skin.
 */
export async function loadCostume(
  fileName: string,
  costume: CostumeRecord,
  host: CostumeHost,
  projectVersion?: number,
): Promise<CostumeRecord | undefined> {
  if (!host.storage) {
    console.warn(`No storage module present; cannot load costume asset: ${fileName}`)
    return costume
  }
  const { rawURL } = costume
  const { id, extension } = splitName(rawURL ? rawURL.split(/[?#]/)[0]!.split('/').pop()! : fileName)
  try {
    const type = extension === 'svg' ? 'ImageVector' : 'ImageBitmap'
    const asset = await host.storage.load(type, rawURL ? '' : id, extension, rawURL)
    // It is in the store from here on, where it may be painted on.
    delete costume.rawURL
    costume.dataFormat = extension === 'jpeg' ? 'jpg' : extension
    return await loadCostumeFromAsset(costume, asset, host, projectVersion)
  } catch (error) {
    console.warn(error)
    return undefined
  }
}

export async function loadCostumeFromAsset(
  costume: CostumeRecord,
  asset: Asset,
  host: CostumeHost,
  projectVersion?: number,
): Promise<CostumeRecord> {
  costume.assetId = asset.assetId
  costume.md5 = asset.fileName
  if (!host.renderer) {
    console.warn(`No rendering module present; cannot load costume: ${costume.name}`)
    return costume
  }
  return asset.type === 'ImageVector'
    ? loadVector(costume, asset, host, projectVersion)
    : loadBitmap(costume, asset, host)
}

function loadVector(
  costume: CostumeRecord,
  asset: Asset,
  host: CostumeHost,
  projectVersion?: number,
): CostumeRecord {
  let svg = asset.decodeText()
  if (projectVersion === 2) {
    if (host.v2SvgAdapter) {
      host.v2SvgAdapter.loadString(svg, true)
      const rewritten = host.v2SvgAdapter.toString()
      if (rewritten !== svg) keep(costume, 'ImageVector', 'svg', new TextEncoder().encode(rewritten), host)
      svg = rewritten
    } else console.warn('No V2 SVG adapter present; SVGs may not render correctly.')
  }
  const center = givenCenter(costume)
  return takeSkin(costume, host.renderer!.createSVGSkin(svg, center), center, host)
}

async function loadBitmap(costume: CostumeRecord, asset: Asset, host: CostumeHost): Promise<CostumeRecord> {
  let bytes = asset.data
  const pixels = await countPixels(bytes)
  asset.isOversized = pixels > mostPixels
  if (asset.isOversized) throw new Error(`The picture ${asset.fileName} is too large`)
  if (costume.bitmapResolution === 2) {
    if (host.v2BitmapAdapter) bytes = await halve(costume, asset, host, host.v2BitmapAdapter)
    else console.warn('No V2 bitmap adapter present; bitmaps may not render correctly.')
  }
  const open = pixels < manyPixels ? host.openPicture : undefined
  const picture = await (open ?? openPicture)(bytes)
  const center = givenCenter(costume)
  const skin = host.renderer!.createBitmapSkin(picture, costume.bitmapResolution ?? 1, center)
  return takeSkin(costume, skin, center, host)
}

/** Turns a double-resolution picture into a plain one. If that fails it is shown at twice its size. */
async function halve(
  costume: CostumeRecord,
  asset: Asset,
  host: CostumeHost,
  adapter: BitmapAdapter,
): Promise<Uint8Array<ArrayBuffer>> {
  const converted = await new Promise<string | undefined>(done =>
    adapter.convertResolution2Bitmap(asset.encodeDataURI(), (error, result) => {
      if (error) console.warn(error)
      done(error ? undefined : result)
    }),
  )
  const center = givenCenter(costume)
  if (center) [costume.rotationCenterX, costume.rotationCenterY] = [center[0] / 2, center[1] / 2]
  costume.bitmapResolution = 1
  if (!converted) return asset.data
  return keep(costume, 'ImageBitmap', 'png', adapter.convertDataURIToBinary(converted), host)
}

/** Puts a costume's new picture into the store and names it in the record. */
function keep(
  costume: CostumeRecord,
  type: AssetType,
  dataFormat: string,
  bytes: Uint8Array,
  host: CostumeHost,
): Uint8Array<ArrayBuffer> {
  costume.assetId = host.storage!.cache(type, dataFormat, bytes)
  costume.dataFormat = dataFormat
  costume.md5 = `${costume.assetId}.${dataFormat}`
  return host.storage!.get(costume.assetId)!.data
}

function givenCenter({ rotationCenterX: x, rotationCenterY: y }: CostumeRecord): Point | undefined {
  return Number.isFinite(x) && Number.isFinite(y) ? [x!, y!] : undefined
}

function takeSkin(
  costume: CostumeRecord,
  skin: number,
  center: Point | undefined,
  host: CostumeHost,
): CostumeRecord {
  costume.skinId = skin
  costume.size = host.renderer!.getSkinSize(skin)
  if (!center) {
    ;[costume.rotationCenterX, costume.rotationCenterY] = host.renderer!.getSkinRotationCenter(skin)
    costume.bitmapResolution = 1
  }
  return costume
}
