/**
 * The bytes of the file at an address. A slow line may take its time: the download has failed when nothing has come for
 * so many milliseconds.
 * @param accept fails for an answer that is not the file
 */
export async function fetchFile(
  address: string,
  silence: number,
  accept: (reply: Response) => void,
  options?: RequestInit,
): Promise<Uint8Array<ArrayBuffer>> {
  const stop = new AbortController()
  const halt = () => stop.abort(new DOMException('The download has come to a halt', 'TimeoutError'))
  let timer = setTimeout(halt, silence)
  try {
    const reply = await fetch(address, { ...options, signal: stop.signal })
    accept(reply)
    const parts: Uint8Array[] = []
    const reader = reply.body!.getReader()
    for (let part = await reader.read(); !part.done; part = await reader.read()) {
      clearTimeout(timer)
      timer = setTimeout(halt, silence)
      parts.push(part.value)
    }
    return joined(parts)
  } finally {
    clearTimeout(timer)
  }
}

function joined(parts: Uint8Array[]): Uint8Array<ArrayBuffer> {
  const file = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0))
  let at = 0
  for (const part of parts) {
    file.set(part, at)
    at += part.length
  }
  return file
}
