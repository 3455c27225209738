/** The bytes of what a `data:` address holds as Base64. */
export function bytesOf(dataAddress: string): Uint8Array<ArrayBuffer> {
  const bytes = atob(dataAddress.slice(dataAddress.indexOf(',') + 1))
  return Uint8Array.from(bytes, byte => byte.charCodeAt(0))
}
