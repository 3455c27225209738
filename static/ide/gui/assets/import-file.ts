import { bytesOf } from '#common/data-address'
import { cleanSvg } from '#ide/render/svg'
import type { AssetStore, AssetType } from '#ide/vm/asset-store'
import { decodePicture, isWholePng } from '#ide/vm/picture'
import { idePage } from '../page'
import { drawScaled, isTransparent, shrinkPicture, sizeVector } from './shrink-picture'
import { maxSizeAlertMsg, SRC_MAX_SIZE } from './size-limits'

/** A file's bytes, or the `data:` address of a picture that was made here. */
export type FileContent = ArrayBuffer | string

/** What a file has become in the asset store; the VM takes it as a costume or a sound. */
export interface ImportedAsset {
  name: string
  dataFormat: string
  assetId: string
  /** File name of the asset: its id, a dot and the data format. */
  md5: string
}

/** Takes the result of an import. What it throws is told to the student as a file that cannot be used. */
type Take<Result extends unknown[]> = (...result: Result) => unknown

/** How files are stored, by the media type that the system reports for them. */
type Kinds = Record<string, readonly [AssetType, dataFormat: string]>

const pictures: Kinds = {
  'image/svg+xml': ['ImageVector', 'svg'],
  'image/jpeg': ['ImageBitmap', 'jpg'],
  'image/png': ['ImageBitmap', 'png'],
}

const sounds: Kinds = {
  'audio/mp3': ['Sound', 'mp3'],
  'audio/mpeg': ['Sound', 'mp3'],
  'audio/wav': ['Sound', 'wav'],
  'audio/wave': ['Sound', 'wav'],
  'audio/x-wav': ['Sound', 'wav'],
  'audio/x-pn-wav': ['Sound', 'wav'],
}

/** Sprite files; many systems know no type for them. */
const archives = ['', 'application/zip']

/*
 * All of these resolve when the import is over, however it ended, and hand their result over before. They never fail:
 * a file that cannot be used is told to the student.
 */

/** Reads the chosen file of an input. A large picture is compressed, if the student agrees. */
export function handleFileUpload(
  fileInput: HTMLInputElement,
  onFile: Take<[data: FileContent, mimeType: string, baseName: string]>,
): Promise<void> {
  return told(async () => {
    const file = fileInput.files?.[0]
    if (!file) return
    const bytes = await file.arrayBuffer().finally(() => {
      // Otherwise the same file could not be chosen again.
      fileInput.value = ''
    })
    const name = baseName(file.name)
    // Many pictures of the web are called ".jpg", and would lose what is transparent.
    const type = isWholePng(new Uint8Array(bytes)) ? 'image/png' : file.type
    if (file.size > SRC_MAX_SIZE) {
      if (!(await agreesToCompress())) return
      if (file.type.startsWith('image/'))
        return imgPress(file, { width: 1280 }, (data, type) => onFile(data, type, name))
    }
    await onFile(bytes, type, name)
  })
}

interface Compression {
  /** In pixels; a narrower picture keeps its width. */
  width: number
  /** From 0 to 1. */
  quality?: number
}

/** Makes a JPEG of a picture, or a PNG where something in it is transparent. */
export function imgPress(
  file: Blob,
  { width: widest, quality = 0 }: Compression,
  onDone: Take<[dataUrl: string, mimeType: string]>,
): Promise<void> {
  return told(async () => {
    const picture = await decodePicture(file, file.type)
    const width = Math.min(widest, picture.naturalWidth)
    const height = (width * picture.naturalHeight) / picture.naturalWidth
    const canvas = drawScaled(picture, width, height)
    const type = isTransparent(canvas) ? 'image/png' : 'image/jpeg'
    const dataUrl = canvas.toDataURL(type, quality > 0 && quality <= 1 ? quality : 0.7)
    // A picture beyond the browser's limits gives an empty address.
    if (!dataUrl.startsWith(`data:${type}`)) throw new Error('The picture could not be encoded')
    await onDone(dataUrl, type)
  })
}

export function costumeUpload(
  data: FileContent,
  mimeType: string,
  name: string,
  storage: AssetStore,
  onCostume: Take<[costume: ImportedAsset]>,
  isBackdrop = false,
): Promise<void> {
  return told(async () => {
    const [type, dataFormat] = kindOf(pictures, mimeType)
    let bytes = typeof data === 'string' ? bytesOf(data) : new Uint8Array(data)
    if (type === 'ImageVector') {
      // It fits at any size, if it is a picture at all.
      await decodeVector(bytes, mimeType)
      bytes = sizeVector(bytes)
    } else bytes = await shrinkPicture(bytes, mimeType, isBackdrop)
    await onCostume(store(storage, type, isWholePng(bytes) ? 'png' : dataFormat, bytes, name))
  })
}

/** Repeated parts can be so many that the browser never comes to an end with the file as it is. */
async function decodeVector(bytes: Uint8Array<ArrayBuffer>, mimeType: string): Promise<void> {
  const text = new TextDecoder().decode(bytes)
  await decodePicture(/<[\w:]*use\b/.test(text) ? cleanSvg(text) : bytes, mimeType)
}

export function soundUpload(
  data: ArrayBuffer,
  mimeType: string,
  name: string,
  storage: AssetStore,
  onSound: Take<[sound: ImportedAsset]>,
): Promise<void> {
  return told(async () => {
    const [type, dataFormat] = kindOf(sounds, mimeType)
    await onSound(store(storage, type, dataFormat, new Uint8Array(data), name))
  })
}

/** Hands over what the VM adds as a sprite: a sprite file as it is, or the description of a sprite with one picture. */
export function spriteUpload(
  data: FileContent,
  mimeType: string,
  name: string,
  storage: AssetStore,
  onSprite: Take<[sprite: FileContent]>,
): Promise<void> {
  if (archives.includes(mimeType)) return told(async () => onSprite(data))
  return costumeUpload(data, mimeType, `${name}-costume1`, storage, costume =>
    onSprite(
      JSON.stringify({
        name,
        isStage: false,
        x: 0,
        y: 0,
        visible: true,
        size: 100,
        rotationStyle: 'all around',
        direction: 0,
        draggable: true,
        currentCostume: 0,
        blocks: {},
        variables: {},
        costumes: [costume],
        sounds: [],
      }),
    ),
  )
}

/** The file's name up to its first dot. */
export function baseName(fileName: string): string {
  return fileName.split('.')[0]!
}

function kindOf(kinds: Kinds, mimeType: string): Kinds[string] {
  if (Object.hasOwn(kinds, mimeType)) return kinds[mimeType]!
  throw `Encountered unexpected file type: ${mimeType}`
}

function store(
  storage: AssetStore,
  type: AssetType,
  dataFormat: string,
  bytes: Uint8Array,
  name: string,
): ImportedAsset {
  const assetId = storage.builtinHelper.cache(type, dataFormat, bytes)
  return { name, dataFormat, assetId, md5: `${assetId}.${dataFormat}` }
}

/** Asks before a large file is used. */
function agreesToCompress(): Promise<boolean> {
  return new Promise(answer => {
    const no = () => answer(false)
    idePage.customConfirm?.(maxSizeAlertMsg, undefined, () => answer(true), no, no)
  })
}

async function told(run: () => Promise<unknown>): Promise<void> {
  try {
    await run()
  } catch (error) {
    console.warn(error)
    idePage.customAlert?.('素材资源太大或者文件已损坏，请重新上传素材')
  }
}
