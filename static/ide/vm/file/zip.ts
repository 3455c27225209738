import { zip } from 'fflate'

const level = 6

/** Packs files into an archive, beside the page where it can: saving must not make a running program stutter. */
export function zipMembers(members: Record<string, Uint8Array>): Promise<Uint8Array<ArrayBuffer>> {
  if (typeof Worker === 'undefined') {
    return new Promise((done, fail) =>
      zip(members, { level }, (error, bytes) =>
        error ? fail(error) : done(bytes as Uint8Array<ArrayBuffer>),
      ),
    )
  }
  const worker = new Worker(new URL('./zip-worker.ts', import.meta.url), { type: 'module' })
  return new Promise<Uint8Array<ArrayBuffer>>((done, fail) => {
    worker.onmessage = ({ data }) => done(data)
    worker.onerror = event => fail(new Error(event.message || 'the archive could not be made'))
    worker.postMessage({ members, level })
  }).finally(() => worker.terminate())
}
