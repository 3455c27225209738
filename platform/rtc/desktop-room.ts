/*
 * Puts the methods and events of the desktop library in front of a MediaRoom. Own camera,
 * microphone and screen each have a field, and #send hands the room whatever these hold at that
 * moment. For the others, an element in #voices or #pictures stands for the wish to receive, which
 * #receive passes on and #show fulfils once a track is there. Every start of a device first puts a
 * fresh object into its field and compares it after the wait, so that a later start or stop makes
 * the earlier one give its track back.
 */
import { Emitter } from '#common/emitter'
import { comesBack } from '#common/media-access'
import type { MediaKind } from '#common/school/media-room'
import type { Audience } from './audience'
import { captureCamera, captureMicrophone, captureScreen } from './capture'
import {
  cameraOccupied,
  type DesktopRtc,
  type DesktopRtcEvents,
  type Device,
  type EncoderParameters,
  type RoomParameters,
  reasonRemoved,
  type ScreenSource,
  screenStopped,
} from './desktop-library'
import { MediaRoom } from './room'

const cameraFailed = -1301
const microphoneFailed = -1302

/** The school's own rooms in the shape of the desktop library. */
class DesktopRoom implements DesktopRtc {
  readonly #events = new Emitter<DesktopRtcEvents>()
  readonly #room = new MediaRoom()
  /**
   * Stays true while the line is lost, until exitRoom: by it a return is told from a first entry.
   */
  #entered = false
  #cameraId: string | undefined
  #microphoneId: string | undefined
  #encoder: Partial<EncoderParameters> = {}
  #preview: Preview | undefined
  /**
   * The object marks the newest request, and its track is missing until the capture has succeeded.
   * #sound works in the same way.
   */
  #screen: { track?: MediaStreamTrack } | undefined
  #sound: { track?: MediaStreamTrack } | undefined
  #videoMuted = false
  #audioMuted = false
  /** Elements that show and play the others, by user. */
  readonly #pictures = new Map<string, HTMLVideoElement>()
  /**
   * Has an entry only for users whose sound is wanted: without muteRemoteAudio(userId, false)
   * nobody is heard.
   */
  readonly #voices = new Map<string, HTMLAudioElement>()
  #picturesMuted = false

