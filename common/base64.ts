// Each function stands alone: the shell also runs them in pages, as text.

/** Newer browsers have their own way, which takes a tenth of the time and less. */
export function toBase64(bytes: Uint8Array & { toBase64?(): string }): string {
  if (bytes.toBase64) return bytes.toBase64()
  let text = ''
  for (let at = 0; at < bytes.length; at += 0x8000)
    // Spread out, the bytes would take many times as long.
    text += String.fromCharCode.apply(null, bytes.subarray(at, at + 0x8000) as unknown as number[])
  return btoa(text)
}

export function fromBase64(base64: string): Uint8Array<ArrayBuffer> {
  const { fromBase64 } = Uint8Array as { fromBase64?(text: string): Uint8Array<ArrayBuffer> }
  if (fromBase64) return fromBase64(base64)
  const text = atob(base64)
  // In place of `Uint8Array.from`, which takes ten times as long.
  const bytes = new Uint8Array(text.length)
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at)
  return bytes
}
