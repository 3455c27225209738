/*
 * Serves lessons, courses, series and their pictures and files over HTTP, and answers what other
 * areas ask about lessons. Registration brings the stored tables up to date and then sets the
 * lesson control, which the routes and the bookings by name use. A typical route finds the student
 * from the request, picks that student's lessons and shapes them with the courses from the same
 * tables. Other areas can add fields to courses, lessons and classmates through the shared
 * records, and this area adds its own to seats, pairs, films, marks and works. Routes that alter a
 * table call changed() afterwards.
 */
import type { FastifyRequest } from 'fastify'
import { type Course, type StudySchedule, StudyStatus } from '#common/school/lesson'
import type { BoughtSeries } from '#common/school/series'
import type { Student } from '#common/school/student'
import type { SavedWork } from '#common/school/work'
import { shortSound } from '../assets/built-in'
import { ok, ServiceError, withOrigin } from '../core/replies'
import type { Area } from '../core/service'
import { drawCover, filmAddress } from '../media/covers'
import { bookByName } from './announce'
import { walkLesson } from './block-lessons/walk'
import { type LessonControl, lessonControl } from './control'
import { exercisePage } from './exercise-page'
import { firstTables, rebookPast, renewCourses } from './first-lessons'
import { packPython } from './python-lesson'
import { drawQuestionPicture } from './question-pictures'
import { classIdOf, type Lesson, type LessonTables } from './records'
import { drawRobotProject, drawSampleProject } from './sample-project'
import { sampleProjects } from './sample-projects'
import { teacher } from './teacher-profile'
import { zonedTime } from './timetable'

/**
 * Merges into the type that the areas share, so that control.areas.lessons is typed wherever the
 * controls are used.
 */
declare module '../core/control' {
  interface AreaControls {
    lessons: LessonControl
  }
}

/**
 * The records that this area hands to fields.of, so that what another area adds to them is checked
 * against these types.
 */
declare module '../core/shared-records' {
  interface SharedRecords {
    course: Course
    lesson: { id: number; student: number; course: Course | undefined }
    /** A student in the list of a class. */
    classmate: { id: number }
  }
}

/**
 * Only the first two parts of the file name count. The ending csp is tested first, so such a name
 * never reaches the sample projects. An unknown sample gives undefined, which the route answers
 * with 404.
 */
function drawProject(file: string, name = walkLesson.title): Uint8Array | undefined {
  const [sample = '', ending] = file.split('.')
  if (ending === 'csp') return packPython(sample)
  if (sample === 'car') return drawRobotProject()
  const project = sampleProjects.get(sample)
  return project && drawSampleProject(project, name)
}

