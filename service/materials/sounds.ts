/*
 * Sounds are written as lists of notes, which makeCatalogue has synthesized and stored as files.
 * repeat shifts copies of its notes by whole turns and can be nested: in 蟋蟀夜唱 the third outer turn
 * starts at 0.8 and its last note at 0.95. Notes may overlap, and their order in a list need not
 * be their order in time. A title in compressed has to match a key of sounds exactly, or that
 * sound stays a WAV file.
 */
import type { Note } from './synth'

/**
 * Notes hold this list itself, not a copy, so changing it in place would change every sound that
 * uses it; the same goes for the three below.
 */
const reed = [1, 0.6, 0.5, 0.4, 0.3, 0.25, 0.2, 0.15]
/**
 * Every second weight is 0, and the others come close to 1, 1/3, 1/5 and 1/7, the proportions of a
 * square wave's odd overtones.
 */
const box = [1, 0, 0.33, 0, 0.2, 0, 0.14]
/**
 * Wherever this is used below, rings is true as well, either written out or set by melody.
 */
const chime = [1, 0.1, 0.4, 0, 0.15, 0.1]
/**
 * In 摇篮曲 a note lasts 0.42 · 1.6 = 0.672, so it runs on under the next one unless a rest follows.
 * The rest at index 3 still takes its beat: the step after it begins at 1.68.
 */
const flute = [1, 0.15, 0.05]

/** The same notes again and again. */
const repeat = (times: number, every: number, notes: readonly Note[]): Note[] =>
  Array.from({ length: times }, (_, turn) =>
    notes.map(note => ({ ...note, at: (note.at ?? 0) + turn * every })),
  ).flat()

/** Notes by their distance from the middle C in semitones; null is a rest. */
export const melody = (beat: number, steps: readonly (number | null)[], look: Partial<Note>): Note[] =>
  steps.flatMap((step, index) =>
    step === null
      ? []
      : [{ at: index * beat, length: beat * 1.6, pitch: 261.6 * 2 ** (step / 12), rings: true, ...look }],
  )

/**
 * The second note begins at 0.07, at half the volume, while the first still lasts until 0.12. 走路
 * repeats the pair four times, which makes eight notes.
 */
const step = (dull: number, volume = 1): Note[] => [
  { length: 0.12, dull, volume, rings: true },
  { at: 0.07, length: 0.1, dull, volume: volume * 0.5, rings: true },
]
/**
 * It has no at, which repeat counts as 0. 动感鼓点 sets at on copies of it, and repeat copies again,
 * so this one stays as it is.
 */
const drum: Note = { length: 0.25, pitch: [160, 50], rings: true, volume: 1.4 }
/**
 * With turns of 1.2, the copies at 0.3 and 0.9 come again at 1.5 and 2.1.
 */
const snare: Note = { length: 0.16, rings: true, dull: 0.2, volume: 0.6 }

