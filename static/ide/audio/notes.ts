import WebAudioTinySynth from 'webaudio-tinysynth'
import type { Note } from '#ide/vm/sound'

/** Seconds in which a note dies away. */
const ringing = 1
const longestNote = 16
const drumChannel = 9
const velocity = 100
/** Tunes repeat their notes, and making one takes longer than a step. */
const mostKept = 300

/** Makes the sounds of instruments, each note once. */
export class Notes {
  readonly #synth: WebAudioTinySynth
  readonly #kept = new Map<string, Promise<AudioBuffer>>()

  constructor(readonly sampleRate: number) {
    this.#synth = new WebAudioTinySynth({ useReverb: 0 })
    // It begins with one that sounds at once.
    void this.#synth.getAudioContext().close()
  }

  /** The same note gives the same buffer. */
  bufferOf(note: Note): Promise<AudioBuffer> {
    const name = JSON.stringify([note.program, note.key, note.program === 'drums' ? 0 : note.seconds])
    let buffer = this.#kept.get(name)
    if (!buffer) {
      buffer = this.#render(note)
      this.#kept.set(name, buffer)
      if (this.#kept.size > mostKept) this.#kept.delete(this.#kept.keys().next().value!)
    }
    return buffer
  }

  async #render({ program, key, seconds }: Note): Promise<AudioBuffer> {
    const isDrum = program === 'drums'
    const length = isDrum ? ringing : Math.min(seconds, longestNote)
    const context = new OfflineAudioContext(
      1,
      Math.ceil((length + ringing) * this.sampleRate),
      this.sampleRate,
    )
    // The synthesiser takes it for one that waits for the student's first press.
    context.resume = async () => {}
    this.#synth.setAudioContext(context)
    const channel = isDrum ? drumChannel : 0
    if (!isDrum) this.#synth.setProgram(channel, program)
    this.#synth.noteOn(channel, key, velocity, 0)
    if (!isDrum) this.#synth.noteOff(channel, key, length)
    // It would stop them while the next note is being made.
    this.#synth.notetab = []
    return asLoud(await context.startRendering())
  }
}

/** A triangle is as loud as an organ, and several notes at once still have room. */
function asLoud(buffer: AudioBuffer): AudioBuffer {
  const samples = buffer.getChannelData(0)
  const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0.001)
  for (let index = 0; index < samples.length; index++) samples[index]! *= 0.4 / peak
  return buffer
}
