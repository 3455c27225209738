import type { CourseSample, Question, StudySchedule, Teacher } from '#common/school/lesson'

/** As the lesson names the teacher; `id` is "t-" and the number that `_id` holds. */
export type ClassTeacher = Omit<Teacher, 'id'> & { _id: number; id: string }

export function teacherRecord(teacher: Teacher): ClassTeacher {
  return { ...teacher, _id: teacher.id, id: `t-${teacher.id}` }
}

/** Those at which the lesson's film stops, or those that the teacher asks. */
export function questionsAt(lesson: StudySchedule | null, location: 'VIDEO' | 'MAIN'): Question[] {
  return lesson?.course.questions?.filter(question => question.location === location) ?? []
}

/** The project that a question lets the student work on. */
export function sampleOf(lesson: StudySchedule | null, { content }: Question): CourseSample | null {
  const { samples, python_sample_pythons = [] } = lesson?.course ?? {}
  const all: CourseSample[] = samples?.length ? samples : python_sample_pythons
  return (content?.sample_id && all.find(({ id }) => id === content.sample_id)) || null
}
