/*
 * Times `performSnapshot` on a board that holds a photo, once in bitmap and once in vector mode,
 * beside a bare read of the photo's pixels. Paper and the layers are set up once; each entry
 * clears that shared board before it puts the photo on.
 */
import paper from 'paper/dist/paper-core'
import { clearBoard } from '#ide/paint/costume'
import { createCanvas, createRaster, getPaintingLayer, getRaster, setupLayers } from '#ide/paint/layers'
import { performSnapshot } from '#ide/paint/undo'

paper.setup(document.querySelector('canvas')!)
setupLayers()

/** As many colours as a photo has. */
function makePhoto(): HTMLCanvasElement {
  const canvas = createCanvas()
  const context = canvas.getContext('2d')!
  const pixels = context.createImageData(canvas.width, canvas.height)
  // Each fourth byte is the alpha and stays opaque. The others go up by 31 modulo 251: the first
  // pixel is 0, 31, 62 and the second 124, 155, 186.
  for (let index = 0; index < pixels.data.length; index++)
    pixels.data[index] = index % 4 === 3 ? 255 : (index * 31) % 251
  context.putImageData(pixels, 0, 0)
  return canvas
}
const photo = makePhoto()

function time(run: () => unknown): number {
  const start = performance.now()
  run()
  return performance.now() - start
}

/** Milliseconds for what the editor does, beside the least that could be done instead. */
export type Times = { ours: number; bare: number }[]

const copyPixels = () => photo.getContext('2d')!.getImageData(0, 0, photo.width, photo.height)

const rounds = 20
const compare = (ours: () => unknown, bare: () => unknown): Times =>
  Array.from({ length: rounds }, () => ({ ours: time(ours), bare: time(bare) }))

const speed = {
  entryOfBitmap(): Times {
    clearBoard()
    getRaster().drawImage(photo, [0, 0])
    return compare(() => performSnapshot('BITMAP'), copyPixels)
  },
  entryOfVector(): Times {
    clearBoard()
    getPaintingLayer().addChild(createRaster(photo))
    return compare(() => performSnapshot('VECTOR'), copyPixels)
  },
}
export type PaintSpeed = typeof speed
Object.assign(globalThis, { speed })
