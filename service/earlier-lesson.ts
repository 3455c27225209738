import type { Service } from './core/service'
import { sampleAddress } from './lessons/sample-project'
import { coverAddress } from './media/covers'

/** Kind of the reward for a homework. */
const forHomework = 12

/** Lets the first student find a lesson that is over: what was made in it and after it, marked and reported. */
export async function bringEarlierLesson({ control, origin }: Service): Promise<void> {
  const { account, grantStars, homework, lessons } = control.areas
  const student = account.first.id
  const lesson = lessons.tables.lessons
    .filter(({ student: own, finished }) => own === student && finished)
    .toSorted((a, b) => a.start - b.start)
    .at(-1)
  const task = homework.tables.tasks.find(({ course }) => course === lesson?.course)
  if (!lesson || !task || homework.tables.reports.length) return

  const token = control.sessions.start(student)
  const save = async (project: { name: string; [field: string]: unknown }, cover: string) => {
    const reply = await fetch(`${origin}/works/saved`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({
        token,
        op_type: 1,
        project,
        cover_url: origin + cover,
        scratch_url: origin + sampleAddress(project.name, 'walked'),
      }),
    })
    return (await reply.json()).project
  }
  const sample = lessons.course(lesson.course)?.samples?.[0]?.id
  const inClass = await save(
    {
      name: '带小猫回家',
      operation_guide: '按左右方向键移动小猫',
      type: 'COURSE_SUBMIT',
      relation_id: sample,
    },
    coverAddress('work', 1, '带小猫回家'),
  )
  const handedIn = await save(
    { name: task.name ?? '', type: 'HOMEWORK', status: 'SUBMITTED', relation_id: task.id },
    coverAddress('work', 2, task.name ?? ''),
  )
  homework.mark(handedIn, {
    remark: '<p>小猫走得<b>又稳又准</b>，真棒！</p><p>再想一想：怎样让它边走边唱歌呢？</p>',
  })
  // A service may have no stars.
  grantStars?.(student, lesson.course, forHomework)
  homework.report(lesson, {
    work: inClass.id,
    fields: [
      { name: '专注度', tags: ['没有打开其他网页', '明确任务内容', '不被其他事情所吸引'] },
      { name: '纪律', tags: ['课前准备完善', '没有迟到早退', '没有吃东西', '没有擅自离开座位'] },
      { name: '互动', tags: ['及时回应老师的提问', '遇到问题主动提问'] },
      { name: '任务完成情况', tags: ['首次独立完成'] },
      { name: '对电脑的操作', tags: ['能使用鼠标完成任务'] },
    ],
    skill_points: [
      { name: '按键事件', type: 'programming', score: 5, remark: '会用方向键控制角色。' },
      { name: '坐标', type: 'math', score: 3, remark: '知道向右走是 x 坐标变大。' },
    ],
    remark: '<p>今天第一次独立完成了全部任务，还主动帮同学想办法。</p><p>回家把作品讲给爸爸妈妈听吧！</p>',
  })
  control.sessions.endOne(token)
}
