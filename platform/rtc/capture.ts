import type { MediaKind } from '#common/school/media-room'
import type { StreamProfile } from './web-library'

type PictureSize = Partial<Omit<StreamProfile, 'bitrate'>>

/** The browser's own function: a page can put another one over it, to share the camera's picture. */
async function capture(wanted: MediaStreamConstraints): Promise<MediaStreamTrack> {
  const stream = await MediaDevices.prototype.getUserMedia.call(navigator.mediaDevices, wanted)
  return stream.getTracks()[0]!
}

export function captureCamera(
  deviceId: string | undefined,
  { width, height, frameRate }: PictureSize = {},
): Promise<MediaStreamTrack> {
  return capture({ video: { deviceId, width, height, frameRate } })
}

export function captureMicrophone(deviceId: string | undefined): Promise<MediaStreamTrack> {
  return capture({ audio: { deviceId, echoCancellation: true } })
}

/** Between two looks for a device. */
const lookPause = 2000

/** Resolves as soon as a lost device can be opened again; false when nobody misses it any more. */
export async function comesBack(kind: MediaKind, isMissed: () => boolean): Promise<boolean> {
  while (isMissed()) {
    const track = await capture({ [kind]: true }).catch(() => undefined)
    track?.stop()
    if (track) return isMissed()
    await new Promise(done => setTimeout(done, lookPause))
  }
  return false
}

/** The whole screen, without its sound. In the application nobody is asked. */
export async function captureScreen(size?: PictureSize): Promise<MediaStreamTrack> {
  return (await captureScreenTracks(size)).getTracks()[0]!
}

/** @param audio with the screen's sound, where the browser gives that */
export function captureScreenTracks(
  { width, height, frameRate }: PictureSize = {},
  audio = false,
): Promise<MediaStream> {
  const video = { width, height, frameRate, displaySurface: 'monitor' }
  return navigator.mediaDevices.getDisplayMedia({ video, audio })
}

/** A screen that a browser extension has let the user choose. */
export function captureScreenSource(
  source: string,
  { width, height, frameRate }: Omit<StreamProfile, 'bitrate'>,
): Promise<MediaStreamTrack> {
  const limits = { maxWidth: width, maxHeight: height, maxFrameRate: frameRate }
  const video = { mandatory: { chromeMediaSource: 'desktop', chromeMediaSourceId: source, ...limits } }
  return capture({ video } as MediaStreamConstraints)
}

/** Fails after so many milliseconds. A track that comes later is given back: nobody would see or end it. */
export function trackWithin(
  limit: number,
  asked: Promise<MediaStreamTrack>,
  message: string,
): Promise<MediaStreamTrack> {
  return new Promise((done, fail) => {
    const timer = setTimeout(() => {
      fail(new Error(message))
      asked.then(track => track.stop()).catch(() => {})
    }, limit)
    asked.then(done, fail).finally(() => clearTimeout(timer))
  })
}
