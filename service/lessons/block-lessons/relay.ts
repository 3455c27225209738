/*
 * Describes a relay race lesson in which one runner's arrival sets off the next by a broadcast.
 * Sprites are put on their starting places when the flag is clicked, and glides move them along
 * one line. The task and homeworks range from no scripts at all to a race that is wired up to its
 * second runner.
 */
import { block, task } from '../lesson-questions'
import type { SampleSprite } from '../sample-project'
import type { Script, ScriptBlock } from '../scripts'
import type { BlockLesson } from './block-lesson'

const cat: SampleSprite = { name: '小猫', drawing: 'cat-face', x: -390, y: -190, size: 80 }
const dog: SampleSprite = { name: '小狗', drawing: 'dog-face', x: -40, y: -190, size: 80 }

/**
 * Puts the sprite back where it began, so that the race can be run again. It reads the place from
 * its argument, not from the sprite that the script ends up in.
 */
const starts = ({ x, y }: SampleSprite): Script => [
  ['event_whenflagclicked'],
  ['motion_gotoxy', { X: x, Y: y }],
]
/**
 * The y is the cat's for every runner. The dog has the same -190, and if the two differed, it
 * would leave its line while running.
 */
const runsTo = (x: number): ScriptBlock => ['motion_glidesecstoxy', { SECS: 2, X: x, Y: cat.y }]

/**
 * In the last homework the dog's new x of -130 stands both in the sprite and in the call of
 * starts, or the flag would send it back to -40. A glide ends before the next block runs, so a
 * broadcast behind it goes out on arrival. The dog announces the third runner, but no sprite
 * listens for that message yet: the child adds one. Message names must be spelt alike in sender,
 * receiver and messages.
 */
export const relayLesson: BlockLesson = {
  title: '接力赛跑',
  subtitle: '用消息传递接力棒',
  blocks: '广播、当接收到',
  questions: [
    [
      3,
      {
        type: 'DANXUAN',
        content: { question: '小猫跑到了，怎样<b>告诉</b>小狗该出发了？' },
        answer: {
          options: [block('事件', '当绿旗被点击'), block('运动', '移动50步'), block('消息', '广播出发')],
          choices: [{ which: 2 }],
        },
      },
    ],
    [
      7,
      {
        type: 'LIANXIAN',
        content: { question: '谁会听到哪一条消息？连一连！' },
        answer: {
          matching: ['出发', '加油', '停下'].map(message => ({
            main: block('消息', `广播${message}`),
            sub: block('事件', `当接收到${message}`),
          })),
        },
      },
    ],
    [11, { type: 'DONGSHOU', tip: task('跟着老师练一练：', '广播一条消息') }],
    [15, { type: 'FREESTYLE', tip: task('小猫跑到了就广播，', '小狗接收到就出发') }],
  ],
  task: {
    name: '小猫和小狗接力',
    file: 'relay',
    project: {
      backdrop: '跑道',
      sprites: [
        { ...dog, scripts: [starts(dog)] },
        { ...cat, scripts: [[...starts(cat), runsTo(-160)]] },
      ],
    },
    guide: '点一下绿旗，比赛就开始。',
  },
  homeworks: [
    {
      name: '传递接力棒',
      file: 'baton',
      project: { backdrop: '跑道', sprites: [dog, cat] },
      steps: ['小猫跑到了，', '再让小狗出发'],
      remark: ['小狗等到小猫才出发，接力棒传得又快又稳！', '再想一想：怎样让小狗跑到终点就欢呼？'],
    },
    {
      name: '三人接力赛',
      file: 'three-runners',
      project: {
        backdrop: '跑道',
        sprites: [
          {
            ...dog,
            x: -130,
            scripts: [
              starts({ ...dog, x: -130 }),
              [
                ['event_whenbroadcastreceived', { BROADCAST_OPTION: '第二棒出发' }],
                runsTo(40),
                ['event_broadcast', { BROADCAST_INPUT: '第三棒出发' }],
              ],
            ],
          },
          {
            ...cat,
            scripts: [[...starts(cat), runsTo(-250), ['event_broadcast', { BROADCAST_INPUT: '第二棒出发' }]]],
          },
        ],
        messages: ['第二棒出发', '第三棒出发'],
      },
      steps: ['再请一位', '小伙伴加入'],
      remark: ['三位小伙伴一棒接一棒，配合得真好！', '试试给他们加上加油的声音。'],
    },
  ],
  skills: [
    { name: '广播', type: 'programming', score: 5, remark: '会让角色用消息互相通知。' },
    { name: '先后', type: 'logic', score: 4, remark: '知道谁先做，谁后做。' },
  ],
}
