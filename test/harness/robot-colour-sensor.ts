import { AVRTWI, type CPU, twiConfig } from 'avr8js'

const address = 0x29
/** Where an order names a place, and where it asks to go on from there. */
const [order, goesOn] = [0x80, 0x20]
const firstLight = 0x14

/**
 * Puts a colour sensor on the robot's bus, which sees so much light in all, and so much red, green and blue. Answers how
 * fast the bus was at last.
 */
export function attachColourSensor(cpu: CPU, frequency: number, light: readonly number[]): () => number {
  const places = new Uint8Array(32)
  places.set(new Uint8Array(Uint16Array.from(light).buffer), firstLight)
  const bus = new AVRTWI(cpu, twiConfig, frequency)
  let command = 0
  let isFirst = true
  bus.eventHandler = {
    start: () => bus.completeStart(),
    stop: () => bus.completeStop(),
    connectToSlave(called, isWritten) {
      isFirst = isWritten
      bus.completeConnect(called === address)
    },
    writeByte(value) {
      if (isFirst && value & order) command = value
      isFirst = false
      bus.completeWrite(true)
    },
    readByte() {
      bus.completeRead(places[command & 31]!)
      if (command & goesOn) command++
    },
  }
  return () => bus.sclFrequency
}
