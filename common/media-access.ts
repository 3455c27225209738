import type { MediaKind } from './school/media-room'

type Ask = MediaDevices['getUserMedia']

/** A student who does not answer the browser's question has no device. */
const patience = 20_000
/** Before the first look for a missing device, and at most between two. */
const [firstPause, longestPause] = [1000, 10_000]

const askPage: Ask = wanted => navigator.mediaDevices.getUserMedia(wanted)

/** The browser's own function: a page can put another one over it, to share the camera's picture. */
export const askBrowser: Ask = wanted =>
  MediaDevices.prototype.getUserMedia.call(navigator.mediaDevices, wanted)

/**
 * Opens the chosen device, or else any of its kind that opens; one that is asked for as `exact` and no other. A refusal
 * is taken as it is: the student is not asked a second time.
 */
export async function openAny(
  kind: MediaKind,
  wanted: MediaTrackConstraints = {},
  ask = askPage,
): Promise<MediaStream> {
  try {
    return await ask({ [kind]: wanted })
  } catch (failure) {
    if (isRefusal(failure) || typeof wanted.deviceId === 'object') throw failure
    for (const deviceId of await allowedDevices(kind)) {
      if (deviceId === wanted.deviceId) continue
      try {
        return await ask({ [kind]: { ...wanted, deviceId: { exact: deviceId } } })
      } catch (next) {
        if (isRefusal(next)) break
      }
    }
    throw failure
  }
}

/** Resolves as soon as a missing device can be opened; false when nobody misses it any more. */
export async function comesBack(kind: MediaKind, isMissed: () => boolean): Promise<boolean> {
  for (let pause = firstPause; ; pause = Math.min(2 * pause, longestPause)) {
    await new Promise(done => setTimeout(done, pause))
    if (!isMissed()) return false
    // Where the student has allowed none, a browser would ask at each look.
    if (!(await allowedDevices(kind)).length) continue
    const stream = await openAny(kind, {}, askBrowser).catch(() => undefined)
    destroyTrack(stream)
    if (stream) return isMissed()
  }
}

/** A browser names the devices that the page may open. */
async function allowedDevices(kind: MediaKind): Promise<string[]> {
  const devices = (await navigator.mediaDevices?.enumerateDevices().catch(() => [])) ?? []
  return devices
    .filter(device => device.kind === `${kind}input` && device.label)
    .map(({ deviceId }) => deviceId)
}

const isRefusal = (failure: unknown) => (failure as DOMException).name === 'NotAllowedError'

export function checkHasAudioDevice(): Promise<boolean> {
  return opens('audio')
}

export function checkHasVideoDevice(): Promise<boolean> {
  return opens('video')
}

export function destroyTrack(stream: MediaStream | undefined | null): void {
  for (const track of stream?.getTracks() ?? []) track.stop()
}

async function opens(kind: MediaKind): Promise<boolean> {
  const asked =
    navigator.mediaDevices &&
    openAny(kind).then(
      stream => {
        destroyTrack(stream)
        return true
      },
      () => false,
    )
  const waited = new Promise<boolean>(resolve => setTimeout(() => resolve(false), patience))
  return Promise.race([asked ?? false, waited])
}
