/*
 * Connects a student to the class room through the desktop library and keeps status in step with
 * the library's events. start registers the listeners and calls init, which picks the devices and
 * then enters, or exits first if the student is still in the room; the exit event then enters
 * again. An entry publishes sound and picture at once, and a refused one is handed to the retry.
 * Once the camera has been ready for a while, its picture is lent to the page and to the programs'
 * window. Sharing a screen ends preview and loan, and a failed share brings the camera back.
 */
import { inTurn } from '#common/in-turn'
import {
  cameraOccupied,
  type DesktopRtc,
  type DesktopRtcEvents,
  type EncoderParameters,
  reasonRemoved,
  roleAnchor,
  sceneLive,
  screenStopped,
} from '#platform/rtc/desktop-library'
import { getTRTCShareInstance } from '#platform/rtc/desktop-room'
import type { ConnectionState } from '#platform/rtc/web-library'
import { Watched } from '../../class-window/watched'
import { isMac } from '../../shell/browser'
import type { ClassroomRtc } from '../../shell/media/classroom-rtc'
import { agrees } from '../../shell/services/message-box'
import { useSettingStore } from '../../shell/stores/setting'
import { ClassModel } from '../../shell/vocabulary/classroom'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import { CameraLoan } from './camera-loan'
import { EntryRetry } from './entry-retry'
import type { CameraPrograms } from './media'
import { logMedia } from './media-events'
import { pictureQuality } from './picture-quality'
import { assertInRoom, assertScreenIsSafe } from './share-screen'
import type { MediaHost, RoomLogin } from './web-trtc'

/** What this wrapper needs besides. */
export interface DesktopMediaHost extends MediaHost {
  /**
   * Stopped before each preview. Its window, if there is one, gets the lent picture too.
   */
  readonly programs: CameraPrograms | null
  /**
   * While true, a screen share does not announce the camera as free.
   */
  readonly taskNeedsCamera: boolean
}

/**
 * Milliseconds between telling the others to give up the camera and opening it here.
 */
const previewPause = 1000
/** From the ready camera to a picture that others can have. */
const loanPause = 2500

/** The student's sound and picture over the desktop library, which draws, plays and holds the camera itself. */
export class DesktopTrtc extends Watched implements ClassroomRtc {
  readonly trtcModel = 'electron'
  readonly localStream = null
  status: ConnectionState = 'DISCONNECTED'
  /**
   * True from init until the entry is answered. Meanwhile a second init returns unless forced, a
   * switch to the camera does nothing, and an exit leads to a new entry.
   */
  initFlag = false
  /** From the entry to the exit, also while the connection is lost. */
  private isInRoom = false
  /**
   * Null after destroy; the optional calls then do nothing.
   */
  private RTC: DesktopRtc | null
  private view: HTMLElement | null = null
  /**
   * The canvas is looked up at each request, so a later view is found as well.
   */
  private readonly loan = new CameraLoan(() => this.view?.querySelector('canvas'))
  private readonly retry = new EntryRetry()
  private readonly inTurn = inTurn()
  private exitRoomResolve: (() => void) | undefined
  private previewTimer: ReturnType<typeof setTimeout> | undefined
  private loanTimer: ReturnType<typeof setTimeout> | undefined

  constructor(
    readonly login: RoomLogin,
    readonly host: DesktopMediaHost,
    library: DesktopRtc = getTRTCShareInstance(),
  ) {
    super()
    this.RTC = library
  }

  /**
   * The listeners are in place before init can enter, so the first answer is not missed.
   */
  start(): void {
    this.RTC?.setDefaultStreamRecvMode(false, false)
    this.listen(this.RTC!)
    this.followAudience()
    void this.init()
  }

  async init(force = false): Promise<void> {
    if (this.initFlag && !force) return
    logMedia('info', TrackerEvent.INIT_RTC, 'webrtc初始化开始:(electron_trtc)')
    this.retry.cancel()
    this.initFlag = true
    await this.setDevice()
    // quit may have come while the devices were looked up; it lowers the flag, and the entry is
    // given up.
    if (!this.initFlag) return
    // The end of the exit leads in again.
    if (this.isInRoom) this.RTC?.exitRoom()
    else if (this.status === 'DISCONNECTED') this.enterRoom()
  }

