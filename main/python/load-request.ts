import { fetchFile } from '#common/fetch-file'
import { isFileName } from '#common/file-name'
import { type Files, unpack } from './project-archive'

/** Where a project comes from: a text, a file or an archive of this computer, an archive or a file at an address. */
export type LoadRequest =
  | { type: 1; res: string; fileName?: string }
  | { type: 2 | 3; res: Uint8Array; title: string }
  | { type: 4 | 5; res: string; title: string }

/** The files that the project folder is to hold. */
export async function requestedFiles(request: LoadRequest): Promise<Files> {
  switch (request.type) {
    case 1:
      return { [programName(request.fileName ?? 'newFile.py')]: new TextEncoder().encode(request.res) }
    case 2:
      return { [cleanName(request.title)]: request.res }
    case 3:
      return unpack(request.res)
    case 4:
      return unpack(await download(request.res))
    case 5:
      return { [programName(request.title)]: await download(request.res) }
  }
}

/** Milliseconds of silence after which a download has failed: the student waits for it. */
const silence = 20_000

const download = (address: string) =>
  fetchFile(address, silence, ({ ok, status }) => {
    if (!ok) throw new Error(`Status ${status}`)
  })

function programName(title: string): string {
  const name = cleanName(title)
  return name.endsWith('.py') ? name : `${name}.py`
}

/** Titles come from addresses and from other people's works. */
export function cleanName(title: string): string {
  const name = title
    .split(/[\\/]/)
    .at(-1)!
    .replaceAll(/[<>:"|?*\p{Cc}]|[. ]+$/gu, '')
    .trim()
  if (!name) return 'python项目'
  return isFileName(name) ? name : `_${name}`
}
