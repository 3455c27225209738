/** A student who does not answer the browser's question has no device. */
const patience = 20_000

export function checkHasAudioDevice(): Promise<boolean> {
  return granted({ audio: true })
}

export function checkHasVideoDevice(): Promise<boolean> {
  return granted({ video: true })
}

export function destroyTrack(stream: MediaStream | undefined | null): void {
  for (const track of stream?.getTracks() ?? []) track.stop()
}

async function granted(wanted: MediaStreamConstraints): Promise<boolean> {
  const asked = navigator.mediaDevices?.getUserMedia(wanted).then(
    stream => {
      destroyTrack(stream)
      return true
    },
    () => false,
  )
  const waited = new Promise<boolean>(resolve => setTimeout(() => resolve(false), patience))
  return Promise.race([asked ?? false, waited])
}
