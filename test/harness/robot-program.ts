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

/** Runs a program as the robot would, for so much of its time. */
export function runProgram(memory: Uint8Array, seconds: number): { sent: string; buzzerEdges: number[] } {
  const cpu = new CPU(new Uint16Array(memory.buffer.slice(0)))
  for (const config of [timer0Config, timer1Config, timer2Config]) new AVRTimer(cpu, config)
  const usart = new AVRUSART(cpu, usart0Config, frequency)
  const port = new AVRIOPort(cpu, portBConfig)
  const adc = new AVRADC(cpu, adcConfig)
  adc.onADCRead = input => adc.completeADCRead(input.type === ADCMuxInputType.SingleEnded ? 300 : 0)
  const sent: number[] = []
  usart.onByteTransmit = byte => sent.push(byte)
  const buzzerEdges: number[] = []
  port.addListener((value, before) => {
    if ((value ^ before) & buzzer) buzzerEdges.push(cpu.cycles / frequency)
  })
  while (cpu.cycles < seconds * frequency) {
    avrInstruction(cpu)
    cpu.tick()
  }
  return { sent: Buffer.from(sent).toString(), buzzerEdges }
}
