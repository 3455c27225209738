import { zip } from 'fflate'

const level = 6

/** Packs files into an archive, beside the page where it can: saving must not make a running program stutter. */
export async function zipMembers(members: Record<string, Uint8Array>): Promise<Uint8Array<ArrayBuffer>> {
  if (typeof Worker === 'undefined') {
    return new Promise((done, fail) =>
      zip(members, { level }, (error, bytes) =>
        error ? fail(error) : done(bytes as Uint8Array<ArrayBuffer>),
      ),
    )
  }
  const worker = new Worker(new URL('./zip-worker.ts', import.meta.url), { type: 'module' })
  const ask = (message: object, transfer: Transferable[] = []) =>
    new Promise<Uint8Array<ArrayBuffer>>((done, fail) => {
      worker.onmessage = ({ data }) => done(data)
      worker.onerror = event => fail(new Error(event.message || 'the archive could not be made'))
      worker.postMessage(message, transfer)
    })
  try {
    // One after the other, since copying all of them at once holds the page up.
    for (const [name, data] of Object.entries(members)) {
      const copy = data.slice()
      await ask({ name, data: copy }, [copy.buffer])
    }
    return await ask({ level })
  } finally {
    worker.terminate()
  }
}
