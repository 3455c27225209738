import { fromBase64 } from './base64'

/** The bytes of what a `data:` address holds as Base64. */
export const bytesOf = (address: string): Uint8Array<ArrayBuffer> =>
  fromBase64(address.slice(address.indexOf(',') + 1))

/** The blob that a `data:` address describes. */
export function dataURItoBlob(address: string): Blob {
  const [header = '', ...rest] = address.split(',')
  const body = rest.join(',')
  const content = header.includes('base64') ? fromBase64(body) : decodeURIComponent(body)
  return new Blob([content], { type: /:([^;,]*)/.exec(`${header};`)?.[1] ?? '' })
}

export function blob2base64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}