  private enterRoom(): void {
    const { webrtc_appid, roomId, qim_id, rtc_token } = this.login
    this.initFlag = true
    this.status = 'CONNECTING'
    const parameters = {
      sdkAppId: Number(webrtc_appid),
      roomId,
      userId: qim_id,
      userSig: rtc_token,
      privateMapKey: '',
      businessInfo: '',
      streamId: '',
      role: roleAnchor,
    }
    this.RTC?.enterRoom(parameters, sceneLive)
    // Does not wait for the answer to the entry; the preview follows after its own pause.
    this.publishStream()
  }

  private publishStream(): void {
    this.followModel()
    this.startLocalPreview()
    this.RTC?.startLocalAudio()
    // Follows the start directly, so a student whose sound is off is muted from the beginning.
    this.RTC?.muteLocalAudio(!this.host.studentAudioStatus)
  }

  async quit(): Promise<void> {
    this.stopTimers()
    // Must be lowered before the exit, or the exit event would enter again.
    this.initFlag = false
    this.host.inScreenshare = false
    this.RTC?.exitRoom()
  }

  async destroy(): Promise<void> {
    await this.exitRoom()
    // Not before the exit has ended: the listeners ignore events once the library is no longer
    // this one, and the promise would stay open.
    this.RTC = null
    this.loan.takeBack()
  }

  private exitRoom(): Promise<void> {
    if (!this.RTC) return Promise.reject(new Error('无实例化TRTC'))
    return new Promise(done => {
      // Stored before quit, so that even an immediate exit event finds it.
      this.exitRoomResolve = done
      void this.quit()
    })
  }

  private stopTimers(): void {
    this.retry.cancel()
    clearTimeout(this.previewTimer)
    clearTimeout(this.loanTimer)
  }

  /** The chosen devices, or the first ones. The page's names often have more text around the library's. */
  private async setDevice(): Promise<void> {
    const { chooseCameraDeviceInfo, chooseAudioDeviceInfo } = useSettingStore().globalSetting
    const cameras = await this.RTC?.getCameraDevicesList()
    const microphones = await this.RTC?.getMicDevicesList()
    // The label "HD Cam (04f2:b5ce)" contains the library's "HD Cam" and picks it. An empty device
    // name is passed over, since every label contains the empty text. No devices at all give
    // undefined, and the library's own choice stays.
    const chosen = (devices: typeof cameras = [], label = '') =>
      devices.find(({ deviceName }) => deviceName && label.includes(deviceName)) ?? devices[0]
    const camera = chosen(cameras, chooseCameraDeviceInfo.label)
    const microphone = chosen(microphones, chooseAudioDeviceInfo.label)
    if (camera) this.RTC?.setCurrentCameraDevice(camera.deviceId)
    if (microphone) this.RTC?.setCurrentMicDevice(microphone.deviceId)
  }

  startLocalPreview(view: HTMLElement | null = document.querySelector<HTMLElement>('#localVideo')): void {
    // The camera is with someone else, so nothing is stopped, announced or opened here.
    if (this.host.cameraLent) return
    // Ends the picture but not the loan, so the windows keep their replaced function over a
    // restart.
    this.endPreview()
    this.RTC?.setVideoEncoderParam(encoderFor('camera'))
    this.host.events.emit('cameraNeeded')
    this.host.programs?.stop()
    // Starting again within the pause replaces this timer, so one preview opens, not two.
    this.previewTimer = setTimeout(() => {
      if (!view) return
      this.view = view
      this.RTC?.startLocalPreview(view)
      this.RTC?.setLocalViewFillMode('fill')
    }, previewPause)
  }

  /** Whoever asks for the camera from now on gets it. */
  stopLocalPreview(): void {
    this.endPreview()
    this.loan.takeBack()
  }

  /**
   * Both timers must go: the first would open the camera again, the second would lend a picture
   * that has ended.
   */
  private endPreview(): void {
    clearTimeout(this.previewTimer)
    clearTimeout(this.loanTimer)
    this.RTC?.stopLocalPreview()
  }

  private lendCamera(): void {
    const own = this.host.programs?.window
    // On a Mac nothing is lent, though the camera is still announced as free below.
    if (!isMac()) this.loan.lend(own ? [window, own] : [window])
    this.host.events.emit('cameraFree', 'firstVideoFrame')
    // It may have come after the entry.
    void this.host.autoCheckDevice()
  }

