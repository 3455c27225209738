/**
 * JSON that also carries bytes and functions. A function becomes a number, by which the other side calls it back.
 * The function takes nothing from outside but what it is given: it also runs in pages, as text.
 */
export function bridgeCodec({ toBase64, fromBase64 }: typeof import('#common/base64')) {
  type Callback = (...args: unknown[]) => unknown
  const callbacks: Callback[] = []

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
