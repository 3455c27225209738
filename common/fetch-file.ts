import { readBytes } from './read-bytes'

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
    return await readBytes(reply.body!, () => {
      clearTimeout(timer)
      timer = setTimeout(halt, silence)
    })
  } finally {
    clearTimeout(timer)
  }
}
