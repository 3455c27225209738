import { type Application, sendTo } from './application'
import { pageAnswer, wantsToBeHeard } from './page-answer'

/** Milliseconds. A system that shuts down does not wait long either. */
const patience = 4000

/** The application ends without a question: the class and Python windows first keep what is open in them. */
export async function keepOpenWork(app: Application): Promise<void> {
  const late = new Promise(done => setTimeout(done, patience))
  const kept = [app.classWindow, app.pythonWindow].map(async window => {
    if (!wantsToBeHeard(app, window)) return
    sendTo(window, 'keep_work')
    await pageAnswer(app, window, 'work_kept')
  })
  await Promise.race([late, Promise.all(kept)])
}
