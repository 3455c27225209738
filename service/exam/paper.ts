/*
 * Builds the exam's questions from two small helpers, one for text and one for options that are
 * pictures, and numbers them by their place in the list. Inserting or moving a question therefore
 * renumbers those after it, and the exam area takes its expected number of answers from the same
 * list.
 */
import type { ExamQuestion } from '#common/school/exam'

/**
 * Picture names given here are complete, with their ending, whereas the helper below adds ".svg"
 * itself.
 */
const text = (value: string, ...img: string[]) => ({ rich_text: [{ type: 'text', value }], img })
const pictures = (...names: string[]) => names.map(name => ({ rich_text: [], img: [`${name}.svg`] }))

/**
 * Answers are positions in options, counted from 0: [0, 2] means the first and the third.
 * Reordering options means changing answer too. A "danxuan" has one position, a "duoxuan" several.
 */
const questions: Omit<ExamQuestion, 'sort_num'>[] = [
  {
    type: 'danxuan',
    title: text('按下绿旗，小猫就开始走路。脚本的第一块积木是哪一块？'),
    options: pictures('积木 事件 当绿旗被点击', '积木 运动 移动10步', '积木 外观 下一个造型'),
    answer: [0],
  },
  {
    type: 'danxuan',
    title: text('小猫要一直走下去，“移动10步”应该放进哪块积木里？'),
    options: pictures('积木 控制 等待1秒', '积木 控制 一直重复执行', '积木 控制 停止全部脚本'),
    answer: [1],
  },
  {
    type: 'duoxuan',
    title: text('哪些积木会改变小猫的<b>位置</b>？'),
    options: pictures(
      '积木 运动 移动10步',
      '积木 外观 下一个造型',
      '积木 运动 移到随机位置',
      '积木 声音 播放声音喵',
    ),
    answer: [0, 2],
  },
  {
    type: 'danxuan',
    title: text('舞台正中间的坐标是多少？'),
    options: ['x: 0，y: 0', 'x: 240，y: 180', 'x: 100，y: 100'].map(option => text(option)),
    answer: [0],
  },
  {
    type: 'danxuan',
    title: text('下面哪一个是这只小动物？', '图标 rabbit-face.svg'),
    options: ['小猫', '小兔', '小狗'].map(option => text(option)),
    answer: [1],
  },
  {
    type: 'danxuan',
    title: text('小猫向右转90度，再向右转90度，它现在面向哪里？（一开始面向右边）'),
    options: ['上', '下', '左', '右'].map(option => text(option)),
    answer: [2],
  },
  {
    type: 'duoxuan',
    title: text('哪些积木能让小猫“说话”或者发出声音？'),
    options: pictures('积木 外观 说你好', '积木 运动 右转15度', '积木 声音 播放声音喵'),
    answer: [0, 2],
  },
  {
    type: 'danxuan',
    title: text('“重复执行10次”里面放着“移动10步”，小猫一共走多少步？'),
    options: ['10步', '20步', '100步'].map(option => text(option)),
    answer: [2],
  },
  {
    type: 'danxuan',
    title: text('想让小猫换一件“衣服”，应该打开哪一页？'),
    options: ['代码', '造型', '声音'].map(option => text(option)),
    answer: [1],
  },
]

/** Nine questions about what the first level teaches. */
export const paper: ExamQuestion[] = questions.map((question, index) => ({
  sort_num: index + 1,
  ...question,
}))
