import { askBrowser, openAny } from '#common/media-access'
import type { MediaKind } from '#common/school/media-room'
import type { StreamProfile } from './web-library'

type PictureSize = Partial<Omit<StreamProfile, 'bitrate'>>

async function capture(kind: MediaKind, wanted: MediaTrackConstraints): Promise<MediaStreamTrack> {
  const stream = await openAny(kind, wanted, askBrowser)
  return stream.getTracks()[0]!
}

/** @param deviceId the chosen one, or else any; as `exact` no other */
export function captureCamera(
  deviceId: ConstrainDOMString | undefined,
  { width, height, frameRate }: PictureSize = {},
): Promise<MediaStreamTrack> {
  return capture('video', { deviceId, width, height, frameRate })
}

/** @param wanted what else is asked of it */
export function captureMicrophone(
  deviceId: ConstrainDOMString | undefined,
  wanted: MediaTrackConstraints = {},
): Promise<MediaStreamTrack> {
  return capture('audio', { deviceId, echoCancellation: true, ...wanted })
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
export async function captureScreenSource(
  source: string,
  { width, height, frameRate }: Omit<StreamProfile, 'bitrate'>,
): Promise<MediaStreamTrack> {
  const limits = { maxWidth: width, maxHeight: height, maxFrameRate: frameRate }
  const video = { mandatory: { chromeMediaSource: 'desktop', chromeMediaSourceId: source, ...limits } }
  const stream = await askBrowser({ video } as MediaStreamConstraints)
  return stream.getTracks()[0]!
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
