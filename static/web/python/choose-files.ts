import { $vmessage } from '../shell/services/toast'

/** More would not pass to the main process at once. */
const mostBytes = 100_000_000

/**
 * Lets the student choose a file, or a folder with everything in it. The routes of a folder's files start inside it.
 * Nothing is chosen when the student cancels.
 */
export async function chooseFiles(
  what: 'file' | 'folder',
  accept = '',
): Promise<{ route: string; bytes: Uint8Array }[]> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = accept
  input.webkitdirectory = what === 'folder'
  const chosen = await new Promise<File[]>(done => {
    input.onchange = () => done([...(input.files ?? [])])
    input.oncancel = () => done([])
    input.click()
  })
  if (chosen.reduce((sum, { size }) => sum + size, 0) > mostBytes) {
    $vmessage.error('文件太大，导入失败')
    return []
  }
  // All are read first: the folder may be the one that they go to.
  return Promise.all(
    chosen.map(async file => ({
      route: file.webkitRelativePath.split('/').slice(1).join('/') || file.name,
      bytes: new Uint8Array(await file.arrayBuffer()),
    })),
  )
}
