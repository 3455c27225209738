import { type SpeedTest, uploadForm } from '#common/device-check/speed'
import { $Ajax } from './server-api'
import { useRootStore } from './stores/root'

/** How a page of the class client measures the network: what it sends with, and for how long at most. */
export const uploadTest: Pick<SpeedTest, 'send' | 'uploadLimit'> = {
  uploadLimit: 10_000,
  async send(progress, signal) {
    const desktop = globalThis.tavomiDesktop
    if (desktop)
      return desktop.capabilities.network.testUpload(useRootStore().token, uploadTest.uploadLimit, progress)
    return $Ajax.UploadMt(uploadForm(), { signal, onUploadProgress: ({ loaded }) => progress(loaded) })
  },
}
