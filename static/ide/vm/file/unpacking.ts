import { readBytes } from '#common/read-bytes'

/** So many packed bytes are unpacked at once: they become a thousand times as many at most. */
const portion = 65_536

/** After so many unpacked bytes the page gets on with whatever else waits: it would stand still for seconds. */
const stretch = 20_000_000

/**
 * What a project may still unpack to. A small file can be written so that it becomes more than the computer has,
 * whatever sizes it names.
 */
export class Unpacking {
  #left: number
  #sinceRest = 0

  /** @param most usually far more than any work holds */
  constructor(most = 500_000_000) {
    this.#left = most
  }

  async count({ length }: Uint8Array): Promise<void> {
    this.#left -= length
    if (this.#left < 0) throw new Error('the project is too large')
    this.#sinceRest += length
    if (this.#sinceRest < stretch) return
    this.#sinceRest = 0
    await new Promise(done => setTimeout(done))
  }

  inflate(packed: Uint8Array<ArrayBuffer>, format: 'deflate-raw' | 'gzip'): Promise<Uint8Array<ArrayBuffer>> {
    let at = 0
    const portions = new ReadableStream<Uint8Array<ArrayBuffer>>({
      pull(next) {
        next.enqueue(packed.subarray(at, at + portion))
        at += portion
        if (at >= packed.length) next.close()
      },
    })
    return readBytes(portions.pipeThrough(new DecompressionStream(format)), part => this.count(part))
  }
}
