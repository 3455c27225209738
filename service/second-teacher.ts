import type { Course } from '#common/school/lesson'
import { AgoraSocketEvents as events } from '#common/school/second-class'
import type { Service } from './core/service'
import { classIdOf } from './lessons/records'
import { account, enteredLessons, forLesson, forTask, greeting, pause, pausesAt } from './teacher'

/** What a student answers by the end of which the lesson's video goes on by itself. */
const answered = ['DANXUAN', 'ZHUGUANDANXUAN', 'DUOXUAN', 'LIANXIAN', 'TIANKONG', 'FREESTYLE']

/** So long the teacher waits for a page to sign in to its messages, and between two looks, in milliseconds. */
const longestSignIn = 10_000
const look = 100

/** What the students' pages count for a question: right at once, or at a later try. */
const starsShown: Record<string, number> = { 1: 2, 2: 1 }

const replies = ['我在呢！有不懂的地方就告诉我，我们一起想办法。', '你说得真好[微笑] 接着试试看吧！']

/** The last one: how a program is tried in this course. */
function hint({ type, classification }: Partial<Course>): string {
  const press = type === 12 ? '点一下“运行”' : classification === 102 ? '点一下“上传”' : '点一下绿旗'
  return `先${press}看看，再告诉我发生了什么。`
}

/** The same teacher in the second live classroom, which has commands of its own. */
export function startSecondTeacher(
  { control }: Service,
  { reading, practising, finishing } = pausesAt(1),
): void {
  const { grantStars, lessons, messaging, secondClass } = control.areas
  /** Lessons by what has been done in them already. */
  const greeted = new Set<number>()
  const ending = new Set<number>()
  /** Students and the tasks that they have handed in. */
  const handedIn = new Set<string>()
  let said = 0
  /** By student, the open question that only the teacher can end, and when. */
  const patience = new Map<string, { question: number; end: ReturnType<typeof setTimeout> }>()

  /** @param fields the command, and what belongs to it */
  const command = (student: string, ...fields: string[]) =>
    messaging.command(account, student, { messageType: 'RAW', description: fields.join('||') })

  const idOf = (student: string) => Number(student.replace('u-', ''))
  const entered = enteredLessons(lessons)
  const lessonOf = (student: string) => entered.of(idOf(student))
  const courseOf = (student: string): Partial<Course> => lessons.course(lessonOf(student)?.course ?? 0) ?? {}

  /** The page enters the class and its messages side by side. */
  async function signedIn(student: string): Promise<void> {
    for (let waited = 0; waited < longestSignIn && !messaging.isPresent(student); waited += look)
      await pause(look)
  }

  async function begin(student: string, classId: unknown): Promise<void> {
    const lesson = entered.enter(idOf(student), lesson => classIdOf(lesson) === Number(classId))
    if (!lesson) return
    const { samples, videos } = lessons.course(lesson.course) ?? {}
    const isGreeted = greeted.has(lesson.id)
    greeted.add(lesson.id)
    await signedIn(student)
    if (!isGreeted) {
      messaging.write(account, student, greeting)
      // What the lesson tells of, to work with.
      if (samples?.[0]) command(student, '课程配套', String(samples[0].id))
    }
    await pause(Math.max(0, lesson.start - control.now()) + reading)
    // A page that is loaded anew goes on where the video was.
    const { video: progress } = secondClass.teacherOf(student).lesson.members[student] ?? {}
    const video = videos?.find(({ type }) => type === 'MAIN')
    if (video && !progress && !ending.has(lesson.id)) command(student, '课程视频', String(video.id))
  }

  function goOn(student: string, question: number): void {
    const waiting = patience.get(student)
    // After a lost connection the page tells it again.
    if (waiting?.question === question) return
    clearTimeout(waiting?.end)
    patience.delete(student)
    const { type = '' } = courseOf(student).questions?.find(({ id }) => id === question) ?? {}
    if (answered.includes(type)) return
    const end = setTimeout(() => {
      patience.delete(student)
      command(student, '继续上课')
    }, practising)
    patience.set(student, { question, end })
  }

  async function end(student: string): Promise<void> {
    const lesson = lessonOf(student)
    if (!lesson || ending.has(lesson.id)) return
    ending.add(lesson.id)
    const tasks = lessons.course(lesson.course)?.questions?.filter(({ type }) => type === 'FREESTYLE') ?? []
    const isDone = () => tasks.every(({ id }) => handedIn.has(`${student} ${id}`))
    // Who still works on a task gets the time for it.
    for (let waited = 0; waited < finishing && !isDone(); waited += reading) await pause(reading)
    if (!(await entered.isOnAfter(practising, lesson))) return
    const stars = grantStars(idOf(student), lesson.course, forLesson)
    command(student, '发放米优星', student, String(stars))
    if (!(await entered.isOnAfter(reading, lesson))) return
    entered.finish(lesson)
    command(student, '下课')
  }

  secondClass.onMessage = ({ from, event, data }) => {
    if (event === events.STU_JOIN) void begin(from, (data as { class_id?: unknown }).class_id)
    if (event === events.STU_DOING_EXERCISE) goOn(from, (data as { question_id: number }).question_id)
    if (event === events.STU_FINISHED_COURSE) void end(from)
  }

  messaging.onMessage(({ from, to, elements: [element] }) => {
    if (to !== account) return
    // The page tells in the chat what has come of a question.
    if (element?.type === 'text' && !element.text.startsWith('类型：')) {
      const all = [...replies, hint(courseOf(from))]
      void pause(reading).then(() => messaging.write(account, from, all[said++ % all.length]!))
    }
    if (element?.type !== 'custom') return
    const [name, what = '', , , course] = element.description.split('||')
    if (name === '自由题') handedIn.add(`${from} ${what}`)
    if (name !== '米优星') return
    // The students' pages tell what they have won; the teacher's side books it.
    const stars = grantStars(idOf(from), Number(course), Number(what), starsShown[what])
    // Those for a task the page does not count by itself.
    if (Number(what) === forTask)
      void pause(reading).then(() => command(from, '发放米优星', from, String(stars)))
  })
}
