/** What can be done to a whole sound. */
export const effectTypes = {
  ROBOT: 'robot',
  REVERSE: 'reverse',
  LOUDER: 'higher',
  SOFTER: 'lower',
  FASTER: 'faster',
  SLOWER: 'slower',
  ECHO: 'echo',
} as const

/**
 * The union of the values and not of the keys: a louder sound is asked for as 'higher', not
 * 'LOUDER'.
 */
export type EffectType = (typeof effectTypes)[keyof typeof effectTypes]

/** Part of a graph, between its first and its last node. */
interface EffectNode {
  input: AudioNode
  output: AudioNode
}

/** Four semitones. */
const speed = 2 ** (4 / 12)
/**
 * The source node alone does these two. Its rate changes pitch and length together: about 1.26 for
 * faster, 0.79 for slower.
 */
const playbackRates: Partial<Record<EffectType, number>> = { faster: speed, slower: 1 / speed }
/** Seconds that an echo goes on after the sound. */
const echoTail = 0.75

/**
 * Effects without an entry need no node, since the constructor has already turned the samples
 * round or set the rate.
 */
const nodes: Partial<Record<EffectType, (context: BaseAudioContext) => EffectNode>> = {
  higher: context => new VolumeEffect(context, 1.25),
  lower: context => new VolumeEffect(context, 0.75),
  echo: context => new EchoEffect(context, 0.25),
  robot: context => new RobotEffect(context),
}

/** Applies one effect to the first channel of a sound, faster than it would play. Fails for a sound without samples. */
export class AudioEffects {
  /**
   * An offline context renders once and a source starts once, so each instance is good for a
   * single call of process.
   */
  readonly #context: OfflineAudioContext
  readonly #source: AudioBufferSourceNode

  constructor(
    buffer: AudioBuffer,
    readonly effect: EffectType,
  ) {
    const { length, sampleRate } = buffer
    const playbackRate = playbackRates[effect] ?? 1
    const tail = effect === 'echo' ? echoTail * sampleRate : 0
    // Of 8000 samples at 8000 a second, faster leaves 6349, slower makes 10079, and echo 14000
    // with its tail of 6000.
    this.#context = new OfflineAudioContext(1, Math.floor(length / playbackRate + tail), sampleRate)
    const played = effect === 'reverse' ? reversed(buffer) : buffer
    this.#source = new AudioBufferSourceNode(this.#context, { buffer: played, playbackRate })
  }

  process(): Promise<AudioBuffer> {
    const { destination } = this.#context
    const node = nodes[this.effect]?.(this.#context)
    // Without a node the source goes straight to the destination, and the next line does nothing.
    this.#source.connect(node?.input ?? destination)
    node?.output.connect(destination)
    this.#source.start()
    return this.#context.startRendering()
  }
}

function reversed(buffer: AudioBuffer): AudioBuffer {
  const { length, sampleRate } = buffer
  const result = new AudioBuffer({ length, sampleRate })
  // getChannelData gives the buffer's own samples and reverse works in place, so without the copy
  // the caller's sound would be turned round too.
  result.copyToChannel(buffer.getChannelData(0).slice().reverse(), 0)
  return result
}

class VolumeEffect implements EffectNode {
  readonly input: GainNode
  readonly output: GainNode

  constructor(context: BaseAudioContext, gain: number) {
    this.input = context.createGain()
    this.output = context.createGain()
    // connect returns the node connected to, which makes this a chain: with a gain of 1.25 a
    // sample of 0.4 leaves as 0.5.
    this.input.connect(new GainNode(context, { gain })).connect(this.output)
  }
}

/** Holds back what has become too loud by being added up. */
const compressor = (context: BaseAudioContext) =>
  new DynamicsCompressorNode(context, { threshold: -5, knee: 15, ratio: 12, attack: 0, release: 0.25 })

class EchoEffect implements EffectNode {
  readonly input: GainNode
  readonly output: GainNode

  constructor(context: BaseAudioContext, delayTime: number) {
    this.input = context.createGain()
    this.output = context.createGain()
    const delay = new DelayNode(context, { maxDelayTime: 1, delayTime })
    const mix = compressor(context)
    this.input.connect(new GainNode(context, { gain: 0.75 })).connect(delay)
    // The delay feeds itself, so repeats come at 0.25, 0.5 and 0.75 seconds with 0.75, 0.225 and
    // 0.0675 of the sound, before the compressor. The tail of 0.75 seconds has room for these
    // three in full. A gain of 1 or more here would never die away.
    delay.connect(new GainNode(context, { gain: 0.3 })).connect(delay)
    delay.connect(mix)
    this.input.connect(mix)
    mix.connect(this.output)
  }
}

/** Points of the curve that stands for a diode. */
const curveLength = 1024

/** Bends a voice by a hum, as four diodes in a ring would. */
class RobotEffect implements EffectNode {
  readonly input: GainNode
  readonly output: GainNode

  constructor(context: BaseAudioContext) {
    this.input = context.createGain()
    this.output = context.createGain()
    const mix = compressor(context)
    // The points run from -1 to just under 1, the range a shaper maps its input from, so silence
    // falls in the middle, where diode gives 0.
    const curve = Float32Array.from({ length: curveLength }, (_, i) => diode((i / curveLength) * 2 - 1))
    const shaper = () => new WaveShaperNode(context, { curve })
    // Inputs connected to one node are added up, so this gives minus their sum.
    const negated = (...inputs: AudioNode[]) => {
      const node = new GainNode(context, { gain: -1 })
      for (const input of inputs) input.connect(node)
      return node
    }

    // The hum swings between -0.5 and 0.5 after the carrier's gain, and has to be started like any
    // source.
    const hum = new OscillatorNode(context, { frequency: 50 })
    const carrier = new GainNode(context, { gain: 0.5 })
    hum.connect(carrier)
    hum.start()

    const sum = shaper()
    this.input.connect(sum)
    carrier.connect(sum)
    const negatedSum = negated(this.input, carrier).connect(shaper())
    const negatedCarrier = negated(carrier)
    // Takes away what the hum alone sends through the other two shapers, so that silence stays
    // silent. With the hum at 0.5 and no voice, sum gives 0.211 and this gives -0.211; with a
    // voice of 0.3, sum gives 0.845 and 0.634 is left.
    const carrierAlone = negated(negatedCarrier.connect(shaper()), negated(negatedCarrier).connect(shaper()))
    // Adds the unbent voice, mostly above 1000 Hz, to the bent one.
    const clearness = new BiquadFilterNode(context, { type: 'highpass', frequency: 1000 })
    this.input.connect(clearness)
    for (const node of [sum, negatedSum, carrierAlone, clearness]) node.connect(mix)
    mix.connect(this.output)
  }
}

function diode(voltage: number): number {
  if (voltage <= 0.2) return 0
  const bend = (0.65 * (voltage - 0.2) ** 2) / 0.4
  // Both pieces give 0.065 at 0.4, as 0.65 * 0.4 - 0.26 is 0 there, so the curve has no jump.
  return voltage <= 0.4 ? bend : 0.65 * voltage - 0.26 + bend
}
