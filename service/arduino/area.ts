/*
 * Compiles sketches in the background: an upload is answered at once with a job id, and the client
 * asks for progress with that id until the job is done or has failed. Jobs are held in memory
 * only, so they do not outlast the running service.
 */
import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { MultipartValue } from '@fastify/multipart'
import { ok, refusal } from '../core/replies'
import type { Area } from '../core/service'
import { Compiler } from './compiler'

interface CompileControl {
  /** Milliseconds that a job takes longer. */
  delay: number
  /** Every job fails. */
  fails: boolean
}

declare module '../core/control' {
  interface AreaControls {
    arduino: CompileControl
  }
}

const working = 1
const done = 2
const failed = 3
type Job = { status: typeof working | typeof failed } | { status: typeof done; result: string }

/** Makes the robot's programs: takes a sketch, and answers the state of its job until the program is there. */
export const arduino: Area = {
  name: 'arduino',
  register({ app, store, control, student }) {
    const compiler = new Compiler(join(store.folder, 'arduino'))
    const jobs = new Map<string, Job>()
    const plan: CompileControl = { delay: 0, fails: false }
    // The same object is read by each job, so a change made through the control applies without
    // registering again.
    control.areas.arduino = plan

    // Turns every error into the failed state and so never rejects, which lets the upload start it
    // without awaiting it.
    async function work(id: string, sketch: string) {
      try {
        await wait(plan.delay)
        if (plan.fails) throw new Error('The control lets compiling fail')
        const program = await compiler.compile(sketch)
        jobs.set(id, { status: done, result: Buffer.from(program).toString('base64') })
      } catch {
        jobs.set(id, { status: failed })
      }
    }

    app.post<{ Body: { file?: MultipartValue } }>('/student/arduino/upload', async request => {
      student(request)
      const sketch = request.body.file?.value
      if (typeof sketch !== 'string') throw refusal(1, '没有收到程序')
      const id = randomUUID()
      // Set before the work starts, so that a progress request finds the job as soon as the client
      // knows its id.
      jobs.set(id, { status: working })
      void work(id, sketch)
      return ok({ file_id: id })
    })

    app.post<{ Body: { file_id?: string } }>('/student/arduino/progress', async request => {
      student(request)
      const job = jobs.get(String(request.body.file_id))
      if (!job) throw refusal(1, '没有找到这个程序')
      return ok(job)
    })
  },
}
