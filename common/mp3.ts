import { type MicrophoneOptions, openMicrophone } from './microphone'

export interface Mp3Recording {
  /** Ends the recording and answers the file. */
  stop(): Blob
  /** Ends it and throws it away. */
  cancel(): void
}

const bitrate = 128

/**
 * Records the microphone as MP3, encoding while it runs. Fails when the microphone is missing or refused.
 * @param lost the microphone has been unplugged: nothing more will come
 */
export async function recordMp3(options: MicrophoneOptions, lost: () => void): Promise<Mp3Recording> {
  // Large, and needed by the first recording only.
  const { createMp3Encoder } = await import('wasm-media-encoders')
  const encoder = await createMp3Encoder()
  const parts: Uint8Array<ArrayBuffer>[] = []
  // The encoder gives a view of its own memory, which the next block overwrites.
  const keep = (encoded: Uint8Array) => void (encoded.length && parts.push(new Uint8Array(encoded)))
  let ready = false
  const microphone = await openMicrophone(block => {
    if (ready) keep(encoder.encode([block]))
  }, options)
  encoder.configure({ sampleRate: microphone.sampleRate as 48000, channels: 1, bitrate })
  ready = true
  for (const track of microphone.stream.getTracks()) track.addEventListener('ended', lost)
  return {
    stop() {
      microphone.close()
      keep(encoder.finalize())
      return new Blob(parts, { type: 'audio/mpeg' })
    },
    cancel: () => microphone.close(),
  }
}
