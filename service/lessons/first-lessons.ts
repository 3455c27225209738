/*
 * Builds the lesson tables that a first student starts with, and later brings kept tables up to
 * date. Courses are made from the block lessons, the robot and Python, then booked on days counted
 * from one starting time, and grouped into series. The other two functions build the same tables
 * afresh and take over only a part: one the courses and slides, the other the bookings. Both
 * change the tables they are given.
 */
import { type Course, StudyStatus } from '#common/school/lesson'
import { firstStudent } from '../core/first-student'
import { coverAddress } from '../media/covers'
import { blockLessons } from './block-lessons/block-lessons'
import { withQuestions, withRobotTask } from './lesson-questions'
import { asPythonLesson } from './python-lesson'
import { questionPicture } from './question-pictures'
import { day, hour, type Lesson, type LessonTables } from './records'

/**
 * The course id also becomes the id of its main video. That there is one video at the start
 * matters to interactive, which reads the first entry without a check.
 */
export function plainCourse(
  id: number,
  title: string,
  kind: Pick<Course, 'type' | 'classification'>,
): Course {
  return {
    id,
    title,
    cover_url: coverAddress('course', id, title),
    ...kind,
    videos: [{ id, type: 'MAIN', name: title }],
    homeworks: [],
    questions: [],
    samples: [],
  }
}

/** With a page of exercises in the place of the usual questions. */
const interactive = (own: Course): Course => ({
  ...own,
  type: 11,
  videos: [{ ...own.videos![0]!, pauses: [{ pause_time: '0:06' }] }],
  questions: [{ id: own.id, file_url: '/lessons/exercise.html' }],
})

/** A few finished lessons, one today, some ahead and one that is still locked; Python and the robot come next. */
export function firstTables(now: number): LessonTables {
  // Seven in the evening, local time. At 10:00 the lessons therefore begin at 19:00, but at 18:00
  // that is only an hour off, so they begin at 20:00. Late in the evening the start slips past
  // midnight.
  const today = new Date(now).setHours(19, 0, 0, 0)
  // Who has just started the application finds the home page of a day on which a lesson is still far off.
  const start = today - now > 2 * hour ? today : now + 2 * hour
  // Matched to the block lessons by position, so a further lesson needs a further entry, or its
  // start would be NaN.
  const days = [-21, -14, -7, 0, 3, 7, 10, 21]
  const courses = blockLessons.map((lesson, index) => {
    // The slides below compute 101 + index again over the same list, so both must count alike for
    // slides to find their course.
    const own = plainCourse(101 + index, lesson.title, { type: 10, classification: 101 })
    return lesson.questions ? withQuestions(own, lesson) : interactive(own)
  })
  // Both robot courses belong to series 12, but only the first is booked.
  const robot = ['认识小飞', '会跳舞的机器人'].map((title, index) =>
    withRobotTask(plainCourse(201 + index, title, { type: 10, classification: 102 })),
  )
  const python = [asPythonLesson(plainCourse(301, '帮小猫走迷宫', { type: 12 }))]
  const booked = [
    ...courses.map(({ id }, index) => ({ id, series: 11, days: days[index]! })),
    { id: python[0]!.id, series: 13, days: 1 },
    { id: robot[0]!.id, series: 12, days: 2 },
  ]
  // Ids follow the order of booking: 5001 is the first block lesson, and the Python and robot
  // lessons come last.
  const lessons: Lesson[] = booked.map(({ id, series, days }, index) => {
    const begins = start + days * day
    // Day 0 is not past, so that lesson stays booked. A past one counts as attended from its start
    // and finished an hour and a half later; for the others the spread adds no fields.
    const past = days < 0
    return {
      id: 5001 + index,
      student: firstStudent,
      series,
      course: id,
      start: begins,
      status: past ? StudyStatus.normal : StudyStatus.booked,
      ...(past && { attended: begins, finished: begins + 1.5 * hour }),
    }
  })
  // Each series starts with its earliest booking, so the offsets of -21, 2 and 1 days must move
  // along with those above. The package rows mix strings and numbers, hence the String and Number
  // calls that give each field its type. nextId lies above the ids given out here, which keeps
  // later ones from clashing.
  return {
    courses: [...courses, ...robot, ...python],
    lessons,
    series: [
      {
        id: 11,
        title: '图形编程启蒙',
        subtitle: 'L1',
        start: start - 21 * day,
        map: '',
        cover: coverAddress('series', 11, '图形编程启蒙'),
        order: 1,
        courses: courses.map(({ id }) => id),
        owners: [firstStudent],
      },
      {
        id: 12,
        title: '机器人小达人',
        subtitle: 'L2',
        start: start + 2 * day,
        map: '',
        cover: coverAddress('series', 12, '机器人小达人'),
        order: 2,
        courses: robot.map(({ id }) => id),
        owners: [firstStudent],
      },
      {
        id: 13,
        title: 'Python 入门',
        subtitle: 'L3',
        start: start + day,
        map: '',
        cover: coverAddress('series', 13, 'Python 入门'),
        order: 3,
        courses: python.map(({ id }) => id),
        owners: [firstStudent],
      },
    ],
    slides: Object.fromEntries(
      blockLessons.map(({ title, subtitle, blocks }, index) => [
        101 + index,
        [
          [title, subtitle],
          ['今天的新积木', blocks],
          ['回家以后', '把作品讲给爸爸妈妈听'],
        ].map(lines => questionPicture('任务', ...lines)),
      ]),
    ),
    packages: [
      ['图形编程启蒙', '用积木拼出动画和小游戏，认识顺序、循环和条件。', '6-8岁', 24, 199_000],
      ['图形编程进阶', '变量、列表和自制积木，做出完整的大作品。', '8-10岁', 48, 398_000],
      ['Python 入门', '从第一行代码到会思考的小程序。', '10-15岁', 48, 428_000],
      ['机器人小达人', '让机器人听懂你写的程序。', '8-12岁', 24, 299_000],
    ].map(([title, desc, age, periods, price], index) => ({
      id: 31 + index,
      title: String(title),
      desc: String(desc),
      cover_url: coverAddress('package', 31 + index, String(title)),
      age_range: String(age),
      periods: Number(periods),
      original_value: Number(price),
      q_introduction_url: `/lessons/pictures/introduction-${31 + index}.svg`,
      q_outline_url: `/lessons/pictures/outline-${31 + index}.svg`,
    })),
    trials: [],
    nextId: 9001,
  }
}

