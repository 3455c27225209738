/**
 * JSON that also carries bytes and functions. A function becomes a number, by which the other side calls it back.
 * The function stands alone, without anything from outside it: it also runs in pages, as text.
 */
export function bridgeCodec() {
  type Callback = (...args: unknown[]) => unknown
  const callbacks: Callback[] = []

  function toBase64(bytes: Uint8Array): string {
    let text = ''
    for (let start = 0; start < bytes.length; start += 32768)
      text += String.fromCharCode(...bytes.subarray(start, start + 32768))
    return btoa(text)
  }

  function fromBase64(base64: string): Uint8Array {
    const text = atob(base64)
    const bytes = new Uint8Array(text.length)
    for (let index = 0; index < text.length; index++) bytes[index] = text.charCodeAt(index)
    return bytes
  }

  return {
    encode(value: unknown): string {
      return JSON.stringify(value, function (this: Record<string, unknown>, key, item) {
        const original = this[key]
        if (typeof original === 'function') return { $callback: callbacks.push(original as Callback) - 1 }
        if (!ArrayBuffer.isView(original)) return item
        return {
          $bytes: toBase64(new Uint8Array(original.buffer, original.byteOffset, original.byteLength)),
        }
      })
    },
    decode(text: string, callBack: (id: number, args: unknown[]) => void): unknown {
      return JSON.parse(text, (_key, item) => {
        if (typeof item?.$bytes === 'string') return fromBase64(item.$bytes)
        if (typeof item?.$callback !== 'number') return item
        return (...args: unknown[]) => callBack(item.$callback, args)
      })
    },
    call(id: number, args: unknown[]): void {
      callbacks[id]?.(...args)
    },
  }
}
