/** Stands for a costume that has no picture yet. */
export const blankCostume =
  '<svg version="1.1" xmlns="http://www.w3.org/2000/svg" width="2" height="2" viewBox="-1 -1 2 2"></svg>'

const rate = 44100
const sampleCount = 1032

/** A soft tap of 23 ms, which stands for a sound that has no recording yet. */
export function shortSound(): Uint8Array {
  const bytes = new DataView(new ArrayBuffer(44 + sampleCount * 2))
  const text = (at: number, letters: string) => {
    for (const [index, letter] of [...letters].entries()) bytes.setUint8(at + index, letter.charCodeAt(0))
  }
  text(0, 'RIFF')
  bytes.setUint32(4, 36 + sampleCount * 2, true)
  text(8, 'WAVEfmt ')
  bytes.setUint32(16, 16, true)
  bytes.setUint16(20, 1, true)
  bytes.setUint16(22, 1, true)
  bytes.setUint32(24, rate, true)
  bytes.setUint32(28, rate * 2, true)
  bytes.setUint16(32, 2, true)
  bytes.setUint16(34, 16, true)
  text(36, 'data')
  bytes.setUint32(40, sampleCount * 2, true)
  for (let index = 0; index < sampleCount; index++) {
    const left = 1 - index / sampleCount
    const wave = Math.sin((2 * Math.PI * 660 * index) / rate)
    bytes.setInt16(44 + index * 2, Math.round(wave * left ** 3 * 12000), true)
  }
  return new Uint8Array(bytes.buffer)
}
