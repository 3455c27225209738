import type { Listener } from '#common/emitter'
import type { Audience } from './audience'

export interface RoomParameters {
  sdkAppId: number
  userId: string
  userSig: string
  roomId: number
  privateMapKey: string
  businessInfo: string
  streamId: string
  role: number
}

export interface EncoderParameters {
  width: number
  height: number
  /** Pictures a second. */
  videoFps: number
  /** In kbit/s. */
  videoBitrate: number
  resMode: 'landscape'
  enableAdjustRes: boolean
}

export interface Device {
  deviceId: string
  deviceName: string
}

export interface ScreenSource {
  sourceId: string
  sourceName: string
}

export const roleAnchor = 20
export const sceneLive = 1

/** Why the room was left, if not by `exitRoom`. */
export const reasonRemoved = 1

/** Codes of `onError`. */
export const cameraOccupied = -1316
export const screenStopped = -102016

export type DesktopRtcEvents = {
  onError: [code: number, message: string]
  onWarning: [code: number, message: string]
  /** Milliseconds that the entry took; negative: it failed. */
  onEnterRoom: [result: number]
  onExitRoom: [reason: number]
  onRemoteUserEnterRoom: [userId: string]
  onRemoteUserLeaveRoom: [userId: string, reason: number]
  onUserVideoAvailable: [userId: string, available: boolean]
  onUserAudioAvailable: [userId: string, available: boolean]
  onFirstVideoFrame: [userId: string]
  onCameraDidReady: []
  onSendFirstLocalVideoFrame: []
  onSendFirstLocalAudioFrame: []
  onConnectionLost: []
  onTryToReconnect: []
  onConnectionRecovery: []
}

/**
 * Sound and picture of a class as desktop programs have them: the library draws and plays by itself, and receives
 * nothing before it is asked. A vendor's library can stand behind the same calls.
 */
export interface DesktopRtc {
  on<Name extends keyof DesktopRtcEvents>(name: Name, listener: Listener<DesktopRtcEvents[Name]>): unknown
  setDefaultStreamRecvMode(audio: boolean, video: boolean): void
  /** To be set before the entry, and again whenever its answers have changed. A vendor's library may lack it. */
  setAudience?(audience: Audience): void
  enterRoom(parameters: RoomParameters, scene: number): void
  exitRoom(): void

  getCameraDevicesList(): Device[] | Promise<Device[]>
  getMicDevicesList(): Device[] | Promise<Device[]>
  setCurrentCameraDevice(deviceId: string): void
  setCurrentMicDevice(deviceId: string): void

  setVideoEncoderParam(parameters: EncoderParameters): void
  /** Draws the own picture on a canvas in the element, and sends it. */
  startLocalPreview(view: HTMLElement): void
  setLocalViewFillMode(mode: 'fill'): void
  stopLocalPreview(): void
  muteLocalVideo(muted: boolean): void
  startLocalAudio(): void
  muteLocalAudio(muted: boolean): void

  muteRemoteAudio(userId: string, muted: boolean): void
  muteAllRemoteVideoStreams(muted: boolean): void
  startRemoteView(userId: string, view: HTMLElement): void
  stopRemoteView(userId: string): void

  getScreenCaptureSources(
    thumbWidth: number,
    thumbHeight: number,
    iconWidth: number,
    iconHeight: number,
  ): ScreenSource[]
  selectScreenCaptureTarget(
    type: 'screen',
    sourceId: string,
    sourceName: string,
    area: { left: number; top: number; right: number; bottom: number },
    captureMouse: boolean,
    highlightWindow: boolean,
  ): void
  /** Fails when there is no picture of the screen. */
  startScreenCapture(
    view: HTMLElement | null,
    streamType: 'big',
    parameters: EncoderParameters,
  ): void | Promise<void>
  stopScreenCapture(): void
}
