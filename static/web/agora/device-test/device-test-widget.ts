/*
 * Connects the device test card with the state of the class: it shows while is_testing_devices is
 * set, gets the volume and devices from there, and writes the chosen inputs back. A submitted
 * result clears that same flag, which takes the card away.
 */
import { type DeviceSwitch, switchDevices } from '../media/devices'
import type { AgoraWidget } from '../page-layers'
import Device, { type DeviceTestResult } from './Device.vue'
import { fetchCurrentTestIndex, submitDeviceTestResult } from './testing'

export const deviceTestWidget: AgoraWidget = {
  component: Device,
  shows: agora => agora.is_testing_devices,
  props: agora => ({
    volume: agora.volume,
    audioDevices: agora.audio_device,
    videoDevices: agora.video_device,
    currentAudioInput: agora.current_audio_input,
    currentVideoInput: agora.current_video_input,
  }),
  events: agora => ({
    // Only the camera step has an effect: it plays the student's own picture.
    returnCurrentTestIndex: (step: number) => fetchCurrentTestIndex(agora, step),
    returnSwitchMicrophone: (change: DeviceSwitch) => switchDevices(agora, change),
    returnSwitchCamera: (change: DeviceSwitch) => switchDevices(agora, change),
    'update:currentAudioInput': (now: number) => (agora.current_audio_input = now),
    'update:currentVideoInput': (now: number) => (agora.current_video_input = now),
    returnTestResult: (result: { data: DeviceTestResult }) => submitDeviceTestResult(agora, result),
  }),
}
