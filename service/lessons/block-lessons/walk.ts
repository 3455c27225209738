/*
 * Describes a first lesson in which a cat learns to walk, and shows the different kinds of
 * question side by side. The exported project serves both the task and the first homework, so a
 * change to it reaches both. The second homework uses the bare cat with another backdrop.
 */
import { block, icon, task } from '../lesson-questions'
import type { SampleProject, SampleSprite } from '../sample-project'
import type { BlockLesson } from './block-lesson'

/**
 * It carries no scripts. The exported project adds a single one that holds just the flag block, so
 * a click on the flag moves nothing until the child hangs blocks below it.
 */
const cat: SampleSprite = { name: '小猫', drawing: 'cat-face', x: -300, y: -120 }

/** A cat on a meadow with a house. */
export const walk: SampleProject = {
  backdrop: '草地',
  sprites: [{ ...cat, scripts: [[['event_whenflagclicked']]] }],
}

/**
 * Answers take the shape that their type needs. Choices point into options from 0, so which: 1 is
 * the block that moves, and 0 and 2 are the bird and the bee. The blank expects 30, from 3 moves
 * of 10 steps. Matching pairs hold both halves of a right answer together. ZHUGUANDANXUAN has
 * options but no choices, since no destination is the right one. A video_url is spread onto an
 * option beside its picture, and it may sit on a wrong one, as with the sound block.
 */
export const walkLesson: BlockLesson = {
  title: '小猫学走路',
  subtitle: '让小猫听话地走到终点',
  blocks: '移动、滑行',
  // One of every kind.
  questions: [
    [
      2,
      {
        type: 'DANXUAN',
        content: { question: '小猫要往前走，该用哪一块<b>积木</b>呢？' },
        answer: {
          options: [
            block('外观', '说你好'),
            block('运动', '移动10步'),
            { ...block('声音', '播放声音喵'), video_url: '/media/lesson.mp4' },
          ],
          choices: [{ which: 1 }],
        },
      },
    ],
    [
      4,
      {
        type: 'DUOXUAN',
        content: { question: '哪些小动物会<b>飞</b>？' },
        answer: {
          options: [icon('bird'), icon('rabbit-face'), icon('honeybee'), icon('turtle')],
          choices: [{ which: 0 }, { which: 2 }],
        },
      },
    ],
    [
      6,
      {
        type: 'TIANKONG',
        content: { question: '小猫一次移动 10 步，移动 3 次，一共走了___步。' },
        answer: { choices: [{ text: 30 }] },
      },
    ],
    [
      8,
      {
        type: 'LIANXIAN',
        content: { question: '小动物们饿了，它们都爱吃什么？' },
        answer: {
          matching: [
            { main: icon('rabbit-face'), sub: icon('carrot') },
            { main: icon('monkey-face'), sub: icon('banana') },
            { main: icon('dog-face'), sub: icon('bone') },
          ],
        },
      },
    ],
    [10, { type: 'SIKAO', time_limit: 10, tip: task('如果小猫碰到了墙，', '会怎么样呢？') }],
    [
      12,
      {
        type: 'ZHUGUANDANXUAN',
        content: { question: '你想带小猫去哪里玩？' },
        answer: {
          options: [
            { ...icon('evergreen-tree'), video_url: '/media/orchard/lesson.mp4' },
            { ...icon('beach-with-umbrella'), video_url: '/media/sea/lesson.mp4' },
            { ...icon('rocket'), video_url: '/media/space/lesson.mp4' },
          ],
        },
      },
    ],
    [14, { type: 'DONGSHOU', tip: task('跟着老师动手练一练') }],
    [16, { type: 'FREESTYLE', tip: task('点击绿旗，', '让小猫走到舞台的右边') }],
    [
      18,
      {
        type: 'ZHUGUAN',
        content: { question: '说一说：小猫到家以后，还会做些什么呢？' },
        tip: icon('cat-face'),
      },
    ],
  ],
  task: { name: '小猫学走路', file: 'walk', project: walk, guide: '点一下绿旗，小猫就出发。' },
  homeworks: [
    {
      name: '送小猫回家',
      file: 'walk',
      project: walk,
      steps: ['让小猫走到', '房子的门口'],
      remark: ['小猫稳稳地走到了家门口，真棒！', '再想一想：它到家以后，会说一句什么话呢？'],
    },
    {
      name: '小猫去散步',
      file: 'stroll',
      project: {
        backdrop: '公园',
        sprites: [{ name: '大树', drawing: 'deciduous-tree', x: 310, y: -30, size: 200 }, cat],
      },
      steps: ['让小猫走到大树，', '再走回来'],
      remark: ['小猫走到大树又走了回来，一步也没有走错！', '试试让它走得慢一点，像真的在散步。'],
    },
  ],
  skills: [
    { name: '移动和滑行', type: 'programming', score: 5, remark: '会让角色走到指定的地方。' },
    { name: '顺序', type: 'logic', score: 4, remark: '知道积木从上到下一块一块地执行。' },
  ],
}
