/** Newer browsers have their own way, which takes a tenth of the time and less. */
export function toBase64(bytes: Uint8Array & { toBase64?(): string }): string {
  if (bytes.toBase64) return bytes.toBase64()
  let text = ''
  for (let at = 0; at < bytes.length; at += 0x8000)
    // Spread out, the bytes would take many times as long.
    text += String.fromCharCode.apply(null, bytes.subarray(at, at + 0x8000) as unknown as number[])
  return btoa(text)
}
