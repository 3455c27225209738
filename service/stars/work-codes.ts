import { ok } from '../core/replies'
import type { AreaContext } from '../core/service'

export interface WorkCodes {
  /** 2: a code of the phone program, which rewards whoever shares the work; else the page draws a plain one. */
  type: number
  /** A phone reads the student's code. */
  scan(student: number): void
}

declare module '../core/control' {
  interface AreaControls {
    workCodes: WorkCodes
  }
}

const reward = 5

/** Rewards for works that are looked at on a phone. @param give adds stars to a student's own */
export function registerWorkCodes(
  { app, control, fields, student }: AreaContext,
  give: (student: number, stars: number) => void,
): void {
  const scanned = new Set<number>()
  control.areas.workCodes = {
    type: 2,
    scan(id) {
      if (!scanned.has(id)) give(id, reward)
      scanned.add(id)
    },
  }
  fields.add('workCode', () => ({ give_integrals_num: reward }))

  app.post('/student/student/check_qrcode_type', async request => {
    student(request)
    return ok({ type: control.areas.workCodes.type })
  })
  app.post('/student/student/getCommunityUserQrLoginState', async request =>
    ok({ state: scanned.has(student(request)) }),
  )
}
