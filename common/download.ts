/** Hands the student a file, by the browser's own download. */
export function download(file: Blob, name: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  URL.revokeObjectURL(link.href)
}

/** What the student is told of a download, by how far it is. */
export const downloadNotices = {
  begun: (file: string) => `开始下载 ${file}，请稍候…`,
  completed: (file: string) => `下载完成，文件在：${file}`,
  failed: (_file: string) => '下载失败，请检查网络后重试',
}
