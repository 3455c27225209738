import { defineStore } from 'pinia'
import type { GlobalSetting } from '#common/school/settings'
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
    change(fields: Partial<GlobalSetting>) {
      Object.assign(this.globalSetting, copy(fields))
    },
    save(fields: Partial<GlobalSetting>) {
      this.change(fields)
      saveSetting(copy(fields))
    },
    init() {
      this.change(storedSetting)
      // Buttons sound when the student wants it; pages mark them with the attribute `buttonMusic`.
      window.addEventListener('click', event => {
        const pressed = event.target instanceof Element && event.target.closest('[buttonMusic]')
        if (pressed && this.globalSetting.buttonMusic)
          playAudio('static/music/buttonMusic.mp3').catch(() => {})
      })
    },
  },
})
