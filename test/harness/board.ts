import { closeSync, rmSync, symlinkSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import { ReadStream } from 'node:tty'
import * as terminals from 'node-pty'

interface PseudoTerminal {
  master: number
  slave: number
  pty: string
}

/** Lengths of the commands whose length is fixed, without their end; all others have one byte. */
const lengths: Record<number, number> = { 65: 2, 66: 21, 85: 3, 86: 5 }
const end = 0x20
const answerStart = 0x14
const answerEnd = 0x10

/** The robot's board as its boot loader answers at a serial port: takes programs into its memory and reads them out. */
export class Board {
  readonly memory = new Uint8Array(0x8000).fill(0xff)
  answers = true
  /** One byte comes back other than it was written. */
  isDamaged = false
  /** The name of its port, which is there while the board is plugged in. */
  readonly port: string
  readonly #terminal: PseudoTerminal
  readonly #stream: ReadStream
  #received: number[] = []
  #address = 0

  constructor(folder: string) {
    // One that no program sits behind; the package's types leave it out.
    const { native } = terminals as unknown as {
      native: { open(columns: number, rows: number): PseudoTerminal }
    }
    this.#terminal = native.open(80, 25)
    this.port = join(folder, 'ttyRobot')
    symlinkSync(this.#terminal.pty, this.port)
    this.#stream = new ReadStream(this.#terminal.master)
    this.#stream.on('data', bytes => this.#take(bytes))
    this.#stream.on('error', () => {})
  }

  unplug(): void {
    rmSync(this.port)
    this.#stream.destroy()
    closeSync(this.#terminal.slave)
  }

  #take(bytes: Buffer): void {
    if (!this.answers) return
    this.#received.push(...bytes)
    for (;;) {
      const length = this.#commandLength()
      if (!length || this.#received.length <= length) return
      const command = this.#received.splice(0, length + 1)
      // Out of step: begin anew with the next byte.
      if (command.pop() !== end) this.#received = []
      else writeSync(this.#terminal.master, Uint8Array.of(answerStart, ...this.#answer(command), answerEnd))
    }
  }

  #commandLength(): number | undefined {
    const [command, second, third] = this.#received
    if (command === undefined) return undefined
    if (command === 0x45) return second === undefined ? undefined : second + 1
    if (command === 0x64) return third === undefined ? undefined : 4 + second! * 256 + third
    if (command === 0x74) return 4
    return lengths[command] ?? 1
  }

  #answer([command, ...values]: number[]): Iterable<number> {
    const [first = 0, second = 0] = values
    if (command === 0x41) return [first === 0x81 ? 4 : 0]
    if (command === 0x55) this.#address = (first + second * 256) * 2
    if (command === 0x56) return [0]
    if (command === 0x64) this.memory.set(values.slice(3), this.#address)
    if (command === 0x75) return [0x1e, 0x95, 0x0f]
    if (command !== 0x74) return []
    const read = this.memory.slice(this.#address, this.#address + first * 256 + second)
    if (this.isDamaged && this.#address === 0) read[3]! ^= 1
    return read
  }
}
