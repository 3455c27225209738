import { downloadNotices } from '#common/download'
import { ipcBridge } from '../desktop/ipc-bridge'
import { $message } from '../feedback/toast'

/** Says how far the files are that a link downloads. */
export function tellDownloads(): void {
  ipcBridge.on('linkDownload', (state, file) => {
    const text = downloadNotices[state](file)
    if (state === 'begun') $message.info(text)
    else if (state === 'completed') $message.success(text, 8000)
    else $message.error(text)
  })
}
