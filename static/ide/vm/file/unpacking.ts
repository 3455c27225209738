import { readBytes } from '#common/read-bytes'

/** So many packed bytes are unpacked at once: they become a thousand times as many at most. */
const portion = 65_536

/**
 * What a project may still unpack to. A small file can be written so that it becomes more than the computer has,
 * whatever sizes it names.
 */
export class Unpacking {
  #left: number

  /** @param most usually far more than any work holds */
  constructor(most = 500_000_000) {
    this.#left = most
  }

  count(bytes: Uint8Array): void {
    this.#left -= bytes.length
    if (this.#left < 0) throw new Error('the project is too large')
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
