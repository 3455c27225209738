/*
 * Sends the questions about a lesson to the student's client and stores what comes back. The
 * questions are fixed here, while the answers live in the store's table, which other areas and
 * tests reach through control. Nothing compares an answer with the questions.
 */
import type { FeedbackForm, FeedbackQuestion } from '#common/school/feedback'
import { ok } from '../core/replies'
import type { Area } from '../core/service'

declare module '../core/control' {
  interface AreaControls {
    /** What students have said, oldest first. */
    feedback: (FeedbackForm & { student: number })[]
  }
}

/** Levels that are not named are like the one below. */
const questions: FeedbackQuestion[] = [
  {
    id: 2,
    title: '老师讲得清楚吗？',
    seq_num: 2,
    stars: [
      { star_num: 1, desc: '听不太懂', tags: ['讲得太快', '声音太小', '没有回答我的问题'] },
      { star_num: 3, desc: '大部分听懂了', tags: ['可以再慢一点', '多举几个例子'] },
      { star_num: 5, desc: '讲得特别清楚', tags: ['有耐心', '很有趣', '会鼓励我'] },
    ],
  },
  {
    id: 1,
    title: '你喜欢今天的课吗？',
    seq_num: 1,
    stars: [
      { star_num: 1, desc: '不太喜欢', tags: ['太难了', '太简单了', '有点无聊'] },
      { star_num: 3, desc: '还不错' },
      { star_num: 4, desc: '喜欢', tags: ['作品好玩', '学到了新本领'] },
      { star_num: 5, desc: '超级喜欢', tags: ['作品好玩', '学到了新本领', '还想再上一次'] },
    ],
  },
  { id: 3, title: '声音和画面流畅吗？', seq_num: 3, stars: [] },
]

/** What students think of their lessons. */
export const feedback: Area = {
  name: 'feedback',
  register({ app, control, store, student }) {
    const answers = store.table<(FeedbackForm & { student: number })[]>('feedback', () => [])
    control.areas.feedback = answers

    app.post('/manager/api/manager/feedback_conf/getall', async request => {
      student(request)
      // The items leave in the order of the list, with seq_num 2 first; their proper order is in
      // seq_num alone.
      return ok({ items: questions })
    })
    app.post<{ Body: FeedbackForm }>('/student/student/feedback/add', async request => {
      const { teacher_id, course_id, items, remark } = request.body
      // Only these named fields are kept from the form, and the student comes from the request, so
      // a form cannot speak for somebody else. A second form for the same course is added beside
      // the first.
      answers.push({ student: student(request), teacher_id, course_id, items, remark })
      store.changed('feedback')
      return ok({})
    })
  },
}
