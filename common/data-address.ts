/** The blob that a `data:` address describes. */
export function dataURItoBlob(address: string): Blob {
  const [header = '', ...rest] = address.split(',')
  const body = rest.join(',')
  const text = header.includes('base64') ? atob(body) : decodeURIComponent(body)
  const bytes = new Uint8Array(text.length)
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at)
  return new Blob([bytes], { type: /:([^;,]*)/.exec(`${header};`)?.[1] ?? '' })
}

export function blob2base64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}
