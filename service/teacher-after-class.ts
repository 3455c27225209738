import type { KnowledgePoint, Observation } from '#common/school/after-class'
import type { Service } from './core/service'
import { handedIn } from './lesson-tasks'
import { blockLessons } from './lessons/block-lessons/block-lessons'
import { pythonHomework } from './lessons/python-lesson'
import { type Lesson, minute } from './lessons/records'
import type { Work } from './works/records'

/** Kind of the reward for a homework. */
const forHomework = 12

/** Milliseconds between two looks at what students have done. */
const look = 1000

/** A praise, and what to try next, by the homework's name: the same homework can have several ids. */
const remarks = new Map<string | undefined, readonly string[]>([
  ...blockLessons.flatMap(({ homeworks }) => homeworks).map(({ name, remark }) => [name, remark] as const),
  [pythonHomework.name, ['输错密码的时候，电脑会提醒了，真不错！', '再想一想：怎样只让人试三次呢？']],
])
const usualRemark = ['这份作业做得很认真，真棒！', '把它讲给爸爸妈妈听听吧。']

const skills = new Map<string | undefined, readonly KnowledgePoint[]>([
  ...blockLessons.map(({ title, skills }) => [title, skills] as const),
  [
    '帮小猫走迷宫',
    [
      { name: '输入和输出', type: 'programming', score: 5, remark: '会让电脑提问和回答。' },
      { name: '方向', type: 'logic', score: 4, remark: '会把一条路写成一步一步的方向。' },
    ],
  ],
])
const usualSkills = [{ name: '顺序', type: 'logic', score: 4, remark: '知道程序一步一步地执行。' }]

const paragraphs = (texts: readonly string[]) => texts.map(text => `<p>${text}</p>`).join('')

const behaviour: Observation[] = [
  { name: '专注度', tags: ['没有打开其他网页', '明确任务内容', '不被其他事情所吸引'] },
  { name: '纪律', tags: ['课前准备完善', '没有迟到早退', '没有吃东西', '没有擅自离开座位'] },
  { name: '互动', tags: ['及时回应老师的提问', '遇到问题主动提问'] },
  { name: '对电脑的操作', tags: ['能使用鼠标完成任务'] },
]

/** Marks a homework. Only the first try brings stars. */
export function markHomework({ control }: Service, work: Work): void {
  const { finishWork, grantStars, homework } = control.areas
  const { corrections, tasks } = homework.tables
  const { student, homework_id } = work
  const task = tasks.find(({ id }) => id === homework_id)
  const isFirst = !corrections.some(
    correction => correction.student === student && correction.homework_id === homework_id,
  )
  // A service may have no stars.
  const integrals = isFirst ? (grantStars?.(student, task?.course ?? 0, forHomework) ?? 0) : 0
  homework.mark(work, {
    level: isFirst ? 'A' : 'SSS',
    integrals,
    remark: paragraphs(remarks.get(task?.name) ?? usualRemark),
  })
  finishWork(work)
}

/** Writes the report of a lesson, with what was handed in there. */
export function reportLesson({ control }: Service, lesson: Lesson): void {
  const { homework, lessons } = control.areas
  const title = lessons.course(lesson.course)?.title
  const [work] = handedIn(control.areas, lesson)
  homework.report(lesson, {
    ...(work && { work: work.id }),
    fields: work ? [...behaviour, { name: '任务完成情况', tags: ['首次独立完成'] }] : behaviour,
    skill_points: [...(skills.get(title) ?? usualSkills)],
    remark: paragraphs([
      work ? '今天独立完成了任务，还主动帮同学想办法。' : '今天听得很专心，还主动回答了问题。',
      '回家把学到的讲给爸爸妈妈听吧！',
    ]),
  })
}

/**
 * What the teacher does when the lessons are over: marks the homeworks, a while after they were handed in, and reports
 * on each lesson. It goes by what is stored, since the service ends with the client.
 * @param pace 2: homeworks wait half as long
 */
export function startAfterClass(service: Service, pace = 1): () => void {
  const { control } = service
  const { homework, lessons, works } = control.areas

  function waits({ id, type, status, updated }: Work): boolean {
    if (type !== 'HOMEWORK' || status !== 'SUBMITTED') return false
    const since = control.now() - updated
    // The clock may have run ahead when it was handed in.
    if (since >= 0 && since < minute / pace) return false
    return !homework.tables.corrections.some(({ project_id, sent }) => project_id === id && sent >= updated)
  }

  function lookAround(): void {
    for (const work of works.works.filter(waits)) markHomework(service, work)
    const reported = new Set(homework.tables.reports.map(({ lesson }) => lesson))
    for (const student of new Set(lessons.tables.lessons.map(lesson => lesson.student)))
      for (const lesson of lessons.of(student))
        if (lesson.attended && lesson.finished && !reported.has(lesson.id)) reportLesson(service, lesson)
  }

  lookAround()
  const timer = setInterval(lookAround, look)
  return () => clearInterval(timer)
}
