import { defineStore } from 'pinia'
import type { DeviceInfo, GlobalSetting } from '#common/school/settings'
import { readSetting, saveSetting } from '../desktop-store'

/** The settings of the desktop application; the class client changes the chosen devices alone. */
export const useSettingStore = defineStore('setting', {
  state: () => ({
    globalSetting: {
      buttonMusic: false,
      disableHardware: false,
      acceleratedVideoDecode: false,
      chooseAudioDeviceInfo: {},
      chooseCameraDeviceInfo: {},
    } as GlobalSetting,
  }),
  actions: {
    /** Changes the record without saving it. */
    change(fields: Partial<GlobalSetting>) {
      Object.assign(this.globalSetting, plain(fields))
    },
    save(fields: Partial<GlobalSetting>) {
      this.change(fields)
      saveSetting(plain(fields))
    },
    async init() {
      if (!globalThis.tavomiDesktop) return
      this.change(readSetting())
      await this.findDevices()
    },
    /** Finds the chosen devices again by their names; what has gone away is forgotten for this page. */
    async findDevices() {
      const devices = await listDevices()
      const found = (kind: MediaDeviceKind, chosen: DeviceInfo) =>
        devices.find(device => device.kind === kind && device.label === chosen.label) ?? {}
      this.change({
        chooseAudioDeviceInfo: found('audioinput', this.globalSetting.chooseAudioDeviceInfo),
        chooseCameraDeviceInfo: found('videoinput', this.globalSetting.chooseCameraDeviceInfo),
      })
    },
  },
})

/** Device records of the browser keep their values in getters, which only their JSON shows. */
function plain<Value>(value: Value): Value {
  return JSON.parse(JSON.stringify(value))
}

async function listDevices(): Promise<MediaDeviceInfo[]> {
  try {
    return await navigator.mediaDevices.enumerateDevices()
  } catch {
    return []
  }
}