/** Who has started the service before has the courses of that time. */
export function renewCourses(tables: LessonTables, now: number): void {
  const { courses, slides } = firstTables(now)
  // Courses with these ids are replaced, while others, such as those that a test has added, stay
  // behind them. Bookings refer to a course by id and so remain valid.
  const ids = new Set(courses.map(({ id }) => id))
  tables.courses = [...courses, ...tables.courses.filter(({ id }) => !ids.has(id))]
  tables.slides = { ...tables.slides, ...slides }
}

/** When the kept lessons have all gone by, the unattended ones are booked anew around the present time. */
export function rebookPast(tables: LessonTables, now: number): boolean {
  const own = tables.lessons.filter(({ student }) => student === firstStudent)
  // One lesson still ahead is enough to leave everything alone, and a student without lessons gets
  // none. A lesson that starts at this very moment counts as gone by.
  if (!own.length || own.some(lesson => lesson.start > now)) return false
  // Goes by course, not by lesson: attending a course once keeps it from being booked again.
  const attended = new Set(own.filter(lesson => lesson.attended).map(({ course }) => course))
  // The finished lessons of the fresh tables have another status and drop out, so only bookings
  // from day 0 on remain. If course 105 was missed, it comes back three days after the new start.
  const fresh = firstTables(now).lessons.filter(
    ({ status, course }) => status === StudyStatus.booked && !attended.has(course),
  )
  if (!fresh.length) return false
  const renewed = new Set(fresh.map(({ course }) => course))
  // Old bookings of the renewed courses go, so that no course is there twice; attended lessons and
  // those of other students stay. New ids are drawn because the fresh tables count from 5001
  // again, as the kept ones did.
  tables.lessons = [
    ...tables.lessons.filter(({ student, course: id }) => student !== firstStudent || !renewed.has(id)),
    ...fresh.map(lesson => ({ ...lesson, id: tables.nextId++ })),
  ]
  return true
}
