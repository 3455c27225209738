/*
 * Describes a lesson on counting caught fruit, with its questions, a task project and two
 * homeworks. Small script builders nest into each other: the jump to the top sits inside a touch
 * check, the check sits inside a falling loop, and the loop becomes the one script of a fruit
 * sprite. The basket is a plain sprite that gets its mouse script only in the projects that spread
 * it with one.
 */
import { block, icon, task } from '../lesson-questions'
import type { SampleSprite } from '../sample-project'
import type { Script, ScriptBlock } from '../scripts'
import type { BlockLesson } from './block-lesson'

const basket: SampleSprite = { name: '篮子', drawing: 'basket', x: 0, y: -250 }
const follows: Script = [
  ['event_whenflagclicked'],
  ['control_forever', { SUBSTACK: [['motion_goto', { TO: '_mouse_' }]] }],
]

/**
 * The x is drawn anew on each jump, while 290 equals the y at which a fruit sprite begins, so a
 * returning fruit falls the whole way again.
 */
const toTheTop: ScriptBlock = ['motion_gotoxy', { X: ['operator_random', { FROM: -400, TO: 400 }], Y: 290 }]
/**
 * The name must be that of a sprite in the same project, or the special target _edge_.
 */
const backFrom = (what: string): ScriptBlock => [
  'control_if',
  { CONDITION: ['sensing_touchingobject', { TOUCHINGOBJECTMENU: what }], SUBSTACK: [toTheTop] },
]
/** The child says from what. Without the way back, a fruit would count as long as it touches the basket. */
const backFromWhat: ScriptBlock = ['control_if', { SUBSTACK: [toTheTop] }]
/** Falls again and again. */
const falls = (steps: number, caught: ScriptBlock = backFrom(basket.name)): Script => [
  ['event_whenflagclicked'],
  ['control_forever', { SUBSTACK: [['motion_changeyby', { DY: -steps }], backFrom('_edge_'), caught] }],
]

/**
 * Every fruit begins at the top, so only x keeps several apart. With falls(8) ten passes of the
 * loop lower it from 290 to 210.
 */
const fruit = (name: string, drawing: string, x: number, script: Script): SampleSprite => ({
  name,
  drawing,
  x,
  y: 290,
  size: 50,
  scripts: [script],
})

/**
 * The numbers in which count from 0, so which: 2 is the third option, the one that adds 1. In the
 * task the apple's second check has no condition, which the child fills in. The homework catch
 * leaves the basket without a script, and count has a variable at 0 that none of its scripts
 * changes.
 */
export const harvestLesson: BlockLesson = {
  title: '水果大丰收',
  subtitle: '接住天上掉下来的水果',
  blocks: '变量、碰到',
  questions: [
    [
      3,
      {
        type: 'DANXUAN',
        content: { question: '接到一个苹果，就<b>多得一分</b>。该用哪一块积木呢？' },
        answer: {
          options: [
            block('数据', '将分数设为0'),
            block('运动', '将x坐标增加10'),
            block('数据', '将分数增加1'),
          ],
          choices: [{ which: 2 }],
        },
      },
    ],
    [
      7,
      {
        type: 'TIANKONG',
        content: { question: '分数是 3，篮子又接到了 2 个苹果，现在分数是___。' },
        answer: { choices: [{ text: 5 }] },
      },
    ],
    [
      11,
      {
        type: 'DUOXUAN',
        content: { question: '<b>如果</b>碰到水果，<b>那么</b>加一分。碰到哪些会加分？' },
        answer: {
          options: [icon('red-apple'), icon('rock'), icon('pear'), icon('honeybee')],
          choices: [{ which: 0 }, { which: 2 }],
        },
      },
    ],
    [15, { type: 'FREESTYLE', tip: task('如果苹果碰到篮子，', '那么分数增加1') }],
  ],
  task: {
    name: '接苹果',
    file: 'apple',
    project: {
      backdrop: '果园',
      sprites: [{ ...basket, scripts: [follows] }, fruit('苹果', 'red-apple', 0, falls(8, backFromWhat))],
      variables: { 分数: 0 },
    },
    guide: '用鼠标移动篮子，接住苹果。',
  },
  homeworks: [
    {
      name: '接住苹果',
      file: 'catch',
      project: {
        backdrop: '果园',
        sprites: [fruit('苹果', 'red-apple', -200, falls(8)), basket],
      },
      steps: ['让篮子跟着', '鼠标移动'],
      remark: ['篮子紧紧跟着鼠标，一个苹果也没有漏掉！', '再想一想：怎样让苹果落得更快呢？'],
    },
    {
      name: '一共接了几个',
      file: 'count',
      project: {
        backdrop: '果园',
        sprites: [
          { ...basket, scripts: [follows] },
          fruit('苹果', 'red-apple', -280, falls(8)),
          fruit('橘子', 'tangerine', 0, falls(6)),
          fruit('梨', 'pear', 280, falls(10)),
        ],
        variables: { 水果: 0 },
      },
      steps: ['用变量数一数', '接到的水果'],
      remark: ['接到几个水果，变量就数到几，数得真准！', '试试让大家比一比，谁先接到十个。'],
    },
  ],
  skills: [
    { name: '变量', type: 'programming', score: 5, remark: '会用变量记住分数。' },
    { name: '加法', type: 'math', score: 4, remark: '知道每接到一个就多一分。' },
  ],
}
