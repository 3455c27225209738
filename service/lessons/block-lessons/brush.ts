/*
 * Holds the lesson on drawing with the pen: film questions at 3, 7, 11 and 15 seconds, a square to
 * finish in class, two flowers as homework and the skills for the report. The projects share one
 * brush sprite, and their scripts open with the same preparation.
 */
import { block, icon, task } from '../lesson-questions'
import type { SampleProject, SampleSprite } from '../sample-project'
import type { Script } from '../scripts'
import type { BlockLesson } from './block-lesson'

/** Lines come out of its tip. */
const brush: SampleSprite = {
  name: '画笔',
  drawing: 'paintbrush',
  centre: [17, 136],
  turns: "don't rotate",
  x: 0,
  y: 0,
}

/**
 * Callers pass the same x and y here and to begins, so the brush already stands where the green
 * flag sends it. The paper is cleared after that move, so a pen still down from an earlier run
 * leaves no stray line.
 */
const drawing = (x: number, y: number, ...scripts: Script[]): SampleProject => ({
  backdrop: '画纸',
  sprites: [{ ...brush, x, y, scripts }],
})

/** On clean paper, from the place where the brush began. */
const begins = (x: number, y: number, size: number): Script => [
  ['event_whenflagclicked'],
  ['motion_gotoxy', { X: x, Y: y }],
  ['pen_clear'],
  ['pen_setPenSizeTo', { SIZE: size }],
  ['pen_penDown'],
]

/**
 * Out 140 steps, back to the middle, then a turn. Five turns of 72 degrees make 360, so five
 * petals close the flower.
 */
const petal: Script = [
  ['motion_movesteps', { STEPS: 140 }],
  ['motion_movesteps', { STEPS: -140 }],
  ['motion_turnright', { DEGREES: 72 }],
]

/**
 * Choices count from 0, so which: 1 is the second block. The task draws one side, from x -120 to
 * 120, and the other three are the student's. The first homework likewise starts with one petal of
 * five, the second with the whole flower but no change of colour.
 */
export const brushLesson: BlockLesson = {
  title: '魔法画笔',
  subtitle: '画出会转圈的花朵',
  blocks: '落笔、重复执行…次',
  questions: [
    [
      3,
      {
        type: 'DANXUAN',
        content: { question: '画笔走过的地方要留下<b>颜色</b>，先要做什么？' },
        answer: {
          options: [block('画笔', '抬笔'), block('画笔', '落笔'), block('画笔', '全部擦除')],
          choices: [{ which: 1 }],
        },
      },
    ],
    [
      7,
      {
        type: 'TIANKONG',
        content: { question: '一朵花有 5 片花瓣，“画一片花瓣”要重复执行___次。' },
        answer: { choices: [{ text: 5 }] },
      },
    ],
    [
      11,
      {
        type: 'ZHUGUANDANXUAN',
        content: { question: '有了魔法画笔，你最想画什么？' },
        answer: { options: [icon('sunflower'), icon('rainbow'), icon('snowflake')] },
      },
    ],
    [15, { type: 'FREESTYLE', tip: task('画笔只画了一条边，', '教它画完就向右转，', '重复四次画出正方形') }],
  ],
  task: {
    name: '画正方形',
    file: 'square',
    project: drawing(-120, 120, [...begins(-120, 120, 10), ['motion_movesteps', { STEPS: 240 }]]),
    guide: '点一下绿旗，看画笔画画。',
  },
  homeworks: [
    {
      name: '画一朵花',
      file: 'petal',
      project: drawing(0, 0, [...begins(0, 0, 50), ...petal]),
      steps: ['用画笔画出', '五片花瓣'],
      remark: ['五片花瓣一样大，围成了一朵漂亮的花！', '再想一想：八片花瓣该怎么画呢？'],
    },
    {
      name: '会转圈的花',
      file: 'flower',
      project: drawing(0, 0, [...begins(0, 0, 50), ['control_repeat', { TIMES: 5, SUBSTACK: petal }]]),
      steps: ['每画一片花瓣', '就换一种颜色'],
      remark: ['每片花瓣都有自己的颜色，像彩虹一样！', '试试再画一朵小一点的花。'],
    },
  ],
  skills: [
    { name: '重复执行', type: 'programming', score: 5, remark: '会用重复代替一样的积木。' },
    { name: '角度', type: 'math', score: 3, remark: '知道转几次会回到原来的方向。' },
  ],
}
