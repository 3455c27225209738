import { bytesOf } from '#common/data-address'
import type { BitmapAdapter, SvgAdapter } from '#ide/vm/costume'
import { decodePicture } from '#ide/vm/picture'

/**
 * Vector pictures of older projects hold texts with plain line breaks, which a browser draws on one line. The picture
 * is only parsed here, so nothing in it runs.
 */
class OldSvgAdapter implements SvgAdapter {
  #svg = ''

  loadString(svg: string, fromVersion2: boolean): void {
    this.#svg = fromVersion2 ? breakLines(svg) : svg
  }

  toString(): string {
    return this.#svg
  }
}

/** The same text when there is nothing to break, so that an unchanged picture keeps its id. */
function breakLines(svg: string): string {
  const picture = new DOMParser().parseFromString(svg, 'image/svg+xml')
  const texts = [...picture.querySelectorAll('text')].filter(
    text => text.childElementCount === 0 && /\S\s*\n\s*\S/.test(text.textContent ?? ''),
  )
  if (texts.length === 0 || picture.querySelector('parsererror')) return svg
  for (const text of texts) {
    const lines = text.textContent!.split('\n').map((line, index) => {
      const part = picture.createElementNS(text.namespaceURI, 'tspan')
      part.setAttribute('x', text.getAttribute('x') ?? '0')
      if (index > 0) part.setAttribute('dy', '1.2em')
      // An empty line needs something to stand on.
      part.textContent = line || '\u00a0'
      return part
    })
    text.replaceChildren(...lines)
  }
  return new XMLSerializer().serializeToString(picture)
}

class OldBitmapAdapter implements BitmapAdapter {
  convertResolution2Bitmap(dataURI: string, done: (error: unknown, converted?: string) => void): void {
    halve(this.convertDataURIToBinary(dataURI)).then(
      converted => done(null, converted),
      error => done(error),
    )
  }

  convertDataURIToBinary(dataURI: string): Uint8Array<ArrayBuffer> {
    return bytesOf(dataURI)
  }
}

async function halve(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const picture = await decodePicture(bytes)
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.round(picture.naturalWidth / 2))
  canvas.height = Math.max(1, Math.round(picture.naturalHeight / 2))
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL('image/png')
}

/** What the stage attaches to the program model for the pictures of older projects. */
export const oldSvgAdapter = new OldSvgAdapter()
export const oldBitmapAdapter = new OldBitmapAdapter()
