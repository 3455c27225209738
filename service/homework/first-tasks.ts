/*
 * Turns the homeworks of the block lessons into one flat list of tasks, with the Python homework
 * at its end.
 */
import { blockLessons } from '../lessons/block-lessons/block-lessons'
import { pythonHomework } from '../lessons/python-lesson'
import { questionPicture } from '../lessons/question-pictures'
import { sampleAddress } from '../lessons/sample-project'
import { coverAddress, filmAddress } from '../media/covers'
import type { Task } from './records'

/** The first one of each lesson has a video that explains it. */
export const firstTasks = (): Task[] => [
  ...blockLessons.flatMap(({ homeworks }, lesson) =>
    homeworks.map(({ name, file, steps }, index): Task => {
      // Two homeworks to a lesson make the ids run on without a gap: lesson 2, index 1 gives 801 +
      // 4 + 1 = 806, in course 103.
      const id = 801 + lesson * 2 + index
      return {
        id,
        course: 101 + lesson,
        name,
        description: steps.join(''),
        op_intro: steps.join(''),
        prompt: questionPicture('任务', ...steps),
        scratch_url: sampleAddress(name, file),
        cover_url: coverAddress('homework', id, name),
        ...(index === 0 && { video_url: filmAddress(name) }),
      }
    }),
  ),
  pythonHomework,
]