  /** One after the other: whether there is a screen to take back shows when the last switch has ended. */
  switchStream(kind: 'camera' | 'screen', force = false): Promise<void> {
    return this.inTurn(() => this.changeStream(kind, force))
  }

  private async changeStream(kind: 'camera' | 'screen', force: boolean): Promise<void> {
    const { host } = this
    // Going back to the camera has an effect only while a screen is shared, unless it is forced.
    if (!this.RTC || (kind === 'camera' && !host.inScreenshare && !force)) return
    if (kind === 'screen') assertInRoom(this)
    // The entry brings the camera by itself.
    else if (this.initFlag) return
    if (kind === 'camera') {
      this.RTC.stopScreenCapture()
      this.startLocalPreview()
      host.replaceLentCamera()
      return
    }
    assertScreenIsSafe()
    // Also takes the loan back, so a request during the share reaches the browser's own function.
    this.stopLocalPreview()
    try {
      await this.getScreen(this.RTC)
    } catch (failure) {
      // The camera is on its way back before the caller hears of the failure, and inScreenshare
      // has not been raised.
      host.takeCameraBack()
      this.startLocalPreview()
      throw failure
    }
    host.inScreenshare = true
    if (!isMac() && !host.taskNeedsCamera) this.host.events.emit('cameraFree', 'firstVideoFrame')
  }

  /** Of several screens the next one, each time. */
  private async getScreen(rtc: DesktopRtc): Promise<void> {
    const sources = rtc.getScreenCaptureSources(120, 70, 20, 20)
    // Told by the name, in any case of letters: "Screen 1" and "Entire screen" count, "Editor"
    // does not.
    const screens = sources.filter(({ sourceName }) => sourceName.toLowerCase().includes('screen'))
    const others = screens.filter(({ sourceId }) => sourceId !== this.host.localScreenId)
    // A single screen is taken again although it was the last one. Without any screen the first
    // source of another kind serves, and without sources the share fails.
    const source = (screens.length > 1 ? others : screens)[0] ?? sources[0]
    if (!source) throw new Error('无屏幕可以分享')
    this.host.localScreenId = source.sourceId
    const whole = { left: 0, top: 0, right: 0, bottom: 0 }
    rtc.selectScreenCaptureTarget('screen', source.sourceId, source.sourceName, whole, true, false)
    await rtc.startScreenCapture(null, 'big', encoderFor('screen'))
  }

  switchModel(): void {
    // Otherwise nothing is lost: both the entry and the recovery apply the model themselves.
    if (this.status === 'CONNECTED') this.followModel()
  }

  private followModel(): void {
    const voicesOnly = this.host.classModel === ClassModel.audio
    // Pictures are held back in both directions; sound and preview are not touched.
    this.RTC?.muteLocalVideo(voicesOnly)
    this.RTC?.muteAllRemoteVideoStreams(voicesOnly)
  }

  followAudience(): void {
    // Hands over the function, not its present result. A library without this method is passed
    // over.
    this.RTC?.setAudience?.(this.host.audience)
  }

  /**
   * Without a member it is the student's own microphone that is muted.
   */
  muteAudio(member?: string): void {
    if (member) this.RTC?.muteRemoteAudio(member, true)
    else this.RTC?.muteLocalAudio(true)
  }

  unmuteAudio(member?: string): void {
    if (member) this.RTC?.muteRemoteAudio(member, false)
    else this.RTC?.muteLocalAudio(false)
  }

  startRemoteView(member: string, view: HTMLElement): void {
    this.RTC?.startRemoteView(member, view)
  }

  stopRemoteView(member: string): void {
    this.RTC?.stopRemoteView(member)
  }

