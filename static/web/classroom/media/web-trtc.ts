import type { Emitter } from '#common/emitter'
import { inTurn } from '#common/in-turn'
import { comesBack, destroyTrack } from '#common/media-access'
import type { ClassLogin } from '#common/school/class-login'
import type { MediaKind } from '#common/school/media-room'
import type { Audience } from '#platform/rtc/audience'
import type {
  ClientEvents,
  ConnectionState,
  LocalStream,
  RemoteStream,
  RtcClient,
  StreamOptions,
  WebRtcLibrary,
} from '#platform/rtc/web-library'
import { webRoom } from '#platform/rtc/web-room'
import { Watched } from '../../class-window/watched'
import type { ClassroomRtc } from '../../shell/media/classroom-rtc'
import { $msgBox } from '../../shell/services/message-box'
import { useSettingStore } from '../../shell/stores/setting'
import { ClassModel } from '../../shell/vocabulary/classroom'
import { TrackerEvent } from '../../shell/vocabulary/tracker-event'
import { WebConfig } from '../../shell/web-config'
import { EntryRetry } from './entry-retry'
import type { KnownDevice } from './known-device'
import { logMedia, type MediaEvents, type MemberStream } from './media-events'
import { pictureQuality } from './picture-quality'
import { PluggedDevices } from './plugged-devices'
import { assertInRoom } from './share-screen'

/** What the wrappers read of the student's devices and class, and do to them. */
export interface MediaHost {
  readonly events: Emitter<MediaEvents>
  readonly inClass: boolean
  inScreenshare: boolean
  localScreenId: string | null
  readonly classModel: number
  readonly studentAudioStatus: boolean
  readonly audience: Audience
  deviceStatus: Pick<KnownDevice, 'auto_check_camera' | 'auto_check_mic'>
  /** A program of the student has the camera. */
  readonly cameraLent: boolean
  /** Sends the screen in its place. */
  replaceLentCamera(): void
  takeCameraBack(): void
  autoCheckDevice(): Promise<unknown>
  screenshare(): Promise<MediaStream>
}

export type RoomLogin = Pick<ClassLogin, 'qim_id' | 'rtc_token' | 'webrtc_appid'> & { roomId: number }

class Superseded extends Error {}

/** The student's sound and picture over the web library. It comes back by itself after every loss. */
export class WebTrtc extends Watched implements ClassroomRtc {
  readonly trtcModel = 'web'
  status: ConnectionState = 'DISCONNECTED'
  localStream: LocalStream | null = null
  initFlag = false
  /** The last entry has succeeded, with everything that belongs to it. */
  private initStatus = false
  private RTC: RtcClient | null = null
  /** The caller's stream behind `localStream`. */
  private customStream: MediaStream | null = null
  private readonly plugged = new PluggedDevices()
  /** What is looked for, since it could not be sent. */
  private readonly missing = new Set<MediaKind>()
  private readonly retry = new EntryRetry()
  private supportPublish = true
  private activeQuit = false
  private readonly ending = new AbortController()
  /** Counts entries and changes of what is sent: only the newest may go on. */
  private run = 0
  private readonly inTurn = inTurn()

  constructor(
    readonly login: RoomLogin,
    readonly host: MediaHost,
    readonly library: WebRtcLibrary = webRoom,
  ) {
    super()
  }

  start(): void {
    void this.init()
    this.plugged.watch(
      () => this.initStatus,
      () => this.captureAnew(),
    )
    this.followPermissions()
    void this.checkSystemRequirements()
  }

  async init(force = false): Promise<void> {
    if (!this.host.inClass || (this.initFlag && !force)) return
    logMedia('info', TrackerEvent.INIT_RTC, 'webrtc初始化开始(webTrtc)')
    this.host.events.emit('cameraNeeded')
    const { check, isNewest } = this.begin()
    this.initFlag = true
    this.initStatus = false
    this.retry.cancel()
    // The entry brings the camera, whatever was sent before.
    this.host.inScreenshare = false
    try {
      await this.leave()
      check()
      await this.join()
      check()
      await this.getDevices(check)
      await this.publishStream()
      check()
    } catch (failure) {
      if (isNewest()) this.entryFailed((failure as Error).message)
      return
    }
    this.initStatus = true
    this.initFlag = false
    this.retry.succeeded()
    this.host.events.emit('cameraFree')
    this.host.replaceLentCamera()
  }

