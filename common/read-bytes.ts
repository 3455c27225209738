/**
 * All that a stream holds.
 * @param hear gets each part as it comes; when it fails, so does the whole
 */
export async function readBytes(
  stream: ReadableStream<Uint8Array>,
  hear: (part: Uint8Array) => void,
): Promise<Uint8Array<ArrayBuffer>> {
  const parts: Uint8Array[] = []
  const reader = stream.getReader()
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    hear(part.value)
    parts.push(part.value)
  }
  const all = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0))
  let at = 0
  for (const part of parts) {
    all.set(part, at)
    at += part.length
  }
  return all
}
