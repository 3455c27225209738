import {
  ADCMuxInputType,
  AVRADC,
  AVRIOPort,
  AVRTimer,
  AVRUSART,
  adcConfig,
  avrInstruction,
  CPU,
  portBConfig,
  timer0Config,
  timer1Config,
  timer2Config,
  usart0Config,
} from 'avr8js'
import { attachColourSensor } from './robot-colour-sensor'
import { watchFace } from './robot-face'

const frequency = 16e6
/** The buzzer's pin, the first of its port. */
const buzzer = 1

/** The memory that an Intel HEX text describes. */
export function memoryOf(hex: string): Uint8Array {
  const memory = new Uint8Array(0x8000).fill(0xff)
  for (const line of hex.split(/\s+/)) {
    const bytes = Buffer.from(line.slice(1), 'hex')
    if (line.startsWith(':') && bytes[3] === 0)
      memory.set(bytes.subarray(4, 4 + bytes[0]!), bytes.readUInt16BE(1))
  }
  return memory
}

interface Run {
  sent: string
  /** When the buzzer's pin changed, in seconds. */
  buzzerEdges: number[]
  /** How long it took. */
  seconds: number
  /** The lights of the face at the end, row by row. */
  face: string[]
  /** How fast the bus to the sensors was, in hertz. */
  busSpeed: number
}

export interface RunOptions {
  /** Texts that come over Bluetooth, by the second at which each begins. */
  received?: Record<number, string>
  /** What the colour sensor sees: all light, red, green, blue. */
  light?: readonly number[]
  /** The run ends early once the program has sent this. */
  until?: string
}

/** Runs a program as the robot would, for so much of its time. */
export function runProgram(memory: Uint8Array, seconds: number, options: RunOptions = {}): Run {
  const cpu = new CPU(new Uint16Array(memory.buffer.slice(0)))
  for (const config of [timer0Config, timer1Config, timer2Config]) new AVRTimer(cpu, config)
  const usart = new AVRUSART(cpu, usart0Config, frequency)
  const port = new AVRIOPort(cpu, portBConfig)
  const adc = new AVRADC(cpu, adcConfig)
  adc.onADCRead = input => adc.completeADCRead(input.type === ADCMuxInputType.SingleEnded ? 300 : 0)
  const sent: number[] = []
  const last = Buffer.from(options.until ?? '')
  let hasEnded = false
  usart.onByteTransmit = byte => {
    sent.push(byte)
    if (last.length && byte === last.at(-1)) hasEnded = last.equals(Buffer.from(sent.slice(-last.length)))
  }
  const coming = Object.entries(options.received ?? {}).flatMap(([start, text]) =>
    [...Buffer.from(text)].map((byte, place) => ({ byte, at: (Number(start) + place / 900) * frequency })),
  )
  const face = watchFace(port)
  const busSpeed = attachColourSensor(cpu, frequency, options.light ?? [0, 0, 0, 0])
  const buzzerEdges: number[] = []
  port.addListener((value, before) => {
    if ((value ^ before) & buzzer) buzzerEdges.push(cpu.cycles / frequency)
  })
  const end = seconds * frequency
  while (cpu.cycles < end && !hasEnded) {
    const next = Math.min(end, coming[0]?.at ?? end)
    while (cpu.cycles < next && !hasEnded) {
      avrInstruction(cpu)
      cpu.tick()
    }
    if (coming.length && cpu.cycles >= coming[0]!.at) usart.writeByte(coming.shift()!.byte)
  }
  return {
    sent: Buffer.from(sent).toString(),
    buzzerEdges,
    seconds: cpu.cycles / frequency,
    face: face(),
    busSpeed: busSpeed(),
  }
}