  private entryFailed(message: string): void {
    this.begin()
    this.initFlag = false
    if (this.status === 'CONNECTING') this.status = 'DISCONNECTED'
    const detail = { code: 1, sdk_appid: this.login.webrtc_appid }
    logMedia('info', TrackerEvent.INIT_RTC, `初始化trtc失败:${message}`, detail)
    this.retry.failed(() => this.init())
  }

  /** What has been begun before goes no further: it fails at its next check. */
  private begin() {
    const run = ++this.run
    const isNewest = () => run === this.run
    const check = () => {
      if (!isNewest()) throw new Superseded('被新的操作取代')
    }
    return { check, isNewest }
  }

  async quit(active = false): Promise<void> {
    this.activeQuit = active
    this.begin()
    this.initFlag = false
    this.initStatus = false
    this.retry.cancel()
    await this.leave()
  }

  async destroy(): Promise<void> {
    this.plugged.end()
    this.ending.abort()
    await this.quit()
  }

  private async leave(): Promise<void> {
    this.closeStream()
    await this.RTC?.leave()
    this.status = 'DISCONNECTED'
  }

  private closeStream(): void {
    this.localStream?.close()
    this.localStream = null
    destroyTrack(this.customStream)
    this.customStream = null
  }

  private async join(): Promise<void> {
    const { webrtc_appid, qim_id, rtc_token, roomId } = this.login
    const sdkAppId = Number(webrtc_appid)
    const client = this.library.createClient({ mode: 'live', sdkAppId, userId: qim_id, userSig: rtc_token })
    this.RTC = client
    this.activeQuit = false
    this.listen(client)
    this.followAudience()
    try {
      await client.join({ roomId, role: 'anchor' })
    } catch (failure) {
      const { message } = failure as Error
      logMedia('info', TrackerEvent.ENTER_ROOM, `wertc进入房间失败:${message}`, { code: codeOf(failure) })
      throw failure
    }
    logMedia('info', TrackerEvent.ENTER_ROOM, 'wertc进入房间成功')
  }

  private listen(client: RtcClient): void {
    /** A client that has been replaced has nothing to say any more. */
    const on = <Name extends keyof ClientEvents>(
      name: Name,
      listener: (event: ClientEvents[Name][0]) => void,
    ) => client.on(name, ((event: ClientEvents[Name][0]) => client === this.RTC && listener(event)) as never)
    const notify = (type: string, message: string, stream: RemoteStream, more: object = {}) =>
      logMedia('info', TrackerEvent.ON_STREAM_NOTIFY, message, { type, user_id: stream.getUserId(), ...more })

    on('stream-added', ({ stream }) => {
      notify('stream_added', '流状态添加通知', stream)
      this.host.events.emit('streamAdded', this.streamExtend(client, stream))
    })
    on('stream-removed', ({ stream }) => {
      notify('stream_removed', '流移除通知', stream)
      this.host.events.emit('streamRemoved', stream as MemberStream)
    })
    on('stream-updated', ({ stream }) => {
      const kinds = { has_video: stream.hasVideo(), has_audio: stream.hasAudio() }
      notify('stream_updated', '流状态更新通知', stream, kinds)
      this.host.events.emit('streamUpdated', stream as MemberStream)
    })
    on('stream-subscribed', ({ stream }) => {
      logMedia('info', TrackerEvent.TRTC_STREAM_SUBSCRIBED, `${stream.getUserId()}流订阅成功`)
    })
    on('connection-state-changed', ({ state }) => {
      this.status = state
      if (state !== 'DISCONNECTED' || this.activeQuit) return
      // It would go on in a room that has been left.
      if (this.initFlag) this.entryFailed('连接中断')
      else void this.init()
    })
    on('peer-join', ({ userId }) => logMedia('info', TrackerEvent.PEER_JOIN, `${userId}加入房间`))
    on('peer-leave', ({ userId }) => logMedia('info', TrackerEvent.PEER_LEAVE, `${userId}退出房间`))
    on('client-banned', event => {
      logMedia('info', TrackerEvent.TRTC_CLIENT_BANNED, `踢出房间通知${JSON.stringify(event)}`)
      void this.quit()
    })
    on('error', error => {
      const detail = { code: error.getCode(), sdk_appid: this.login.webrtc_appid }
      logMedia('error', TrackerEvent.RTC_ERROR_NOTIFY, error.message, detail)
      void this.init()
    })
  }

