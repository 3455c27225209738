import { strFromU8, unzipSync } from 'fflate'
import type { StoredProject } from './stored-project'

const documentName = 'project.json'

/** For which editor a project is made. Earlier versions did not say: only the robot has blocks of its name. */
export async function kindOf({ kind, file }: Pick<StoredProject, 'kind' | 'file'>): Promise<string> {
  if (kind) return kind
  try {
    const bytes = new Uint8Array(await file.arrayBuffer())
    const members = unzipSync(bytes, { filter: ({ name }) => name === documentName })
    return strFromU8(members[documentName]!).includes('"opcode":"rovik_') ? '.robot' : '.sb3'
  } catch {
    return '.sb3'
  }
}
