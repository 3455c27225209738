import { downloadNotices } from '#common/download'
import { $vmessage } from './services/toast'

/** Says where the files are that the student has saved. */
export function tellDownloads(): void {
  globalThis.tavomiDesktop?.on('linkDownload', (state, file) => {
    const text = downloadNotices[state](file)
    if (state === 'completed') $vmessage.success(text, 'success', 8000)
    else if (state === 'failed') $vmessage.error(text)
  })
}