  private streamExtend(client: RtcClient, stream: RemoteStream): MemberStream {
    const usual = () => ({ audio: true, video: this.host.classModel === ClassModel.video })
    return Object.assign(stream, {
      $subscribe(options = usual()) {
        const detail = { type: 'subscribe' }
        logMedia('info', 'trtc_subscribe', `订阅远端流:${stream.getUserId()}`, detail)
        client.subscribe(stream, options).catch(() => {})
      },
      $unsubscribe: () => void client.unsubscribe(stream).catch(() => {}),
    })
  }

  /** Takes hold of camera and microphone. What is missing follows as soon as there is one. */
  private async getDevices(check: () => void): Promise<void> {
    await this.getLocalStream(check)
    for (const kind of ['audio', 'video'] as const) void this.replaceLost(kind)
  }

  /** Takes hold of camera and microphone, or of what the options name. */
  private async getLocalStream(
    check: () => void,
    { stream, screen = false }: { stream?: MediaStream; screen?: boolean } = {},
  ): Promise<void> {
    const { classModel, deviceStatus } = this.host
    // Before they are opened.
    await this.plugged.count()
    await this.host.autoCheckDevice()
    check()
    const audio = deviceStatus.auto_check_mic
    const isSeen = classModel === ClassModel.video && !this.host.cameraLent
    const video = deviceStatus.auto_check_camera && isSeen
    if (!audio && !video && !screen) return
    const { chooseAudioDeviceInfo, chooseCameraDeviceInfo } = useSettingStore().globalSetting
    const microphoneId = chooseAudioDeviceInfo.deviceId
    const options: StreamOptions = stream
      ? { audioSource: stream.getAudioTracks()[0], videoSource: stream.getVideoTracks()[0] }
      : screen
        ? { audio, microphoneId, screen }
        : { audio, microphoneId, video, cameraId: chooseCameraDeviceInfo.deviceId }
    const local = this.library.createStream(options)
    const type = screen ? 'screen' : 'camera'
    const profile = pictureQuality[type]
    local.setVideoProfile(profile)
    const { frameRate: frame_rate, width, height } = profile
    const detail = { audio, video, frame_rate, width, height, type }
    const kind = screen ? '屏幕' : '摄像头'
    try {
      await local.initialize()
      check()
    } catch (failure) {
      local.close()
      if (failure instanceof Superseded) throw failure
      const text = `本地采集流(${kind})失败: ${(failure as Error).message}`
      logMedia('info', TrackerEvent.GET_LOCAL_STREAM, text, { ...detail, code: codeOf(failure) })
      throw failure
    }
    this.localStream = local
    this.customStream = stream ?? null
    logMedia('info', TrackerEvent.GET_LOCAL_STREAM, `本地采集流(${kind})成功`, detail)
    globalThis.tavomiDesktop?.send('set_full_volume')
    for (const [track, name] of [
      [local.getAudioTrack(), '音频'],
      [local.getVideoTrack(), '视频'],
    ] as const)
      track?.addEventListener('ended', () => {
        logMedia('error', TrackerEvent.TRTC_TRACK_ENDED, `本地${name}流onended`, { code: 1 })
        // The end of a screen has its own way back.
        if (!screen || track.kind === 'audio') void this.replaceLost(track.kind as MediaKind)
      })
  }

  /** Another device may be there, or the same one again: a plug may be out for a moment only. */
  private async replaceLost(kind: MediaKind): Promise<void> {
    if (this.missing.has(kind)) return
    this.missing.add(kind)
    const isMissed = () => this.misses(kind)
    while (await comesBack(kind, isMissed)) await this.captureAnew(isMissed).catch(() => {})
    this.missing.delete(kind)
  }

  /** It belongs to what is sent, and is not there. */
  private misses(kind: MediaKind): boolean {
    const { initFlag, initStatus, localStream, host } = this
    if (!initFlag && !initStatus) return false
    const track = kind === 'audio' ? localStream?.getAudioTrack() : localStream?.getVideoTrack()
    if (track?.readyState === 'live') return false
    // The teacher looks at the screen: only a voice that came with it and has gone is worth leaving it.
    if (host.inScreenshare) return kind === 'audio' && track !== undefined
    return kind === 'audio' || (host.classModel === ClassModel.video && !host.cameraLent)
  }

