import { icon, task } from '#service/lessons/lesson-questions'

/** A question that the lesson's film asks. B is right. */
export const whoFlies = (id: number) => ({
  id,
  location: 'VIDEO',
  type: 'DANXUAN',
  content: { question: '谁会飞？' },
  answer: { options: [icon('turtle'), icon('bird')], choices: [{ which: 1 }] },
})

/** What tasks begin with. */
export const walkingCat = { id: 5, name: '小猫学走路', project_url: '/lessons/samples/walk.sb3' }

/** A task that the lesson's film gives. */
export const walkTask = {
  id: 74,
  location: 'VIDEO',
  type: 'FREESTYLE',
  tip: task('让小猫走到右边'),
  content: { sample_id: walkingCat.id },
}
