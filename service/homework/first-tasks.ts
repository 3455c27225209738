import { pythonHomework } from '../lessons/python-lesson'
import { questionPicture } from '../lessons/question-pictures'
import { sampleAddress } from '../lessons/sample-project'
import { coverAddress, filmAddress } from '../media/covers'
import type { Task } from './records'

/** Name and steps of what the first series gives to do, two for each lesson. */
const tasks: [name: string, ...steps: string[]][][] = [
  [
    ['送小猫回家', '让小猫走到', '房子的门口'],
    ['小猫去散步', '让小猫走过去，', '再走回来'],
  ],
  [
    ['飞船起飞', '按下空格键，', '飞船就升空'],
    ['躲开陨石', '让陨石从天上', '不停地落下'],
  ],
  [
    ['小鱼唱歌', '点一下小鱼，', '它就唱一句'],
    ['海底合唱', '请三条小鱼', '一起来唱歌'],
  ],
  [
    ['走出小迷宫', '用方向键', '带小猫走出去'],
    ['我的新迷宫', '画一个迷宫，', '请家人来走'],
  ],
  [
    ['接住苹果', '让篮子跟着', '鼠标移动'],
    ['一共接了几个', '用变量数一数', '接到的水果'],
  ],
  [
    ['画一朵花', '用画笔画出', '五片花瓣'],
    ['会转圈的花', '每画一片花瓣', '就换一种颜色'],
  ],
  [
    ['传递接力棒', '小猫跑到了，', '再让小狗出发'],
    ['三人接力赛', '再请一位', '小伙伴加入'],
  ],
  [
    ['变出分身', '点一下小猫，', '变出一个分身'],
    ['守护米优星', '让分身围着', '米优星转圈'],
  ],
]

/** The first one of each lesson has a video that explains it. */
export const firstTasks = (): Task[] => [
  ...tasks.flatMap((pair, lesson) =>
    pair.map(([name, ...steps], index): Task => {
      const id = 801 + lesson * 2 + index
      return {
        id,
        course: 101 + lesson,
        name,
        description: steps.join(''),
        op_intro: steps.join(''),
        prompt: questionPicture('任务', ...steps),
        scratch_url: sampleAddress(name, 'walk'),
        cover_url: coverAddress('homework', id, name),
        ...(index === 0 && { video_url: filmAddress(name) }),
      }
    }),
  ),
  pythonHomework,
]
