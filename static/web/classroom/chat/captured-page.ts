import { shallowReactive } from 'vue'
import { $msgBox } from '../../shell/services/message-box'
import { $vmessage } from '../../shell/services/toast'
import { canTakeScreenshot, takeScreenshot } from '../media/screenshot'

/** A picture of the page, of which the student cuts out what a chat is to get. */
export const capturedPage = shallowReactive({
  /** Empty: there is none. */
  address: '',
  send: (_picture: Blob): unknown => undefined,
})

let capturing = false

export async function capturePage(send: (picture: Blob) => unknown): Promise<void> {
  if (capturing) return
  if (!canTakeScreenshot()) {
    await $msgBox.alert({ title: '提示', msg: '请安装塔沃米优截屏插件' })
    return
  }
  capturing = true
  try {
    const address = URL.createObjectURL(await takeScreenshot())
    Object.assign(capturedPage, { address, send })
  } catch {
    void $vmessage.error('获取截屏失败')
  }
  capturing = false
}

export function forgetCapture(): void {
  URL.revokeObjectURL(capturedPage.address)
  capturedPage.address = ''
}
