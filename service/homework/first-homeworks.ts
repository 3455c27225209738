/*
 * Builds the starting homework records: a single one, spread from the Python lesson's homework.
 */
import { pythonHomework } from '../lessons/python-lesson'
import { questionPicture } from '../lessons/question-pictures'
import type { HomeworkRecord } from './area'

/**
 * What follows the spread wins over fields of the same name.
 */
export const firstHomeworks = (): HomeworkRecord[] => [
  {
    ...pythonHomework,
    description: '给密码锁装上警报',
    op_intro:
      '1. 运行程序，试试密码 1234。\n2. 输错的时候，让电脑说“密码不对”。\n3. 挑战：输错三次，就响起警报。',
    prompt: questionPicture('任务', '密码输错了，', '让电脑说出来'),
    video_url: '/media/lesson.mp4',
    cover_url: '/lessons/pictures/course-301.svg',
  },
]
