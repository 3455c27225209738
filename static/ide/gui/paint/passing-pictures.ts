import type { CostumeRecord } from '#ide/vm/costume'
import type { VirtualMachine } from '#ide/vm/virtual-machine'

/** The open board. Each look at it puts another picture into the store. */
interface Board {
  costume: CostumeRecord
  /** With this picture it was opened. Copies of the costume may have it, and what was deleted and can come back. */
  first?: string
  /** The picture of the last look. */
  last?: string
}

let board: Board | undefined

/** Hands back the end. */
export function followBoard(costume: CostumeRecord): () => void {
  const opened: Board = { costume, first: costume.assetId }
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
  const { first, last } = present
  present.last = costume.assetId === first ? undefined : costume.assetId
  const costumes = runtime.targets.flatMap(target => target.getCostumes())
  if (last && !costumes.some(({ assetId }) => assetId === last))
    runtime.storage?.forget(({ assetId }) => assetId !== last)
}
