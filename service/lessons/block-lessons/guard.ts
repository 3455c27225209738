/*
 * Holds the lesson on cloning: film questions, a class task in which a copy of the cat glides to
 * the star, two homeworks and the skills for the report. Its projects vary two shared sprites by
 * spreading them and overriding place, size, centre or scripts.
 */
import { block, task } from '../lesson-questions'
import type { SampleSprite } from '../sample-project'
import { schoolStar } from '../stage-pictures'
import type { BlockLesson } from './block-lesson'

/**
 * The place at the lower left serves the class task. Both homeworks move the cat to the middle.
 */
const cat: SampleSprite = { name: '小猫', drawing: 'cat-face', x: -280, y: -100 }
/**
 * The same constant is the name and the key of the drawing, so the two cannot drift apart.
 */
const star: SampleSprite = { name: schoolStar, drawing: schoolStar, x: 0, y: 0, size: 130 }

/**
 * Three clones and the cat itself make the 4 of the second question. The homework projects bring
 * only what a clone does once it starts; making the clones is left to the student. In the last one
 * each pass turns a copy by 1 degree around its far-off centre, so 360 passes make a round, and
 * copies made 90 passes apart stay a quarter circle apart.
 */
export const guardLesson: BlockLesson = {
  title: '米优星守护战',
  subtitle: '分身术保护米优星',
  blocks: '克隆、当作为克隆体启动时',
  questions: [
    [
      3,
      {
        type: 'DANXUAN',
        content: { question: '小猫要变出一个<b>分身</b>，该用哪一块积木？' },
        answer: {
          options: [block('控制', '克隆自己'), block('外观', '隐藏'), block('控制', '等待1秒')],
          choices: [{ which: 0 }],
        },
      },
    ],
    [
      7,
      {
        type: 'TIANKONG',
        content: { question: '小猫把自己克隆了 3 次，现在舞台上一共有___只小猫。' },
        answer: { choices: [{ text: 4 }] },
      },
    ],
    [
      11,
      {
        type: 'ZHUGUAN',
        content: { question: '说一说：要是你有一个分身，你想请它做什么？' },
        tip: task('要是你有一个分身……'),
      },
    ],
    [15, { type: 'FREESTYLE', tip: task('克隆小猫，', '让分身滑到米优星身边') }],
  ],
  task: {
    name: '保护米优星',
    file: 'guard',
    // Who glides to the star stops beside it.
    project: { backdrop: '夜空', sprites: [{ ...star, centre: [-40, 80], x: 70, y: 60 }, cat] },
    guide: '点一下绿旗，分身就去保护米优星。',
  },
  homeworks: [
    {
      name: '变出分身',
      file: 'copies',
      project: {
        backdrop: '夜空',
        sprites: [
          {
            ...cat,
            x: 0,
            y: 0,
            // They would hide behind the cat.
            scripts: [[['control_start_as_clone'], ['motion_glideto', { SECS: 1, TO: '_random_' }]]],
          },
        ],
      },
      steps: ['点击绿旗，', '再点一下小猫，', '变出一个分身'],
      remark: ['一点就多一只小猫，你的分身术真厉害！', '再想一想：怎样让分身过一会儿就消失？'],
    },
    {
      name: '守护米优星',
      file: 'circle',
      project: {
        backdrop: '夜空',
        sprites: [
          star,
          {
            ...cat,
            // Its copies turn round the star. If it did so itself, they would hide behind it all the way.
            centre: [80, 420],
            x: 0,
            y: 0,
            size: 60,
            scripts: [
              [
                ['control_start_as_clone'],
                ['control_forever', { SUBSTACK: [['motion_turnright', { DEGREES: 1 }]] }],
              ],
            ],
          },
        ],
      },
      steps: ['让分身一个接一个', '围着米优星转圈'],
      remark: ['分身们围成一圈，谁也碰不到米优星！', '试试让一半的分身往另一边转。'],
    },
  ],
  skills: [
    { name: '克隆', type: 'programming', score: 5, remark: '会让一个角色变成很多个。' },
    { name: '数一数', type: 'math', score: 4, remark: '知道克隆几次会有几个角色。' },
  ],
}
