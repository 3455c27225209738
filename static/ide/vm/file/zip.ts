import { zip } from 'fflate'

const level = 6
/** So many bytes are copied in a moment; each time that the worker is asked costs time too. */
const copiedAtOnce = 1_000_000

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
    // Some at a time, since copying all of them at once holds the page up.
    let files: [string, Uint8Array<ArrayBuffer>][] = []
    let size = 0
    const hand = () =>
      ask(
        { files },
        files.map(([, { buffer }]) => buffer),
      )
    for (const [name, data] of Object.entries(members)) {
      files.push([name, data.slice()])
      size += data.length
      if (size < copiedAtOnce) continue
      await hand()
      files = []
      size = 0
    }
    await hand()
    return await ask({ level })
  } finally {
    worker.terminate()
  }
}
