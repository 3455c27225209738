/** Plain samples of one or two channels. */
interface SampleRecord {
  leftBuffer: ArrayLike<number>
  rightBuffer?: ArrayLike<number>
  sampleRate: number
}

interface AlertingPage {
  customAlert?(message: string): void
}

/** Converts sound to another rate; the browser does it as well as it can. */
export async function resample(buffer: AudioBuffer, sampleRate: number): Promise<AudioBuffer> {
  const length = Math.trunc((buffer.length * sampleRate) / buffer.sampleRate)
  let renderer: OfflineAudioContext
  try {
    renderer = new OfflineAudioContext(buffer.numberOfChannels, length, sampleRate)
  } catch (error) {
    ;(globalThis as AlertingPage).customAlert?.(`该浏览器不支持${sampleRate}采样率!`)
    throw error
  }
  const source = new AudioBufferSourceNode(renderer, { buffer })
  source.connect(renderer.destination)
  source.start()
  return renderer.startRendering()
}

/**
 * The same as the page offers it to others: for an audio buffer or plain samples, with a callback that gets the result
 * or the reason of a refusal.
 */
export function resampler(
  input: unknown,
  targetSampleRate: unknown,
  oncomplete?: (result: { getAudioBuffer(): AudioBuffer } | Error) => void,
): void {
  const rate = Number(targetSampleRate)
  const refusal =
    !input || !['object', 'string'].includes(typeof input)
      ? 'Error: First argument should be either a File, URL or AudioBuffer'
      : typeof targetSampleRate !== 'number' || !(rate >= 3000 && rate <= 192_000)
        ? 'Error: Second argument should be a numeric sample rate between 3000 and 192000'
        : undefined
  const buffer = refusal === undefined ? bufferOf(input as object) : undefined
  if (buffer) {
    const complete = (result: AudioBuffer) => oncomplete?.({ getAudioBuffer: () => result })
    resample(buffer, rate).then(complete, error => console.error(error))
    return
  }
  const message = refusal ?? 'Error: Unknown input type'
  console.error(message)
  oncomplete?.(new Error(message))
}

function bufferOf(input: object): AudioBuffer | undefined {
  if (input instanceof AudioBuffer) return input
  const { leftBuffer, rightBuffer, sampleRate } = input as Partial<SampleRecord>
  if (!leftBuffer || !sampleRate) return
  const channels = rightBuffer ? [leftBuffer, rightBuffer] : [leftBuffer]
  const buffer = new AudioBuffer({ length: leftBuffer.length, numberOfChannels: channels.length, sampleRate })
  for (const [index, samples] of channels.entries()) buffer.copyToChannel(Float32Array.from(samples), index)
  return buffer
}
