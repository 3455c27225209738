/** What we use of the package, which brings no types. */
declare module 'webaudio-tinysynth' {
  export default class WebAudioTinySynth {
    constructor(options?: { useReverb?: 0 | 1; voices?: number })
    /** The notes that sound, which it stops by the clock of its newest context. */
    notetab: unknown[]
    getAudioContext(): AudioContext
    setAudioContext(context: BaseAudioContext): void
    setProgram(channel: number, program: number): void
    noteOn(channel: number, key: number, velocity: number, time: number): void
    noteOff(channel: number, key: number, time: number): void
  }
}
