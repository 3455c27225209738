import { destroyTrack, openAny } from './media-access'

export interface Microphone {
  readonly stream: MediaStream
  /** Samples a second in the blocks. */
  readonly sampleRate: number
  /** Lets go of the microphone. No block comes after this. */
  close(): void
}

export interface MicrophoneOptions {
  /** The page's audio context. Without one the microphone has its own for as long as it is open. */
  context?: AudioContext
  /** Of the microphone's own context; the browser converts. */
  sampleRate?: number
  /** This microphone and no other. */
  deviceId?: string
  /** This one, or else any that opens. */
  chosen?: string
  /** Closes the microphone too, also while the student is still being asked; the opening fails then. */
  signal?: AbortSignal
}

// 128 samples at a time, all channels mixed into one. A busy browser asks for the first ones before the source is
// connected: without `true` it would never ask again.
const worklet = `registerProcessor('sample-blocks', class extends AudioWorkletProcessor {
  listens = true
  constructor() {
    super()
    this.port.onmessage = () => (this.listens = false)
  }
  process([[samples]]) {
    if (samples) this.port.postMessage(samples)
    return this.listens
  }
})`
// One address for the whole page, since a context refuses to learn a second processor of the same name.
let workletAddress: string | undefined

/** Opens the microphone and hands over what it hears, block by block. Fails when it is missing or refused. */
export async function openMicrophone(
  onBlock: (samples: Float32Array) => void,
  { context: shared, sampleRate, deviceId, chosen, signal }: MicrophoneOptions = {},
): Promise<Microphone> {
  signal?.throwIfAborted()
  const wanted = deviceId ? { exact: deviceId } : chosen
  const stream = await openAny('audio', wanted ? { deviceId: wanted } : {})
  const ending = new AbortController()
  ending.signal.addEventListener('abort', () => destroyTrack(stream))
  const close = () => ending.abort()
  signal?.addEventListener('abort', close, { signal: ending.signal })
  try {
    signal?.throwIfAborted()
    const context = shared ?? new AudioContext({ sampleRate })
    if (!shared) ending.signal.addEventListener('abort', () => void context.close())
    void context.resume()
    workletAddress ??= URL.createObjectURL(new Blob([worklet], { type: 'text/javascript' }))
    await context.audioWorklet.addModule(workletAddress)
    signal?.throwIfAborted()
    const source = context.createMediaStreamSource(stream)
    const blocks = new AudioWorkletNode(context, 'sample-blocks', {
      numberOfOutputs: 0,
      channelCount: 1,
      channelCountMode: 'explicit',
    })
    blocks.port.onmessage = ({ data }) => onBlock(data)
    source.connect(blocks)
    ending.signal.addEventListener('abort', () => {
      blocks.port.onmessage = null
      blocks.port.postMessage('end')
      source.disconnect()
    })
    return { stream, sampleRate: context.sampleRate, close }
  } catch (error) {
    close()
    throw error
  }
}

/** The blocks of a recording, one after the other. */
export function joinBlocks(blocks: Float32Array[]): Float32Array<ArrayBuffer> {
  const joined = new Float32Array(blocks.reduce((length, block) => length + block.length, 0))
  let at = 0
  for (const block of blocks) {
    joined.set(block, at)
    at += block.length
  }
  return joined
}
