import { nextTurn } from '#common/next-turn'
import { directoryOf, type PackedFile } from '#common/zip-layout'
import { type Members, pack } from './zip'

/** So many bytes are packed without a pause: a program may be running. */
const burst = 2_000_000

/** A file that the browser has already when the archive is put together and sent. */
interface Kept extends PackedFile {
  data: [Blob]
}

/** Pictures and sounds never change, and are saved again and again. */
const known = new WeakMap<Uint8Array, Kept>()

async function packOnce(name: string, content: Uint8Array<ArrayBuffer>): Promise<Kept> {
  const before = known.get(content)
  if (before?.name === name) return before
  const packed = await pack(name, content)
  const kept: Kept = { ...packed, data: [new Blob(packed.data)] }
  known.set(content, kept)
  return kept
}

/** Many pieces in one, by the first of them: the browser takes long to put them together. */
const joined = new WeakMap<Blob, { pieces: Blob[]; whole: Blob }>()

function join(files: Kept[]): Blob {
  const pieces = files.flatMap(({ data }) => data)
  const [first] = pieces
  const before = first && joined.get(first)
  if (before?.pieces.length === pieces.length && pieces.every((piece, at) => piece === before.pieces[at]))
    return before.whole
  const whole = new Blob(pieces)
  if (first) joined.set(first, { pieces, whole })
  return whole
}

/** Packs anew what a save will need, while the page has nothing else to do. Tablets cannot tell when that is. */
export function packAhead(members: Members): void {
  const files = Object.entries(members)
  for (const [, content] of files) known.delete(content)
  const packed: Promise<Kept>[] = []
  const work = (deadline: IdleDeadline) => {
    while (packed.length < files.length && deadline.timeRemaining() > 3) {
      const file = packOnce(...files[packed.length]!)
      // What fails here is tried again by the save, which tells of it.
      file.catch(() => {})
      packed.push(file)
    }
    if (packed.length < files.length) requestIdleCallback(work)
    else
      Promise.all(packed)
        .then(join)
        .catch(() => {})
  }
  globalThis.requestIdleCallback?.(work)
}

/** Makes an archive of files. Only the first is expected to change from one time to the next. */
export async function zipMembers(members: Members): Promise<Blob> {
  const [first, ...others] = Object.entries(members)
  const changed = first ? [await pack(...first)] : []
  const kept: Kept[] = []
  let unseen = 0
  for (const [name, content] of others) {
    if (!known.has(content)) unseen += content.length
    if (unseen > burst) {
      unseen = 0
      await nextTurn()
    }
    kept.push(await packOnce(name, content))
  }
  const pieces = [...changed.flatMap(({ data }) => data), join(kept), directoryOf([...changed, ...kept])]
  return new Blob(pieces, { type: 'application/zip' })
}
