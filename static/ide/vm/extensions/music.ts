import type { DrawableTarget } from '../drawable-target'
import type { BlockUtility } from '../engine/block-utility'
import { commandBlock, reporterBlock } from '../engine/code'
import type { Thread } from '../engine/thread'
import { clamp, toNumber } from '../engine/values'
import { wrapIndex } from '../item-lists'
import type { Runtime } from '../runtime'
import type { Note } from '../sound'
import {
  commandsOf,
  type Extension,
  type ExtensionInfo,
  type MenuItem,
  menuArgument,
  numberArgument,
} from './extension'

type Sound = [name: string, number: number]

/** With their programs in General MIDI, counted from 0. */
const instruments: Sound[] = [
  ['piano', 0],
  ['electric piano', 4],
  ['organ', 19],
  ['guitar', 24],
  ['electric guitar', 27],
  ['bass', 32],
  ['pizzicato', 45],
  ['cello', 42],
  ['trombone', 57],
  ['clarinet', 71],
  ['saxophone', 65],
  ['flute', 73],
  ['wooden flute', 74],
  ['bassoon', 70],
  ['choir', 52],
  ['vibraphone', 11],
  ['music box', 10],
  ['steel drum', 114],
  ['marimba', 12],
  ['synth lead', 80],
  ['synth pad', 89],
]

/** With their keys in General MIDI. */
const drums: Sound[] = [
  ['snare drum', 38],
  ['bass drum', 36],
  ['side stick', 37],
  ['crash cymbal', 49],
  ['open hi-hat', 46],
  ['closed hi-hat', 42],
  ['tambourine', 54],
  ['hand clap', 39],
  ['claves', 75],
  ['wood block', 76],
  ['cowbell', 56],
  ['triangle', 81],
  ['bongo', 60],
  ['conga', 63],
  ['cabasa', 69],
  ['guiro', 74],
  ['vibraslap', 58],
  ['cuica', 79],
]

const menuOf = (kind: string, sounds: Sound[]): MenuItem[] =>
  sounds.map(([name], index) => ({
    text: { id: `music.${kind}${index + 1}`, default: `(${index + 1}) ${name}` },
    value: String(index + 1),
  }))

/** Counted from 1, and going round. */
const choose = (sounds: Sound[], number: unknown) =>
  sounds[wrapIndex(Math.round(toNumber(number)) - 1, sounds.length)]![1]

const key = 'instrument'
const tempoOf = ({ runtime }: DrawableTarget) => runtime.getTargetForStage()?.tempo ?? 60

function setTempo({ runtime }: DrawableTarget, tempo: number): void {
  const stage = runtime.getTargetForStage()
  if (stage) stage.tempo = clamp(tempo, 20, 500)
}

/** A script that is later than this has paused between two notes. */
const mostDelay = 100

const block = commandsOf('music')

/** Programs play notes and drums in time. */
export class MusicExtension implements Extension {
  /** When each script's last note was over. */
  readonly #ends = new WeakMap<Thread, number>()

  constructor(runtime: Runtime) {
    runtime.on('targetWasCreated', (target, original) => {
      const instrument = original?._customState[key]
      if (!target.isOriginal && instrument !== undefined) target._customState[key] = instrument
    })
  }

  /** The next note begins where this one ends, though scripts only look at each step: else every tune would drag. */
  #waitBeats(
    { thread, target, memory }: BlockUtility,
    beats: unknown,
    begin?: (seconds: number) => void,
  ): boolean {
    const now = performance.now()
    if (memory.end !== undefined) return now < memory.end
    const seconds = (clamp(toNumber(beats), 0, 100) * 60) / tempoOf(target)
    const last = this.#ends.get(thread) ?? 0
    memory.end = (now - last < mostDelay ? last : now) + 1000 * seconds
    this.#ends.set(thread, memory.end)
    begin?.(seconds)
    return true
  }

  #play(util: BlockUtility, beats: unknown, noteFor: (seconds: number) => Note): void {
    const begin = (seconds: number) => {
      const { target, thread } = util
      if (seconds > 0) void target.sprite.soundBank?.playNote(target, noteFor(seconds), thread.topBlock)
    }
    if (this.#waitBeats(util, beats, begin)) util.again()
  }

  getInfo(): ExtensionInfo {
    return {
      id: 'music',
      name: { id: 'music.categoryName', default: 'Music' },
      blocks: [
        block(
          'playDrumForBeats',
          'play drum [DRUM] for [BEATS] beats',
          ({ DRUM, BEATS }, util) =>
            this.#play(util, BEATS, seconds => ({ program: 'drums', key: choose(drums, DRUM), seconds })),
          { DRUM: menuArgument('DRUM', '1'), BEATS: numberArgument(0.25) },
        ),
        block(
          'restForBeats',
          'rest for [BEATS] beats',
          ({ BEATS }, util) => {
            if (this.#waitBeats(util, BEATS)) util.again()
          },
          { BEATS: numberArgument(0.25) },
        ),
        block(
          'playNoteForBeats',
          'play note [NOTE] for [BEATS] beats',
          ({ NOTE, BEATS }, util) =>
            this.#play(util, BEATS, seconds => ({
              program: (util.target._customState[key] as number | undefined) ?? instruments[0]![1],
              key: clamp(toNumber(NOTE), 0, 127),
              seconds,
            })),
          { NOTE: numberArgument(60), BEATS: numberArgument(0.25) },
        ),
        block(
          'setInstrument',
          'set instrument to [INSTRUMENT]',
          commandBlock((target, instrument) => {
            target._customState[key] = choose(instruments, instrument)
          }, 'INSTRUMENT'),
          { INSTRUMENT: menuArgument('INSTRUMENT', '1') },
        ),
        '---',
        block(
          'setTempo',
          'set tempo to [TEMPO]',
          commandBlock((target, tempo) => setTempo(target, toNumber(tempo)), 'TEMPO'),
          { TEMPO: numberArgument(60) },
        ),
        block(
          'changeTempo',
          'change tempo by [TEMPO]',
          commandBlock((target, change) => setTempo(target, tempoOf(target) + toNumber(change)), 'TEMPO'),
          { TEMPO: numberArgument(20) },
        ),
        { ...block('getTempo', 'tempo', reporterBlock(tempoOf)), blockType: 'REPORTER' },
      ],
      menus: { DRUM: menuOf('drum', drums), INSTRUMENT: menuOf('instrument', instruments) },
    }
  }
}
