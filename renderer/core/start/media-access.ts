import { reactive } from 'vue'
import { type DeviceKind, listDevices } from '#common/device-check/devices'
import { checkHasAudioDevice, checkHasVideoDevice } from '#common/media-access'
import { $msgBox } from '../feedback/msg-box'
import { isMac } from '../platform'

export interface MediaAccess {
  camera: boolean
  mic: boolean
}

export const accessGuide = reactive({ visible: false })

/** Asks macOS for the camera, then for the microphone. Other systems do not ask their students. */
async function checkMediaAccess(ask = isMac): Promise<MediaAccess | undefined> {
  if (!ask) return undefined
  // What the computer does not have, nobody refuses.
  const lacks = async (kind: DeviceKind) => (await listDevices(kind)).devices.length === 0
  return {
    camera: (await lacks('videoinput')) || (await checkHasVideoDevice()),
    mic: (await lacks('audioinput')) || (await checkHasAudioDevice()),
  }
}

export function missingAccess({ camera, mic }: MediaAccess): string {
  return camera && mic ? '' : `您的没有开启${camera ? '' : '(摄像头)'}${mic ? '' : '(麦克风)'}权限`
}

/** Tells the student what the system refuses, and how to change that. */
export async function getMediaAccess(): Promise<void> {
  accessGuide.visible = false
  const access = await checkMediaAccess().catch(() => undefined)
  const msg = access && missingAccess(access)
  if (!msg) return
  await $msgBox.alert({ title: '提示', msg, confirmButtonText: '查看如何打开', forEverybody: true })
  accessGuide.visible = true
}
