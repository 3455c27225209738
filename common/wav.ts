const headerSize = 44

/** The whole number that stands for full scale; browsers read the two directions apart. */
const fullScale = (sample: number): number => (sample < 0 ? 0x8000 : 0x7fff)

const numberFor = (sample: number): number => {
  const held = Math.max(-1, Math.min(1, sample))
  return Math.round(held * fullScale(held))
}

/** Makes samples what the browser reads from their WAV file, to the last digit. */
export function roundToWav(samples: Float32Array): void {
  for (const [index, sample] of samples.entries())
    samples[index] = numberFor(sample) * Math.fround(1 / fullScale(sample))
}

/** A WAV file of one channel with 16 bits a sample. Samples beyond -1 to 1 are held to that, or they would crack. */
export function encodeWav(samples: Float32Array, sampleRate: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(headerSize + samples.length * 2)
  const view = new DataView(bytes.buffer)
  const text = (at: number, letters: string) => {
    for (const [index, letter] of [...letters].entries()) view.setUint8(at + index, letter.charCodeAt(0))
  }
  text(0, 'RIFF')
  view.setUint32(4, bytes.length - 8, true)
  text(8, 'WAVEfmt ')
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true) // plain samples
  view.setUint16(22, 1, true) // channels
  view.setUint32(24, sampleRate, true)
  view.setUint32(28, sampleRate * 2, true) // bytes a second
  view.setUint16(32, 2, true) // bytes of all channels' samples at one time
  view.setUint16(34, 16, true)
  text(36, 'data')
  view.setUint32(40, samples.length * 2, true)
  for (const [index, sample] of samples.entries())
    view.setInt16(headerSize + index * 2, numberFor(sample), true)
  return bytes
}