/** The school's sounds, by group and title. */
export const sounds: Record<string, Record<string, readonly Note[]>> = {
  动物: {
    小狗汪汪: repeat(2, 0.4, [
      { length: 0.18, pitch: [520, 260], tones: reed },
      { length: 0.08, dull: 0.5, volume: 0.6 },
    ]),
    小猫喵喵: [
      { length: 0.3, pitch: [520, 880], tones: [1, 0.7, 0.4, 0.2], rise: 0.08 },
      { at: 0.28, length: 0.5, pitch: [880, 480], tones: [1, 0.6, 0.3], wobble: [6, 0.02], rise: 0.02 },
    ],
    小鸟叽叽: repeat(4, 0.22, [
      { length: 0.07, pitch: [2600, 3900] },
      { at: 0.08, length: 0.08, pitch: [3900, 2900] },
    ]),
    小鸭嘎嘎: repeat(3, 0.3, [{ length: 0.17, pitch: [330, 260], tones: box, wobble: [70, 0.25] }]),
    奶牛哞哞: [{ length: 1.4, pitch: [130, 105], tones: reed, wobble: [5, 0.02], rise: 0.25 }],
    青蛙呱呱: repeat(2, 0.55, repeat(9, 0.035, [{ length: 0.035, pitch: [420, 240], tones: reed }])),
    蟋蟀夜唱: repeat(4, 0.4, repeat(4, 0.05, [{ length: 0.04, pitch: 4300 }])),
  },
  音乐: {
    小星星: melody(0.3, [0, 0, 7, 7, 9, 9, 7, null, 5, 5, 4, 4, 2, 2, 0], { tones: chime }),
    欢快前奏: melody(0.14, [0, 4, 7, 12, 7, 12, 16, null, 12, 16, 19, 24], { tones: box }),
    胜利号角: melody(0.17, [0, 0, 0, 5, null, 9, 5, 9, 12, null, 12], { tones: reed, rings: false }),
    摇篮曲: melody(0.42, [4, 4, 7, null, 4, 4, 7, null, 4, 7, 12, 11, 9], { tones: flute }),
    木琴音阶: melody(0.18, [0, 2, 4, 5, 7, 9, 11, 12], { tones: [1, 0, 0, 0.4], length: 0.3 }),
    动感鼓点: repeat(2, 1.2, [
      drum,
      { ...snare, at: 0.3 },
      { ...drum, at: 0.6 },
      { ...drum, at: 0.75 },
      { ...snare, at: 0.9 },
    ]),
  },
  脚步: {
    走路: repeat(4, 0.5, step(0.85)),
    跑步: repeat(8, 0.24, step(0.8)),
    踩雪地: repeat(4, 0.55, repeat(5, 0.035, [{ length: 0.05, dull: 0.3, rings: true }])),
    踩水坑: repeat(3, 0.55, [
      { length: 0.3, dull: 0.6, rings: true },
      { at: 0.05, length: 0.12, pitch: [400, 1100], volume: 0.5 },
      { at: 0.15, length: 0.1, pitch: [600, 1500], volume: 0.4 },
    ]),
    马蹄声: repeat(4, 0.55, [
      { length: 0.07, pitch: [900, 500], rings: true },
      { at: 0.14, length: 0.07, pitch: [1100, 600], rings: true },
      { at: 0.28, length: 0.07, pitch: [800, 450], rings: true },
    ]),
  },
  游戏: {
    吃金币: [
      { length: 0.09, pitch: 988, tones: box },
      { at: 0.08, length: 0.5, pitch: 1319, tones: box, rings: true },
    ],
    跳跃: [{ length: 0.3, pitch: [260, 780], tones: box }],
    得分: melody(0.09, [12, 16, 19, 24], { tones: box }),
    过关: melody(0.13, [7, 12, 16, 19, null, 16, 19], { tones: box, length: 0.3 }),
    失败: melody(0.28, [7, 6, 5, 4], { tones: reed, wobble: [6, 0.015], rings: false }),
    激光: repeat(2, 0.25, [{ length: 0.22, pitch: [2400, 180], tones: reed }]),
    爆炸: [
      { length: 1.3, dull: 0.93, rings: true, volume: 1.5 },
      { length: 0.5, pitch: [110, 35], rings: true },
    ],
  },
  铃声: {
    门铃: [
      { length: 0.9, pitch: 659, tones: chime, rings: true },
      { at: 0.5, length: 1.2, pitch: 523, tones: chime, rings: true },
    ],
    上课铃: repeat(24, 0.06, [{ length: 0.09, pitch: 1760, tones: chime, rings: true }]),
    自行车铃: repeat(2, 0.35, repeat(4, 0.05, [{ length: 0.4, pitch: 2350, tones: chime, rings: true }])),
    闹钟: repeat(3, 0.6, repeat(4, 0.1, [{ length: 0.06, pitch: 2000, tones: box }])),
    钟楼: repeat(2, 1.5, [
      { length: 2.2, pitch: 196, tones: [1, 0.6, 0.5, 0.25, 0.3], rings: true },
      { length: 1.5, pitch: 233, volume: 0.4, rings: true },
    ]),
  },
}

/** These are kept as MP3 files. */
export const compressed = ['小星星', '摇篮曲']
