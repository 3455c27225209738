import type { StreamProfile } from './web-library'

type PictureSize = Partial<Omit<StreamProfile, 'bitrate'>>

/** The browser's own function: a page can put another one in its place, to share the camera's picture. */
const devices = globalThis.navigator?.mediaDevices
const getUserMedia = devices?.getUserMedia.bind(devices)

export async function captureCamera(
  deviceId: string | undefined,
  { width, height, frameRate }: PictureSize = {},
): Promise<MediaStreamTrack> {
  return (await getUserMedia({ video: { deviceId, width, height, frameRate } })).getTracks()[0]!
}

export async function captureMicrophone(deviceId: string | undefined): Promise<MediaStreamTrack> {
  return (await getUserMedia({ audio: { deviceId, echoCancellation: true } })).getTracks()[0]!
}

/** The whole screen, without its sound. In the application nobody is asked. */
export async function captureScreen({
  width,
  height,
  frameRate,
}: PictureSize = {}): Promise<MediaStreamTrack> {
  const video = { width, height, frameRate, displaySurface: 'monitor' }
  return (await devices.getDisplayMedia({ video })).getTracks()[0]!
}

/** A screen that a browser extension has let the user choose. */
export async function captureScreenSource(
  source: string,
  { width, height, frameRate }: Omit<StreamProfile, 'bitrate'>,
): Promise<MediaStreamTrack> {
  const limits = { maxWidth: width, maxHeight: height, maxFrameRate: frameRate }
  const video = { mandatory: { chromeMediaSource: 'desktop', chromeMediaSourceId: source, ...limits } }
  return (await getUserMedia({ video } as MediaStreamConstraints)).getTracks()[0]!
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