  /**
   * The listeners are not taken off again. Each compares its library with the current one, so
   * destroy silences them all.
   */
  private listen(rtc: DesktopRtc): void {
    /** The library outlives the class. */
    const on = <Name extends keyof DesktopRtcEvents>(
      name: Name,
      listener: (...values: DesktopRtcEvents[Name]) => void,
    ) => rtc.on(name, (...values) => rtc === this.RTC && listener(...values))
    const notify = (user_id: string, available: object) => {
      const detail = { type: 'stream_updated', user_id, ...available }
      logMedia('info', TrackerEvent.ON_STREAM_NOTIFY, '流状态更新', detail)
    }

    on('onError', (code, message) => this.failed(code, message))
    on('onWarning', (code, message) => logMedia('warn', TrackerEvent.RTC_WARN_NOTIFY, message, { code }))
    on('onEnterRoom', result => {
      // Lowered on refusal as well, because the retry calls init without force and would be turned
      // away.
      this.initFlag = false
      if (result < 0) {
        this.status = 'DISCONNECTED'
        logMedia('info', TrackerEvent.ENTER_ROOM, 'wertc进入房间失败', { code: result })
        this.retry.failed(() => this.init())
        return
      }
      this.status = 'CONNECTED'
      this.isInRoom = true
      this.retry.succeeded()
      logMedia('info', TrackerEvent.ENTER_ROOM, 'wertc进入房间成功')
      this.host.replaceLentCamera()
    })
    on('onExitRoom', reason => {
      // Whoever waits goes on only after this listener has run to its end, so the state below is
      // set by then.
      this.exitRoomResolve?.()
      this.host.events.emit('left')
      // This and the next line must precede init, which enters only when out of the room and
      // disconnected.
      this.status = 'DISCONNECTED'
      this.isInRoom = false
      // The flag is up when init asked for this exit in order to enter anew; quit has lowered it.
      if (this.initFlag) this.enterRoom()
      // Whoever was taken out comes back, as long as the class lasts.
      else if (reason === reasonRemoved) void this.init()
    })
    on('onRemoteUserEnterRoom', id => logMedia('info', TrackerEvent.PEER_JOIN, `${id}加入房间`))
    on('onRemoteUserLeaveRoom', id => logMedia('info', TrackerEvent.PEER_LEAVE, `${id}退出房间`))
    on('onUserVideoAvailable', (id, available) => {
      this.host.events.emit('memberChanged', 'video', id, available)
      notify(id, { has_video: available })
    })
    on('onUserAudioAvailable', (id, available) => {
      this.host.events.emit('memberChanged', 'audio', id, available)
      notify(id, { has_audio: available })
    })
    on('onCameraDidReady', () => {
      logMedia('info', TrackerEvent.TRTC_CAMERA_READY, '本地摄像头准备完成')
      clearTimeout(this.loanTimer)
      // Counted from the latest ready event, since an earlier wait has just been cleared.
      this.loanTimer = setTimeout(() => this.lendCamera(), loanPause)
    })
    on('onSendFirstLocalVideoFrame', () => logMedia('info', TrackerEvent.PUBLISH_STREAM, '推流成功（视频）'))
    on('onSendFirstLocalAudioFrame', () => logMedia('info', TrackerEvent.PUBLISH_STREAM, '推流成功（音频）'))
    const connection = (message: string) => logMedia('warn', TrackerEvent.TRTC_CONNECTION_STATUS, message)
    // The library comes back by itself.
    on('onConnectionLost', () => {
      // isInRoom stays true, so an init during the loss exits before it enters.
      this.status = 'DISCONNECTED'
      connection('SDK跟服务器的连接断开')
    })
    on('onTryToReconnect', () => connection('SDK尝试重新连接到服务器'))
    on('onConnectionRecovery', () => {
      this.status = 'CONNECTED'
      // Needs the status set above, as it does nothing without a connection.
      this.switchModel()
      // The camera may have been lent meanwhile.
      if (!this.host.inScreenshare) this.host.replaceLentCamera()
      connection('SDK跟服务器的连接恢复')
    })
  }

  private async failed(code: number, message: string): Promise<void> {
    logMedia('error', TrackerEvent.RTC_ERROR_NOTIFY, message, { code })
    // Waits its turn behind a running switch, and does nothing if no screen is shared by then.
    if (code === screenStopped) await this.switchStream('camera')
    if (code !== cameraOccupied) return
    const msg = '您的摄像头被其它应用占用，请关闭其它使用摄像头的应用后点击重连按钮'
    // The preview starts again only if the student agrees; otherwise the camera stays as it is.
    if (await agrees({ title: '提示', msg, confirmButtonText: '重连' })) this.startLocalPreview()
  }
}

/**
 * Translates our quality table into the library's field names; camera and screen differ only in
 * the numbers.
 */
function encoderFor(kind: 'camera' | 'screen'): EncoderParameters {
  const { width, height, frameRate, bitrate } = pictureQuality[kind]
  return {
    width,
    height,
    videoFps: frameRate,
    videoBitrate: bitrate,
    resMode: 'landscape',
    enableAdjustRes: false,
  }
}
