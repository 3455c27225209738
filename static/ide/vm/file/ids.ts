import { crc32 } from '../crc32'
import { numberedIds } from '../unique-id'

/** For what a project's file names without an id: the same whenever it is read, and others than in any other project. */
export function idsOf(document: object): () => string {
  let next: (() => string) | undefined
  return () => {
    next ??= numberedIds(crc32(new TextEncoder().encode(JSON.stringify(document))).toString(36))
    return next()
  }
}
