/*
 * Makes a course stop its videos for questions. Both exported functions return a copy with
 * samples, questions and, on each video, pauses that point to a question by its id. The pictures
 * are only addresses here, whose words tell what is to be drawn.
 */
import type { Course } from '#common/school/lesson'
import type { BlockLesson } from './block-lessons/block-lesson'
import { questionPicture } from './question-pictures'
import { sampleAddress } from './sample-project'

export const icon = (name: string) => ({ pic_url: questionPicture('图标', name) })
export const block = (category: string, text: string) => ({
  pic_url: questionPicture('积木', category, text),
})
/**
 * Each argument becomes a line of the picture, because the name is split at its spaces again; a
 * space inside a line would break it in two.
 */
export const task = (...lines: string[]) => ({ pic_url: questionPicture('任务', ...lines) })

/**
 * Holds for seconds below 60, as the minutes stay 00: 7 gives 00:07.
 */
const minutesAndSeconds = (second: number) => `00:${String(second).padStart(2, '0')}`

/** The course with the questions of the lesson on its video. Ids are unique among all courses. */
export function withQuestions(course: Course, { questions = [], task }: BlockLesson): Course {
  // Course 301 has 3010 to 3019. An eleventh question would get 3020, the first id of course 302.
  const idOf = (index: number) => course.id * 10 + index
  const sample = task && {
    id: course.id,
    name: task.name,
    project_url: sampleAddress(task.name, task.file),
    operation_guide: task.guide,
  }
  return {
    ...course,
    samples: sample ? [sample] : [],
    questions: questions.map(([, question], index) => ({
      id: idOf(index),
      location: 'VIDEO',
      ...question,
      content: { ...question.content, ...(question.type === 'FREESTYLE' && { sample_id: course.id }) },
    })),
    videos: course.videos?.map(video => ({
      ...video,
      cover_url: course.cover_url,
      pauses: questions.map(([second], index) => ({
        pause_time: minutesAndSeconds(second),
        question_id: idOf(index),
      })),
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
  // The same id that the first question gets in withQuestions, so a course takes one of the two
  // functions.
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
