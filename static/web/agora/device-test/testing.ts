import { AgoraSocketEvents } from '#common/school/second-class'
import type { AgoraClass } from '../agora-class'
import { emitSocketActions, emitWhileConnected } from '../class-socket'
import { closeRest } from '../lesson/rest'
import { reportStars } from '../lesson/stars'
import { playOwnPicture } from '../media/places'
import { noted } from '../noted'
import type { DeviceTestResult } from './Device.vue'
import { computerState, newDeviceReport } from './device-report'
import { StepIndex } from './device-test'

const announcePause = 800
const reportPause = 5000

function tellTesting(agora: AgoraClass, status: boolean): void {
  const { class_id } = agora.course_info
  emitSocketActions(agora, AgoraSocketEvents.STU_TEST_SCHEDULE, { class_id, status })
}

/** The first notice of the class leads into the test. */
export function testOnce(agora: AgoraClass): void {
  if (agora.has_testing_devices || agora.is_testing_devices) return
  agora.is_testing_devices = true
  setTimeout(() => agora.is_testing_devices && tellTesting(agora, true), announcePause)
}

/** The teacher wants it done again. The class server is told by the command. */
export function testAgain(agora: AgoraClass): void {
  clearInterval(agora.device_timer)
  // Its time would stand still.
  closeRest(agora)
  agora.is_testing_devices = true
}

export function fetchCurrentTestIndex(agora: AgoraClass, step: number): void {
  if (step === StepIndex.camera) playOwnPicture(agora)
}

export function submitDeviceTestResult(agora: AgoraClass, { data }: { data: DeviceTestResult }): void {
  // The card takes a moment to go.
  if (!agora.is_testing_devices) return
  agora.is_testing_devices = false
  agora.has_testing_devices = true
  playOwnPicture(agora)
  tellTesting(agora, false)
  agora.temp_device_data = newDeviceReport(agora.me.id, data)
  if (!agora.device_timer) agora.endings.push(() => clearInterval(agora.device_timer))
  clearInterval(agora.device_timer)
  agora.device_timer = setInterval(() => void noted('设备', report(agora)), reportPause)
  agora.awaits_status = true
  askForStatus(agora)
  if (agora.me.star) reportStars(agora)
}

/** Asks how the lesson stands, at each connection until the answer has come. */
export function askForStatus(agora: AgoraClass): void {
  if (!agora.awaits_status) return
  emitWhileConnected(agora, AgoraSocketEvents.SYNC_ALL_STATUS, { id: agora.course_info.class_id })
}

/** The class is over. */
export function endTesting(agora: AgoraClass): void {
  clearInterval(agora.device_timer)
  agora.is_testing_devices = false
}

async function report(agora: AgoraClass): Promise<void> {
  Object.assign(agora.temp_device_data!, await computerState())
  emitWhileConnected(agora, AgoraSocketEvents.STU_TEST_SCHEDULE, {
    class_id: agora.course_info.class_id,
    sync: true,
    status: false,
    data: JSON.stringify(agora.temp_device_data),
  })
}
