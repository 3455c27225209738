import type { AVRIOPort } from 'avr8js'

const [clock, data, select] = [3, 4, 5].map(pin => 1 << pin) as [number, number, number]

/** Reads the lights of the robot's face from its wires: a row of text for each row of lights. */
export function watchFace(port: AVRIOPort): () => string[] {
  const squares = [new Uint8Array(16), new Uint8Array(16)]
  let bits: number[] = []
  port.addListener((value, before) => {
    const rises = value & ~before
    if (rises & clock) bits.push(value & data ? 1 : 0)
    if (!(rises & select)) return
    for (const [index, square] of squares.entries()) {
      const word = Number.parseInt(bits.slice(index * 16, index * 16 + 16).join(''), 2)
      square[(word >> 8) & 15] = word & 255
    }
    bits = []
  })
  const isOn = (column: number, row: number) => (squares[column >> 3]![(column & 7) + 1]! >> row) & 1
  return () =>
    Array.from({ length: 8 }, (_, row) =>
      Array.from({ length: 16 }, (_, column) => (isOn(column, row) ? '#' : '.')).join(''),
    )
}
