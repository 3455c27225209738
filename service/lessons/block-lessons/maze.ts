/*
 * Describes a maze lesson in which arrow keys move a cat towards a star. Each key script moves
 * first, then tests for the wall colour and takes the same step back if it is touched. The
 * projects differ in how many of these scripts the cat already has, so what is absent is the
 * child's work. Cat and star are shared sprites whose places a project may override by spreading
 * them.
 */
import { block, task } from '../lesson-questions'
import type { SampleSprite } from '../sample-project'
import type { Script } from '../scripts'
import { wallColour } from '../stage-pictures'
import type { BlockLesson } from './block-lesson'

/**
 * It has no scripts of its own, so a project that uses it as it stands has a cat that ignores the
 * keys.
 */
const cat: SampleSprite = { name: '小猫', drawing: 'cat-face', x: -390, y: 270, size: 50 }
const star: SampleSprite = { name: '星星', drawing: 'star', x: 0, y: 0, size: 50 }

/** A step, and back again if that was into a wall. */
const aside = (key: string, steps: number): Script => [
  ['event_whenkeypressed', { KEY_OPTION: `${key} arrow` }],
  ['motion_changexby', { DX: steps }],
  [
    'control_if',
    {
      CONDITION: ['sensing_touchingcolor', { COLOR: wallColour }],
      SUBSTACK: [['motion_changexby', { DX: -steps }]],
    },
  ],
]
/**
 * The sign of steps gives the direction, and the undo negates it. For down with -20 the cat goes
 * from y 270 to 250 and, at a wall, by +20 to 270 again. The test must come after the move, since
 * it looks at where the cat stands now.
 */
const upOrDown = (key: string, steps: number): Script => [
  ['event_whenkeypressed', { KEY_OPTION: `${key} arrow` }],
  ['motion_changeyby', { DY: steps }],
  [
    'control_if',
    {
      CONDITION: ['sensing_touchingcolor', { COLOR: wallColour }],
      SUBSTACK: [['motion_changeyby', { DY: -steps }]],
    },
  ],
]

/**
 * The task knows only right and left, the small maze has no key scripts, and the last homework has
 * all four. There the child paints the walls, and the scripts react to wallColour alone, hence the
 * step that asks for blue.
 */
export const mazeLesson: BlockLesson = {
  title: '勇闯迷宫',
  subtitle: '用方向键走出迷宫',
  blocks: '如果…那么、碰到颜色',
  questions: [
    [
      3,
      {
        type: 'DANXUAN',
        content: { question: '墙的颜色和路不一样。哪一块积木能发现小猫<b>撞墙</b>了？' },
        answer: {
          options: [block('侦测', '碰到颜色？'), block('运动', '移动50步'), block('外观', '说哎呀')],
          choices: [{ which: 0 }],
        },
      },
    ],
    [
      7,
      {
        type: 'TIANKONG',
        content: { question: '小猫向右走了 20 步，撞到墙，又退回 20 步。它离出发的地方有___步。' },
        answer: { choices: [{ text: 0 }] },
      },
    ],
    [11, { type: 'SIKAO', time_limit: 10, tip: task('如果前面是墙，', '那么小猫该怎么办？') }],
    [15, { type: 'FREESTYLE', tip: task('小猫只会向左向右走，', '教它向上向下走，', '带它找到星星') }],
  ],
  task: {
    name: '小猫走迷宫',
    file: 'maze',
    project: {
      backdrop: '迷宫',
      sprites: [
        { ...star, x: 390, y: -270 },
        { ...cat, scripts: [aside('right', 20), aside('left', -20)] },
      ],
    },
    guide: '点一下绿旗，再用方向键带小猫找到星星。',
  },
  homeworks: [
    {
      name: '走出小迷宫',
      file: 'small-maze',
      project: {
        backdrop: '小迷宫',
        sprites: [
          { ...star, x: 430, y: -170 },
          { ...cat, x: -310, y: 170 },
        ],
      },
      steps: ['教小猫听懂方向键，', '再点击绿旗，', '带它走出去'],
      remark: ['小猫顺利地走出了迷宫，你真勇敢！', '再想一想：怎样让它撞到墙就退回来？'],
    },
    {
      name: '我的新迷宫',
      file: 'own-maze',
      project: {
        backdrop: '空地',
        sprites: [
          { ...star, x: 390, y: -270 },
          {
            ...cat,
            scripts: [aside('right', 20), aside('left', -20), upOrDown('up', 20), upOrDown('down', -20)],
          },
        ],
      },
      steps: ['在背景上用蓝色', '画一个迷宫，', '请家人来走'],
      remark: ['你画的迷宫弯弯曲曲，老师差一点走不出来！', '试试给走到星星的人说一句祝贺的话。'],
    },
  ],
  skills: [
    { name: '条件', type: 'logic', score: 5, remark: '会用“如果…那么”让角色自己做决定。' },
    { name: '碰到颜色', type: 'programming', score: 4, remark: '会让角色发现墙的颜色。' },
  ],
}
