/**
 * All that a stream holds.
 * @param hear gets each part as it comes, and may hold up the next one; when it fails, so does the whole
 */
export async function readBytes(
  stream: ReadableStream<Uint8Array>,
  hear: (part: Uint8Array) => void | Promise<void>,
): Promise<Uint8Array<ArrayBuffer>> {
  const parts: Uint8Array[] = []
  const reader = stream.getReader()
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    await hear(part.value)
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