  private async publishStream(): Promise<void> {
    if (!this.localStream || !this.supportPublish) return
    // Before anybody can hear it.
    if (!this.host.studentAudioStatus) this.localStream.muteAudio()
    try {
      await this.RTC?.publish(this.localStream)
    } catch (failure) {
      const text = `推流失败:${(failure as Error).message}`
      logMedia('error', TrackerEvent.PUBLISH_STREAM, text, { code: 1 })
      throw failure
    }
    logMedia('info', TrackerEvent.PUBLISH_STREAM, '推流成功')
  }

  private async unpublish(): Promise<void> {
    if (this.localStream) await this.RTC?.unpublish(this.localStream).catch(() => {})
    this.closeStream()
  }

  /** One after the other: whether there is a screen to take back shows when the last switch has ended. */
  switchStream(kind: 'camera' | 'screen', force = false): Promise<void> {
    return this.inTurn(() => this.changeStream(kind, force))
  }

  private async changeStream(kind: 'camera' | 'screen', force: boolean): Promise<void> {
    const { host } = this
    if (kind === 'camera' && !host.inScreenshare && !force) return
    if (kind === 'screen') assertInRoom(this)
    // The next entry brings the camera.
    else if (this.initFlag || this.status === 'DISCONNECTED') return
    const { check } = this.begin()
    try {
      await this.unpublish()
      check()
      if (kind === 'screen') await this.getScreen(check).catch(failure => this.hasNoScreen(failure))
      else {
        host.inScreenshare = false
        await this.getDevices(check)
      }
      await this.publishStream()
      check()
    } catch (failure) {
      if (!(failure instanceof Superseded)) void this.init()
      throw failure
    }
    if (kind === 'screen') host.inScreenshare = true
    else host.replaceLentCamera()
  }

  private hasNoScreen(failure: unknown): never {
    // Otherwise each entry would ask for a screen again, and fail.
    if (!(failure instanceof Superseded)) this.host.takeCameraBack()
    throw failure
  }

  private async getScreen(check: () => void): Promise<void> {
    const back = () => void this.switchStream('camera').catch(() => {})
    if (WebConfig.isDesktopClient || !this.library.isScreenShareSupported()) {
      const stream = await this.host.screenshare()
      try {
        await this.getLocalStream(check, { stream, screen: true })
      } catch (failure) {
        destroyTrack(stream)
        throw failure
      }
      stream.getVideoTracks()[0]?.addEventListener('ended', back)
    } else await this.getLocalStream(check, { screen: true })
    this.localStream?.on('screen-sharing-stopped', back)
  }

  /** @param isWanted asked when it is its turn */
  private captureAnew(isWanted = () => true): Promise<void> {
    return this.inTurn(async () => {
      // An entry under way brings them itself.
      if (this.initFlag || !isWanted()) return
      await this.changeStream('camera', true)
      this.host.events.emit('cameraFree')
    })
  }

  /** A device may be allowed only after the entry. */
  private followPermissions(): void {
    const { signal } = this.ending
    for (const name of ['camera', 'microphone'] as const)
      navigator.permissions
        ?.query({ name })
        .then(permission =>
          permission.addEventListener(
            'change',
            () => {
              if (permission.state === 'granted' && this.initStatus) this.captureAnew().catch(() => {})
            },
            { signal },
          ),
        )
        // Some browsers don't know these names.
        .catch(() => {})
  }

  private async checkSystemRequirements(): Promise<void> {
    if (await this.library.checkSystemRequirements()) return
    this.supportPublish = false
    const msg = WebConfig.isDesktopClient
      ? '您的应用不支持实时音视频功能，请联系塔沃米优工作人员'
      : '您的浏览器不支持实时音视频功能，请下载塔沃米优客户端上课，或联系塔沃米优工作人员'
    await $msgBox.alert({ title: '提示', msg }).catch(() => {})
  }

  /** A new capture leaves the camera out, or takes it in. */
  switchModel(): void {
    void this.init(true)
  }

  followAudience(): void {
    this.RTC?.setAudience?.(this.host.audience)
  }

  muteAudio(): void {
    this.localStream?.muteAudio()
  }

  unmuteAudio(): void {
    this.localStream?.unmuteAudio()
  }

  // The page shows the streams itself.
  startLocalPreview(): void {}
  stopLocalPreview(): void {}
  startRemoteView(): void {}
  stopRemoteView(): void {}
}

function codeOf(failure: unknown): number {
  return (failure as { getCode?: () => number }).getCode?.() ?? 1
}