  constructor() {
    const room = this.#room
    room.on('joined', userId => this.#events.emit('onRemoteUserEnterRoom', userId))
    room.on('left', userId => this.#events.emit('onRemoteUserLeaveRoom', userId, 0))
    // With now ['audio', 'video'] and before ['audio'] only the video event goes out, with true. A
    // member who leaves is first reported with an empty list, so false comes for each kind before
    // the leaving itself.
    room.on('sends', (userId, now, before) => {
      const changed = (kind: MediaKind) => now.includes(kind) !== before.includes(kind)
      if (changed('video')) this.#events.emit('onUserVideoAvailable', userId, now.includes('video'))
      if (changed('audio')) this.#events.emit('onUserAudioAvailable', userId, now.includes('audio'))
    })
    // Elements can exist long before their track, and a new connection brings new tracks: both are
    // put in here.
    room.on('received', userId => this.#show(userId))
    room.on('lost', () => {
      // An entry that is interrupted goes on by itself.
      if (!this.#entered) return
      this.#events.emit('onConnectionLost')
      this.#events.emit('onTryToReconnect')
    })
    // On a first entry the room emits this in the same step that settles enter, before enterRoom
    // goes on and sets #entered, so no recovery is reported.
    room.on('entered', () => {
      if (this.#entered) this.#events.emit('onConnectionRecovery')
    })
    room.on('removed', () => this.exitRoom(reasonRemoved))
  }

  readonly on: DesktopRtc['on'] = (name, listener) => this.#events.on(name, listener)

  /** Nobody is received before being asked for, whatever is set. */
  setDefaultStreamRecvMode(): void {}

  setAudience(audience: Audience): void {
    this.#room.setAudience(audience)
  }

  /**
   * A refusal does not reject the promise: the outcome is told by onEnterRoom, with the
   * milliseconds it took or with -1.
   */
  async enterRoom({ roomId, userId, userSig }: RoomParameters): Promise<void> {
    const start = Date.now()
    try {
      await this.#room.enter({ room: roomId, person: userId, signature: userSig })
      this.#entered = true
      this.#events.emit('onEnterRoom', Date.now() - start)
    } catch {
      this.#events.emit('onEnterRoom', -1)
    }
  }

  /**
   * Own camera, microphone and screen end with the stay and must be started again after the next
   * entry. Chosen devices, mute settings and the elements of the others are kept.
   */
  exitRoom(reason = 0): void {
    this.#entered = false
    this.#room.leave()
    this.stopLocalPreview()
    this.stopScreenCapture()
    this.#sound?.track?.stop()
    this.#sound = undefined
    // Callers hear of it as of everything else: later.
    queueMicrotask(() => this.#events.emit('onExitRoom', reason))
  }

  getCameraDevicesList(): Promise<Device[]> {
    return listDevices('videoinput')
  }

  getMicDevicesList(): Promise<Device[]> {
    return listDevices('audioinput')
  }

  /**
   * Counts from the next startLocalPreview; a running preview keeps its camera.
   */
  setCurrentCameraDevice(deviceId: string): void {
    this.#cameraId = deviceId
  }

  setCurrentMicDevice(deviceId: string): void {
    this.#microphoneId = deviceId
  }

  /**
   * A running preview keeps its size and drawing rate, while bitrate and frame rate reach the room
   * with the next #send.
   */
  setVideoEncoderParam(parameters: EncoderParameters): void {
    this.#encoder = parameters
  }

  async startLocalPreview(view: HTMLElement): Promise<void> {
    this.#preview?.stop()
    const preview = new Preview(view)
    this.#preview = preview
    // The check given to comesBack ends the matter for a preview that was stopped or replaced
    // meanwhile.
    const tryAgain = async () => {
      if (await comesBack('video', () => this.#preview === preview)) void this.startLocalPreview(view)
    }
    try {
      await preview.start(this.#cameraId, this.#encoder)
    } catch (failure) {
      // The camera may be open already when a later step fails, for example play(), and would stay
      // on.
      preview.stop()
      const { name, message } = failure as DOMException
      if (this.#preview !== preview) return
      // Browsers report NotReadableError when a device is there and allowed but cannot be opened,
      // as when another program holds it.
      this.#events.emit('onError', name === 'NotReadableError' ? cameraOccupied : cameraFailed, message)
      void tryAgain()
      return
    }
    // The stop that outdated this preview may have run before there was a track or a timer to end,
    // so it is stopped once more.
    if (this.#preview !== preview) return preview.stop()
    // Calling stop() on a track fires no 'ended', so this hears only of a camera that went away by
    // itself.
    preview.track!.addEventListener('ended', tryAgain)
    this.#send()
    this.#events.emit('onCameraDidReady')
    this.#events.emit('onFirstVideoFrame', '')
    this.#events.emit('onSendFirstLocalVideoFrame')
  }

  /** The preview always fills its element. */
  setLocalViewFillMode(): void {}

  stopLocalPreview(): void {
    this.#preview?.stop()
    this.#preview = undefined
    this.#send()
  }

  muteLocalVideo(muted: boolean): void {
    this.#videoMuted = muted
    this.#send()
  }

  async startLocalAudio(): Promise<void> {
    this.#sound?.track?.stop()
    const sound: { track?: MediaStreamTrack } = {}
    this.#sound = sound
    const tryAgain = async () => {
      if (await comesBack('audio', () => this.#sound === sound)) void this.startLocalAudio()
    }
    try {
      const track = await captureMicrophone(this.#microphoneId)
      if (this.#sound !== sound) return track.stop()
      sound.track = track
      track.addEventListener('ended', tryAgain)
      // A fresh track is enabled: an earlier mute has to be carried over before the track is sent.
      this.muteLocalAudio(this.#audioMuted)
      this.#send()
      this.#events.emit('onSendFirstLocalAudioFrame')
    } catch (failure) {
      this.#events.emit('onError', microphoneFailed, (failure as Error).message)
      // It may be plugged in or allowed later.
      void tryAgain()
    }
  }

  /**
   * The track stays in the room and carries silence, so the kinds announced to the others do not
   * change. muteLocalVideo differs: it takes the picture out of what is sent.
   */
  muteLocalAudio(muted: boolean): void {
    this.#audioMuted = muted
    if (this.#sound?.track) this.#sound.track.enabled = !muted
  }

  muteRemoteAudio(userId: string, muted: boolean): void {
    if (muted) release(this.#voices, userId)
    else if (!this.#voices.has(userId)) {
      const voice = new Audio()
      voice.autoplay = true
      document.body.append(voice)
      this.#voices.set(userId, voice)
    }
    this.#receive(userId)
  }

  /**
   * The elements stay in place, so unmuting asks again for just the users who are being shown.
   */
  muteAllRemoteVideoStreams(muted: boolean): void {
    this.#picturesMuted = muted
    for (const userId of this.#pictures.keys()) this.#receive(userId)
  }

  startRemoteView(userId: string, view: HTMLElement): void {
    let picture = this.#pictures.get(userId)
    if (!picture) {
      picture = document.createElement('video')
      // Sound comes through the separate element in #voices. Browsers also let muted video start
      // without a click.
      Object.assign(picture, { muted: true, autoplay: true, playsInline: true })
      fill(picture, 'contain')
      this.#pictures.set(userId, picture)
    }
    // A user has one picture element: a second call with another view moves it there and leaves
    // the old view without it.
    view.replaceChildren(picture)
    this.#receive(userId)
    // An element that moves to another place stops.
    picture.play().catch(() => {})
  }

  stopRemoteView(userId: string): void {
    release(this.#pictures, userId)
    this.#receive(userId)
  }

  /** A page cannot choose among several: the browser hands out the whole screen. */
  getScreenCaptureSources(): ScreenSource[] {
    return [{ sourceId: 'screen', sourceName: 'Entire screen' }]
  }

  selectScreenCaptureTarget(): void {}

  async startScreenCapture(
    _view: HTMLElement | null,
    _streamType: 'big',
    { width, height, videoFps, videoBitrate }: EncoderParameters,
  ): Promise<void> {
    // The browser would go on saying that the screen is shared.
    this.#screen?.track?.stop()
    const screen: { track?: MediaStreamTrack } = {}
    this.#screen = screen
    // A refusal rejects the caller's promise and emits no onError. The object in #screen then has
    // no track, and #send falls back to the camera.
    const track = await captureScreen({ width, height, frameRate: videoFps })
    if (this.#screen !== screen) return track.stop()
    screen.track = track
    // Width and height have done their work in the capture; #send reads only these two.
    this.#encoder = { videoFps, videoBitrate }
    // Comes when sharing is ended from outside, as with the browser's own button, and not after
    // stopScreenCapture.
    track.addEventListener('ended', () => this.#events.emit('onError', screenStopped, 'screen capture ended'))
    this.#send()
  }

  stopScreenCapture(): void {
    this.#screen?.track?.stop()
    this.#screen = undefined
    this.#send()
  }

  /**
   * The screen goes before the camera, so there is at most one picture. With microphone, preview
   * and screen all running, sound and screen are sent; once the screen stops, the preview takes
   * its place without a restart.
   */
  #send(): void {
    const picture = this.#screen?.track ?? this.#preview?.track
    const tracks = [this.#sound?.track, this.#videoMuted ? undefined : picture]
    const { videoBitrate: bitrate, videoFps: frameRate } = this.#encoder
    this.#room.send(
      tracks.filter(track => track !== undefined),
      { bitrate, frameRate },
    )
  }

  /**
   * Without any kind the room closes its connection for this user. #show follows at once, because
   * a track that is already there brings no further 'received'.
   */
  #receive(userId: string): void {
    const kinds: MediaKind[] = []
    if (this.#voices.has(userId)) kinds.push('audio')
    if (this.#pictures.has(userId) && !this.#picturesMuted) kinds.push('video')
    this.#room.receive(userId, kinds)
    this.#show(userId)
  }

  #show(userId: string): void {
    for (const [kind, element] of [
      ['audio', this.#voices.get(userId)],
      ['video', this.#pictures.get(userId)],
    ] as const) {
      const track = this.#room.track(userId, kind)
      const shown = (element?.srcObject as MediaStream | null)?.getTracks()[0]
      // Setting srcObject loads the element anew and interrupts it, so it is left alone while the
      // track is the same.
      if (element && track !== shown) element.srcObject = track ? new MediaStream([track]) : null
    }
  }
}

/** The own camera, drawn on a canvas that others can take the picture from. */
class Preview {
  track: MediaStreamTrack | undefined
  #timer: ReturnType<typeof setInterval> | undefined
  readonly #canvas = document.createElement('canvas')

  constructor(readonly view: HTMLElement) {}

  async start(
    cameraId: string | undefined,
    { width = 320, height = 240, videoFps: frameRate = 5 }: Partial<EncoderParameters>,
  ): Promise<void> {
    this.track = await captureCamera(cameraId, { width, height, frameRate })
    const camera = document.createElement('video')
    camera.muted = true
    camera.srcObject = new MediaStream([this.track])
    await camera.play()
    // Setting the size of a canvas clears it, so this has to come before the first drawing.
    Object.assign(this.#canvas, { width, height })
    fill(this.#canvas, 'fill')
    this.view.replaceChildren(this.#canvas)
    const context = this.#canvas.getContext('2d')!
    const draw = () => context.drawImage(camera, 0, 0, width, height)
    draw()
    // Animation frames would stop while another window covers this one.
    this.#timer = setInterval(draw, 1000 / frameRate)
  }

  /**
   * Can be called before start has finished and more than once: a missing timer or track is passed
   * over.
   */
  stop(): void {
    clearInterval(this.#timer)
    this.track?.stop()
    this.#canvas.remove()
  }
}

function fill(element: HTMLElement, objectFit: 'fill' | 'contain'): void {
  Object.assign(element.style, { display: 'block', width: '100%', height: '100%', objectFit })
}

/**
 * Does nothing for a user without an element, so callers need not ask first.
 */
function release(elements: Map<string, HTMLMediaElement>, userId: string): void {
  const element = elements.get(userId)
  if (element) element.srcObject = null
  element?.remove()
  elements.delete(userId)
}

/**
 * Browsers leave the label empty until the page may use such devices, so deviceName can be empty.
 */
async function listDevices(kind: MediaDeviceKind): Promise<Device[]> {
  const devices = await navigator.mediaDevices.enumerateDevices()
  return devices
    .filter(device => device.kind === kind)
    .map(({ deviceId, label }) => ({ deviceId, deviceName: label }))
}

let shared: DesktopRoom | undefined

/** The one instance of a page. */
export function getTRTCShareInstance(): DesktopRtc {
  shared ??= new DesktopRoom()
  return shared
}
