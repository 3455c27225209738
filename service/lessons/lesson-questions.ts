import type { Course, Question } from '#common/school/lesson'
import { questionPicture } from './question-pictures'

export const icon = (name: string) => ({ pic_url: questionPicture('图标', name) })
const block = (category: string, text: string) => ({ pic_url: questionPicture('积木', category, text) })
export const task = (...lines: string[]) => ({ pic_url: questionPicture('任务', ...lines) })

/** One question of every kind, with the second at which the lesson's video asks it. */
const questions: [second: string, Omit<Question, 'id'>][] = [
  [
    '00:02',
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
    '00:04',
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
    '00:06',
    {
      type: 'TIANKONG',
      content: { question: '小猫一次移动 10 步，移动 3 次，一共走了___步。' },
      answer: { choices: [{ text: 30 }] },
    },
  ],
  [
    '00:08',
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
  ['00:10', { type: 'SIKAO', time_limit: 10, tip: task('如果小猫碰到了墙，', '会怎么样呢？') }],
  [
    '00:12',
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
  ['00:14', { type: 'DONGSHOU', tip: task('跟着老师动手练一练') }],
  ['00:16', { type: 'FREESTYLE', tip: task('点击绿旗，', '让小猫走到舞台的右边') }],
  [
    '00:18',
    {
      type: 'ZHUGUAN',
      content: { question: '说一说：小猫到家以后，还会做些什么呢？' },
      tip: icon('cat-face'),
    },
  ],
]

/** The course with questions on its video. Ids are unique among all courses. */
export function withQuestions(course: Course): Course {
  const idOf = (index: number) => course.id * 10 + index
  const sample = {
    id: course.id,
    name: '小猫学走路',
    project_url: '/lessons/samples/walk.sb3',
    operation_guide: '点一下绿旗，小猫就出发。',
  }
  return {
    ...course,
    samples: [sample],
    questions: questions.map(([, question], index) => ({
      id: idOf(index),
      location: 'VIDEO',
      ...question,
      content: { ...question.content, ...(question.type === 'FREESTYLE' && { sample_id: sample.id }) },
    })),
    videos: course.videos?.map(video => ({
      ...video,
      cover_url: course.cover_url,
      pauses: questions.map(([pause_time], index) => ({ pause_time, question_id: idOf(index) })),
    })),
  }
}

/** The robot is programmed once, where the lesson's video has shown how. */
export function withRobotTask(course: Course): Course {
  const sample = {
    id: course.id,
    name: '小车出发',
    project_url: '/lessons/samples/car.sb3',
    operation_guide: '给小车通上电，听到响声它就出发。',
  }
  const question = {
    id: course.id * 10,
    location: 'VIDEO',
    type: 'FREESTYLE',
    tip: task('给小车写一段程序，', '让它先响一声再出发'),
    content: { sample_id: sample.id },
  }
  const pauses = [{ pause_time: '00:06', question_id: question.id }]
  return {
    ...course,
    samples: [sample],
    questions: [question],
    videos: course.videos?.map(video => ({ ...video, cover_url: course.cover_url, pauses })),
  }
}
