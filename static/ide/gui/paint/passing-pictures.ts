import type { CostumeRecord } from '#ide/vm/costume'
import type { VirtualMachine } from '#ide/vm/virtual-machine'

/** The open board. Each look at it puts another picture into the store. */
interface Board {
  costume: CostumeRecord
  /** What was stored when it opened. Copies of the costume may have it, and what was deleted and can come back. */
  before?: ReadonlySet<string>
  /** The picture of the last look. */
  last?: string
}

let board: Board | undefined

/** Hands back the end. */
export function followBoard({ runtime }: VirtualMachine, costume: CostumeRecord): () => void {
  const opened: Board = { costume, before: runtime.storage?.ids() }
  board = opened
  return () => {
    if (board === opened) board = undefined
  }
}

/** A costume gets another picture: once it is stored, that of the look before is dropped, unless a costume has it. */
export async function dropLastLook({ runtime, pendingPictures }: VirtualMachine, costume?: CostumeRecord) {
  const present = board
  if (!present || present.costume !== costume) return
  await Promise.allSettled(pendingPictures)
  const { before, last } = present
  const { assetId } = costume
  present.last = assetId && before?.has(assetId) ? undefined : assetId
  const costumes = runtime.targets.flatMap(target => target.getCostumes())
  if (last && !costumes.some(({ assetId }) => assetId === last))
    runtime.storage?.forget(({ assetId }) => assetId !== last)
}
