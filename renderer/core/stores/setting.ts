import { defineStore } from 'pinia'
import type { DeviceInfo, GlobalSetting, GpuDevice } from '#common/school/settings'
import { playAudio } from '#common/sounds'
import { saveSetting, storedSetting } from '../desktop/settings-store'

// A device record of the browser keeps its fields out of reach of a plain copy.
const copy = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))

export const useSettingStore = defineStore('setting', {
  keeps: ['globalSetting'],
  state: () => ({
    globalSetting: {
      buttonMusic: false,
      disableHardware: false,
      acceleratedVideoDecode: false,
      chooseAudioDeviceInfo: {},
      chooseCameraDeviceInfo: {},
      gpuDriverVersion: [],
    } as GlobalSetting,
  }),

  actions: {
    /** Changes the record without saving it. */
    SET_GLOBAL_SETTING(fields: Partial<GlobalSetting>) {
      Object.assign(this.globalSetting, copy(fields))
    },
    save(fields: Partial<GlobalSetting>) {
      this.SET_GLOBAL_SETTING(fields)
      saveSetting(copy(fields))
    },
    SET_BUTTON_MUSIC(buttonMusic: boolean) {
      this.save({ buttonMusic })
    },
    SET_DISABLE_HARDWARE(disableHardware: boolean) {
      this.save({ disableHardware })
    },
    SET_ACCELERATED_VIDEO_DECODE(acceleratedVideoDecode: boolean) {
      this.save({ acceleratedVideoDecode })
    },
    SET_MICROPHONE_DEVICE(chooseAudioDeviceInfo: DeviceInfo) {
      this.save({ chooseAudioDeviceInfo })
    },
    SET_CAMERA_DEVICE(chooseCameraDeviceInfo: DeviceInfo) {
      this.save({ chooseCameraDeviceInfo })
    },
    SET_GET_SCREEN_ABNORMAL(getScreenAbnormal: boolean) {
      this.save({ getScreenAbnormal })
    },
    SET_GPU_DRIVER_VERSION(gpuDriverVersion: GpuDevice[]) {
      this.save({ gpuDriverVersion })
    },

    SETTING_INIT() {
      this.SET_GLOBAL_SETTING(storedSetting)
      this.BUTTON_MUSIC_INIT()
    },
    /** Buttons sound when the student wants it; pages mark them with the attribute `buttonMusic`. */
    BUTTON_MUSIC_INIT() {
      window.addEventListener('click', event => {
        const pressed = event.target instanceof Element && event.target.closest('[buttonMusic]')
        if (pressed && this.globalSetting.buttonMusic)
          playAudio('static/music/buttonMusic.mp3').catch(() => {})
      })
    },
  },
})
