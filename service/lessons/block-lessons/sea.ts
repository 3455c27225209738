/*
 * Describes a lesson about fish that sing when clicked, together with the sounds they carry. Lists
 * of numbers go through melody with one of three tone lists, and the results hang on sprites under
 * a name that a sound block can refer to. The starting project of the first homework and the
 * exported finished one share the same fish and tune, and differ in the script alone.
 */
import { melody } from '../../materials/sounds'
import type { Note } from '../../materials/synth'
import { block, icon, task } from '../lesson-questions'
import type { SampleProject, SampleSprite } from '../sample-project'
import type { Script } from '../scripts'
import type { BlockLesson } from './block-lesson'

const chime = [1, 0.1, 0.4, 0, 0.15, 0.1]
const flute = [1, 0.15, 0.05]
const box = [1, 0, 0.33, 0, 0.2]

/**
 * Each bubble is a short note with a pair of pitches, both of which climb with the index: the
 * first has 380 and 900, the last 620 and 1260. The uneven starts keep them from sounding like a
 * beat, and the last two overlap, as 0.42 + 0.1 is past 0.5.
 */
const bubbles: Note[] = [0, 0.14, 0.24, 0.42, 0.5].map((at, index) => ({
  at,
  length: 0.1,
  pitch: [380 + index * 60, 900 + index * 90],
}))

const fish: SampleSprite = { name: '小鱼', drawing: 'fish', x: 0, y: -20, size: 150 }

/** The same song in three voices. */
const song = (steps: number[], tones: number[]) => ({ 唱歌: melody(0.4, steps, { tones }) })
/**
 * The voices have seven entries each and go through song with the same 0.4, which keeps them
 * together. A change in the length of one list needs the same change in the others.
 */
const choir: SampleSprite[] = [
  { ...fish, x: -280, y: 60, size: 120, sounds: song([12, 12, 19, 19, 21, 21, 19], chime) },
  {
    name: '热带鱼',
    drawing: 'tropical-fish',
    x: 20,
    y: -90,
    size: 120,
    sounds: song([4, 7, 12, 16, 17, 17, 16], flute),
  },
  {
    name: '河豚',
    drawing: 'blowfish',
    x: 300,
    y: 50,
    size: 120,
    sounds: song([0, 0, 4, 0, 5, 5, 0], box),
  },
]

/**
 * The null is the eighth entry, with seven numbers on either side. The first seven are also the
 * first voice of the choir.
 */
const tune = {
  小星星: melody(0.3, [12, 12, 19, 19, 21, 21, 19, null, 17, 17, 16, 16, 14, 14, 12], { tones: chime }),
}
const singer: SampleProject = { backdrop: '海底', sprites: [{ ...fish, sounds: tune }] }

/**
 * SOUND_MENU has to equal the key in tune, as the block finds its sound by that name.
 */
const sings: Script = [['event_whenthisspriteclicked'], ['sound_play', { SOUND_MENU: '小星星' }]]
/** As a child hands it in. */
export const singingFish: SampleProject = {
  backdrop: '海底',
  sprites: [{ ...fish, sounds: tune, scripts: [sings] }],
}

/**
 * The task fish carries two sounds, because the last question lets the child choose between
 * bubbles and singing. It has no script, and neither have the fish of the homeworks.
 */
export const seaLesson: BlockLesson = {
  title: '海底音乐会',
  subtitle: '每条小鱼都会唱歌',
  blocks: '当角色被点击、播放声音',
  questions: [
    [
      3,
      {
        type: 'DANXUAN',
        content: { question: '<b>点一下</b>小鱼，它才唱歌。该从哪一块积木开始呢？' },
        answer: {
          options: [block('事件', '当绿旗被点击'), block('事件', '当角色被点击'), block('运动', '移动50步')],
          choices: [{ which: 1 }],
        },
      },
    ],
    [
      7,
      {
        type: 'LIANXIAN',
        content: { question: '这些积木会让小鱼做什么？连一连！' },
        answer: {
          matching: [
            { main: block('声音', '播放声音'), sub: icon('musical-notes') },
            { main: block('外观', '说你好'), sub: icon('speech-balloon') },
            { main: block('控制', '等待1秒'), sub: icon('alarm-clock') },
          ],
        },
      },
    ],
    [
      11,
      {
        type: 'DUOXUAN',
        content: { question: '音乐会开始啦！哪些东西能发出<b>声音</b>？' },
        answer: {
          options: [icon('trumpet'), icon('spiral-shell'), icon('drum'), icon('coral')],
          choices: [{ which: 0 }, { which: 2 }],
        },
      },
    ],
    [15, { type: 'FREESTYLE', tip: task('点击绿旗，再点小鱼，', '它就吐泡泡或者唱歌') }],
  ],
  task: {
    name: '会唱歌的小鱼',
    file: 'fish',
    project: {
      backdrop: '海底',
      sprites: [
        {
          ...fish,
          sounds: { 吐泡泡: bubbles, 唱歌: melody(0.2, [12, 16, 19, 24, 19, 24], { tones: chime }) },
        },
      ],
    },
    guide: '点一下绿旗，再点小鱼，听听它的声音。',
  },
  homeworks: [
    {
      name: '小鱼唱歌',
      file: 'singer',
      project: singer,
      steps: ['点击绿旗，', '再点一下小鱼，', '它就唱一句'],
      remark: ['小鱼一点就唱，唱得<b>真好听</b>！', '再想一想：怎样让它边唱边游呢？'],
    },
    {
      name: '海底合唱',
      file: 'choir',
      project: { backdrop: '海底', sprites: choir },
      steps: ['请三条小鱼', '一起来唱歌'],
      remark: ['三条小鱼唱得又整齐又好听！', '试试让它们一条接一条地唱。'],
    },
  ],
  skills: [
    { name: '点击事件', type: 'programming', score: 5, remark: '会让角色在被点击的时候做事。' },
    { name: '声音', type: 'ency', score: 4, remark: '知道不同的乐器有不同的声音。' },
  ],
}
