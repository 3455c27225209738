// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { AssetStore } from '#ide/vm/asset-store'
import { smallProject } from '#ide/vm/test-kit/stage-and-sprite'
import { idePage } from '../page'
import { costumeUpload, handleFileUpload, soundUpload, spriteUpload } from './import-file'

// The page has no pictures: this one is 2000 pixels wide unless its bytes say that it is broken, and clear in some files.
vi.mock('#ide/vm/picture', () => ({
  // `vi.mock` is hoisted above the declarations of `png` and `isClear`, so both may be read only
  // inside functions that run later.
  isWholePng: (bytes: Uint8Array) => bytes[0] === png,
  decodePicture: async (content: Blob | Uint8Array) => {
    const size = content instanceof Blob ? content.size : content.length
    // An odd size counts as broken: `limit + 1` fails here, while `limit + 2` decodes.
    if (size % 2) throw new Error('Image load failed')
    // Capped at 1280 wide, this gives a height of 1280 * 1500 / 2000 = 960.
    return { naturalWidth: 2000, naturalHeight: 1500 }
  },
}))
vi.mock('./shrink-picture', () => ({
  drawScaled: (_picture: unknown, width: number, height: number) => ({
    // The prefix has to name the asked type, which `imgPress` checks; the content spells out size
    // and quality for the test to read back.
    toDataURL: (type: string, quality: number) =>
      `data:${type};base64,${btoa(`${width}x${height} at ${quality}`)}`,
  }),
  isTransparent: () => isClear,
  sizeVector: (bytes: Uint8Array) => bytes,
  shrinkPicture: async (bytes: Uint8Array) => bytes,
}))

const png = 0x89
let isClear = false

const storage = new AssetStore()
const question = vi.fn()
const alert = vi.fn()
let agrees = true
beforeEach(() => {
  vi.clearAllMocks()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  idePage.customAlert = alert
  // Answers at once in place of a dialog, and `agrees` picks the button.
  idePage.customConfirm = (message, _title, yes, no) => {
    question(message)
    ;(agrees ? yes : no)!()
  }
})

function choose(name: string, type: string, size: number) {
  const bytes = new Uint8Array(size)
  // Makes `isWholePng` true whatever the name says, so `clear.jpg` is stored as a PNG.
  if (name.startsWith('clear')) bytes[0] = png
  // A real file input refuses a script that sets its value to a name, so a plain object carries
  // the two fields that the upload uses.
  const input = { files: [new File([bytes], name, { type })], value: name }
  return input as unknown as HTMLInputElement
}

interface Expected {
  /**
   * A number is the length of the stored bytes, a string is their text.
   */
  gives?: readonly [name: string, dataFormat: string, content: number | string]
  refused?: boolean
  alert?: boolean
}

/**
 * A file of exactly this size is still taken without a question.
 */
const limit = 1_048_576
/**
 * The upload names no quality, so `imgPress` falls back to 0.7.
 */
const compressed = '1280x960 at 0.7'

// A large GIF passes because it is a JPEG by the time `costumeUpload` sees it, while a small one
// keeps its type and is refused. A large sound is asked about too, but stored unchanged.
test.for([
  { file: ['cat.final.png', 'image/png', limit], asks: false, gives: ['cat', 'png', limit] },
  { file: ['cat.png', 'image/png', limit + 2], asks: true, gives: ['cat', 'jpg', compressed] },
  { file: ['clear.png', 'image/png', limit + 2], asks: true, gives: ['clear', 'png', compressed] },
  { file: ['clear.jpg', 'image/jpeg', 20], asks: false, gives: ['clear', 'png', 20] },
  { file: ['cat.jpg', 'image/jpeg', 20], asks: false, gives: ['cat', 'jpg', 20] },
  { file: ['cat.svg', 'image/svg+xml', limit + 2], asks: true, gives: ['cat', 'jpg', compressed] },
  { file: ['cat.gif', 'image/gif', limit + 2], asks: true, gives: ['cat', 'jpg', compressed] },
  { file: ['cat.svg', 'image/svg+xml', 20], asks: false, gives: ['cat', 'svg', 20] },
  { file: ['cat.png', 'image/png', limit + 2], asks: true, refused: true },
  { file: ['cat.gif', 'image/gif', 20], asks: false, alert: true },
  { file: ['broken.png', 'image/png', limit + 1], asks: true, alert: true },
  { file: ['meow.mp3', 'audio/mpeg', limit + 1], asks: true, gives: ['meow', 'mp3', limit + 1] },
  { file: ['meow.wav', 'audio/x-wav', 20], asks: false, gives: ['meow', 'wav', 20] },
  { file: ['meow.ogg', 'audio/ogg', 20], asks: false, alert: true },
] as const)('$file', async ({ file: [name, type, size], asks, ...expected }) => {
  // With `as const` each row has a type of its own, so the optional fields are read through one
  // common type.
  const { gives, refused, alert: isTold } = expected as Expected
  agrees = !refused
  isClear = name.startsWith('clear')
  const input = choose(name, type, size)
  const taken = vi.fn()
  const upload = type.startsWith('audio') ? soundUpload : costumeUpload
  // Waiting for this is enough: it resolves after the upload inside it has ended, also when that
  // failed.
  await handleFileUpload(input, (data, mimeType, base) =>
    upload(data as ArrayBuffer, mimeType, base, storage, taken),
  )
  expect(input.value, 'the same file can be chosen again').toBe('')
  expect(question.mock.calls).toEqual(asks ? [['素材文件太大，确定压缩素材后再使用？']] : [])
  expect(alert.mock.calls).toEqual(isTold ? [['素材资源太大或者文件已损坏，请重新上传素材']] : [])
  if (!gives) return expect(taken).not.toHaveBeenCalled()
  const [base, dataFormat, content] = gives
  // The id is made by the store, so it is taken from the result and then proved by looking the
  // asset up.
  const [[asset]] = taken.mock.calls as [[{ assetId: string }]]
  expect(asset).toEqual({
    name: base,
    dataFormat,
    assetId: asset.assetId,
    md5: `${asset.assetId}.${dataFormat}`,
  })
  const stored = storage.get(asset.assetId)!
  expect(typeof content === 'number' ? stored.data.length : stored.decodeText()).toBe(content)
})

test('a picture becomes a sprite, and what the VM refuses is told', async () => {
  const { vm } = smallProject()
  vm.attachStorage(storage)
  // Six bytes, an even number, so the mocked decoder accepts it.
  const picture = new TextEncoder().encode('<svg/>').buffer
  await spriteUpload(picture, 'image/svg+xml', 'my', storage, sprite => vm.addSprite(sprite))
  const { sprite } = vm.editingTarget!
  expect([sprite.name, sprite.costumes[0]!.name]).toEqual(['my', 'my-costume1'])
  expect(alert).not.toHaveBeenCalled()
  // This type skips the costume path and hands the bytes straight to the VM, whose rejection
  // becomes the alert.
  await spriteUpload(new ArrayBuffer(4), 'application/zip', 'my', storage, sprite => vm.addSprite(sprite))
  expect(alert).toHaveBeenCalledOnce()
})
