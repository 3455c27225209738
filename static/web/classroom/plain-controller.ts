import type { ClassroomController } from '../shell/classroom-controller'

/** Stands for the controller of a class on a page that holds none: the student watches and works alone. */
export function plainController(): ClassroomController {
  const controller: ClassroomController = {
    videoLock: false,
    inClass: false,
    classVideoInfo: {},
    collectData: { deviceData: { cpu: { usage: [] }, memory: { free: 0 } } },
    webrtc: null,
    socket: null,
    getLocalVideoUrl: address => address,
    setClassVideoInfo: fields => Object.assign(controller.classVideoInfo, fields),
  }
  return controller
}