export const lessons: Area = {
  name: 'lessons',
  register({ app, store, control, fields, now, student }) {
    const tables = store.table<LessonTables>('lessons', () => firstTables(now()))
    const changed = () => store.changed('lessons')
    // Both steps work on the tables before the control is made from them. Only a rebooking is
    // reported to the store here, not the renewal.
    renewCourses(tables, now())
    if (rebookPast(tables, now())) changed()
    control.areas.lessons = lessonControl(tables, now, changed)

    // An area that adds a field named id would replace the one given, as the additions are spread
    // last.
    const attendee = (id: number): Student => ({ id, ...fields.of('classmate', { id }) })

    // The control is read anew for each request, and the student comes from the request, not from
    // its parameters.
    const lessonsOf = (request: FastifyRequest) => control.areas.lessons.of(student(request))
    const timetableOf = (request: FastifyRequest) => control.areas.lessons.timetable(student(request))

    // Answers a shallow copy with the additions of other areas on top, so the record in the table
    // keeps its own fields. An unknown id gives undefined.
    function courseOf(id: number): Course | undefined {
      const course = tables.courses.find(candidate => candidate.id === id)
      return course && { ...course, ...fields.of('course', course) }
    }

    // A video's own resource_url wins over the film address made from the title, because it is
    // spread after it. The course_id comes last and wins over one that the video or question
    // already has.
    function courseReply(request: FastifyRequest, id: number) {
      const course = courseOf(id)
      if (!course) return
      const { videos, questions } = course
      return withOrigin(request, {
        ...course,
        videos: videos?.map(video => ({ resource_url: filmAddress(course.title!), ...video, course_id: id })),
        questions: questions?.map(question => ({ ...question, course_id: id })),
      })
    }

    // The tables keep times as numbers, the replies as zoned text. A lesson not yet entered or
    // finished has null there.
    const times = (lesson: Lesson) => ({
      book_time: zonedTime(lesson.start),
      attend_time: lesson.attended ? zonedTime(lesson.attended) : null,
      finish_time: lesson.finished ? zonedTime(lesson.finished) : null,
    })

    // No lesson gives an empty object, not null. The rest is in whole seconds and never below
    // zero: 90,400 ms left give 90, and a missing or past restUntil gives 0. Additions of other
    // areas come last and win.
    function reply(request: FastifyRequest, lesson: Lesson | undefined): Partial<StudySchedule> {
      if (!lesson) return {}
      return {
        id: lesson.id,
        course_id: lesson.course,
        ...times(lesson),
        status: lesson.status,
        course: courseReply(request, lesson.course),
        teacher,
        teacher_id: teacher.id,
        class_id: classIdOf(lesson),
        remain_rest_duration: Math.max(0, Math.round(((lesson.restUntil ?? 0) - now()) / 1000)),
        tim_rtc_sdk: lesson.tim_rtc_sdk ?? false,
        ...fields.of('lesson', { id: lesson.id, student: lesson.student, course: courseOf(lesson.course) }),
      }
    }

    /** The student's lesson that has given this task. */
    function lessonOf(student: number, type: SavedWork['type'], task: number): Lesson | undefined {
      // The first match in the order of the table wins, also when the student has several lessons
      // of one course.
      return tables.lessons.find(candidate => {
        if (candidate.student !== student) return false
        const { homeworks, samples, python_sample_pythons = [] } = courseOf(candidate.course) ?? {}
        const tasks = [...(samples ?? []), ...python_sample_pythons]
        // Homework is looked for among the course's homeworks, class work among its block and
        // Python samples. A NORMAL work, or a course without the list, matches no lesson.
        return { HOMEWORK: homeworks, COURSE_SUBMIT: tasks, NORMAL: [] }[type]?.some(({ id }) => id === task)
      })
    }

    // A lesson opens two places: one named after its course, such as room-103, and one after its
    // class.
    const placesOf = (lesson: Lesson) => [`room-${lesson.course}`, `class-${classIdOf(lesson)}`]
    // Classmates count as booked in whatever place is asked about. Anybody else needs a lesson
    // that opens it.
    const isBooked = (student: number, place: string) =>
      control.areas.lessons.classmates.some(({ id }) => id === student) ||
      tables.lessons.some(lesson => lesson.student === student && placesOf(lesson).includes(place))
    // The teacher belongs everywhere. For others the prefix is cut off, so u-7 is looked up as
    // student 7, and a name that leaves no number matches nobody.
    const belongs = (person: string, place: string) =>
      person === `t-${teacher.id}` || isBooked(Number(person.replace('u-', '')), place)
    fields.add('seat', ({ student, place }) => ({ isBooked: isBooked(student, place) }))
    // One single place has to suit all the people. Two students who have lessons in different
    // places only do not share a class.
    fields.add('pair', ({ people }) => ({
      shareClass: tables.lessons
        .flatMap(placesOf)
        .some(place => people.every(person => belongs(person, place))),
    }))

    // Courses are searched before the fun lessons, and the first one with a video of this id gives
    // the title. Without one the title is undefined.
    fields.add('film', ({ id }) => {
      const has = ({ videos }: { videos?: { id?: number }[] | null }) =>
        videos?.some(video => video.id === id)
      return { title: [...tables.courses, ...control.areas.lessons.funLessons].find(has)?.title }
    })

    // A homework goes before a lesson id: the lesson is then the one whose course has that
    // homework. When neither leads to a lesson, nothing is added. The course itself must be in the
    // tables.
    fields.add('marked', ({ student, lesson: id, homework }) => {
      const lesson = homework
        ? lessonOf(student, 'HOMEWORK', homework)
        : tables.lessons.find(candidate => candidate.id === id)
      if (!lesson) return
      const { title, type, classification } = courseOf(lesson.course)!
      return {
        study_schedule: { course: { title, type, classification }, book_time: zonedTime(lesson.start) },
      }
    })

    // The relation_id is made a number first, as tasks are compared strictly. Work that belongs to
    // no lesson gets no additions.
    fields.add('work', ({ student, type, relation_id }) => {
      const lesson = lessonOf(student, type, Number(relation_id))
      if (!lesson) return
      const { title } = courseOf(lesson.course)!
      return { study_schedule_id: lesson.id, study_schedule: { course: { title } } }
    })

    // In the routes below, Fastify reads a double colon as a plain one, so the address ends in
    // study_schedules:last. A single colon would start a parameter.
    const path = '/scratch-server/student'
    app.get(`${path}/study_schedules::last`, async request => ({
      study_schedule: reply(request, timetableOf(request).last),
    }))
    app.get(`${path}/study_schedules::next`, async request => ({
      study_schedule: reply(request, timetableOf(request).next),
    }))
    // The student comes first in the list, then the classmates. Without a current lesson the list
    // is empty and the room is 0; otherwise the room is the course's id.
    app.get(`${path}/study_schedules::current`, async request => {
      const { current } = timetableOf(request)
      return {
        study_schedule: reply(request, current),
        users: current ? [attendee(current.student), ...control.areas.lessons.classmates] : [],
        room_id: current?.course ?? 0,
      }
    })
    app.get(`${path}/offline_schedules::current`, async request => ({
      offline_schedule: reply(request, control.areas.lessons.timetable(student(request), true).current),
    }))
    // A missing course_id becomes NaN, which is falsy like 0, so all of the student's lessons are
    // answered.
    app.get(`${path}/study_schedules`, async request => {
      const course = Number((request.query as { course_id?: string }).course_id)
      const found = lessonsOf(request).filter(lesson => !course || lesson.course === course)
      return { study_schedules: found.map(lesson => reply(request, lesson)) }
    })
    app.get(`${path}/courses/:id`, async request => {
      // The result is not needed: the call is there to turn away a request without a known token.
      student(request)
      const course = courseReply(request, Number((request.params as { id: string }).id))
      if (!course) throw new ServiceError(404, '没有找到这节课')
      return { course }
    })

    // Shared by the three routes that act on a lesson. Searching only the student's own lessons
    // gives the same 404 for another's lesson, an unknown id and a missing body.
    function ownLesson(request: FastifyRequest): Lesson {
      const id = Number((request.body as { study_schedule_id?: unknown } | undefined)?.study_schedule_id)
      const lesson = lessonsOf(request).find(candidate => candidate.id === id)
      if (!lesson) throw new ServiceError(404, '没有找到这节课')
      return lesson
    }

    // The clock is checked before the status, so a lesson that has begun gets that message
    // whatever its status. One that starts at this very moment counts as begun.
    app.patch(`${path}/ask_leave`, async request => {
      const lesson = ownLesson(request)
      if (lesson.start <= now()) throw new ServiceError(400, '课程已经开始，不能够再请假')
      if (lesson.status !== StudyStatus.booked) throw new ServiceError(400, '这节课不能请假')
      lesson.status = StudyStatus.leave
      changed()
      return {}
    })
    // The way back from leave to booked, open only until the lesson starts.
    app.patch(`${path}/cancel_leave`, async request => {
      const lesson = ownLesson(request)
      if (lesson.status !== StudyStatus.leave || lesson.start <= now())
        throw new ServiceError(400, '这节课不能取消请假')
      lesson.status = StudyStatus.booked
      changed()
      return {}
    })
    // Entering again keeps the first time, as ??= writes only when none is set.
    app.post(`${path}/enter_class`, async request => {
      const lesson = ownLesson(request)
      lesson.attended ??= now()
      changed()
      return {}
    })

    app.get('/student/student/v2/study_schedules/purchased', async request => {
      const own = lessonsOf(request)
      const id = student(request)
      const bought = tables.series.filter(({ owners }) => owners.includes(id))
      return withOrigin(
        request,
        ok(
          bought.map(
            (series): BoughtSeries => ({
              id: series.id,
              series_id: series.id,
              series_title: series.title,
              title: series.title,
              start_time: series.start ? zonedTime(series.start) : null,
              nav_url: series.map,
              order_num: series.order,
              q_not_show: false,
              q_cover_url: series.cover,
              course: series.courses.map((id, index) => {
                // The first of the student's lessons of this course gives the time. A course in
                // the series without a lesson stays in the list with null.
                const lesson = own.find(({ course }) => course === id)
                return {
                  course_id: id,
                  course_title: courseOf(id)?.title ?? '',
                  book_time: lesson ? zonedTime(lesson.start) : null,
                  order_num: index + 1,
                }
              }),
            }),
          ),
        ),
      )
    })
    app.get('/student/student/v2/study_schedules', async request => {
      // An unknown or missing series ends in an empty list, not in an error.
      const id = Number((request.query as { series_id?: string }).series_id)
      const own = lessonsOf(request)
      const courses = tables.series.find(series => series.id === id)?.courses ?? []
      return ok({
        list_study_schedules: courses.map((course, index) => {
          const lesson = own.find(candidate => candidate.course === course)
          return {
            ...(lesson ? times(lesson) : { book_time: null, finish_time: null }),
            course: { order_num: index + 1, course_title: courseOf(course)?.title, course_id: course },
          }
        }),
      })
    })

    app.post('/student/student/series_package/list', async request => {
      student(request)
      return ok({ items: withOrigin(request, tables.packages) })
    })
    app.post('/student/student/series_package/get', async request => {
      student(request)
      const id = Number((request.body as { id?: unknown }).id)
      const record = tables.packages.find(candidate => candidate.id === id)
      if (!record) throw new ServiceError(404, '没有找到这个课程')
      return ok(withOrigin(request, record))
    })

    app.post('/wisdom_campus/student/interesting_course_get', async request => {
      student(request)
      return ok({ items: withOrigin(request, control.areas.lessons.funLessons) })
    })

    // The trial is offered only to a student who has no lesson and has not taken one before.
    app.get('/student/student/trial_class/showing', async request => {
      const id = student(request)
      return ok({ should_show_trial_class: !lessonsOf(request).length && !tables.trials.includes(id) })
    })
    // Only the student's id is noted, which closes the offer above. No lesson is booked, and a
    // second call gets 400.
    app.post('/student/student/trial_class', async request => {
      const id = student(request)
      if (tables.trials.includes(id)) throw new ServiceError(400, '您已经领取过体验课了')
      tables.trials.push(id)
      changed()
      return ok({})
    })

    app.get<{ Querystring: { courseId?: string } }>(
      '/nest-server/courseware/getCourseware',
      async request => {
        student(request)
        // A course without slides, or a request without courseId, gets an empty list.
        const slides = tables.slides?.[Number(request.query.courseId)] ?? []
        return ok(
          withOrigin(
            request,
            slides.map(url => ({ url })),
          ),
        )
      },
    )

    // A later start books its lesson here.
    app.post<{ Querystring: { kind?: string } }>('/lessons/walk-in', async request =>
      ok({ text: bookByName(control, request.query.kind) }),
    )

    // The name is tried as a question picture first. Only when there is none is it drawn as a
    // cover.
    app.get('/lessons/pictures/:name', async (request, answer) => {
      answer.type('image/svg+xml')
      const { name } = request.params as { name: string }
      return drawQuestionPicture(name) ?? drawCover(name)
    })

    // One handler for two addresses. Without a name in the path, drawProject falls back on the
    // title of the walk lesson.
    for (const path of ['/lessons/samples/:file', '/lessons/samples/:name/:file'])
      app.get<{ Params: { file: string; name?: string } }>(path, async ({ params }, answer) => {
        const project = drawProject(params.file, params.name)
        if (!project) throw new ServiceError(404, '没有找到这个作品')
        return answer.type('application/octet-stream').send(Buffer.from(project))
      })

    app.get('/lessons/exercise.html', async (_request, answer) => {
      answer.type('text/html; charset=utf-8')
      return exercisePage
    })
    app.get('/lessons/sounds/tap.wav', async (_request, answer) => {
      answer.type('audio/wav')
      return Buffer.from(shortSound())
    })
  },
}
