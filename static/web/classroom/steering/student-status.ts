import { now } from '#common/clock'
import { newStatus, type StudentStatusRecord } from '#common/school/class-socket'
import { RaiseHandState } from '../../shell/vocabulary/classroom'

/**
 * What teacher and class server steer on the student's side, under the names that the server's records use.
 */
export interface StudentStatus extends Required<Omit<StudentStatusRecord, 'classStage'>> {
  /** Seconds that the student has waited with the hand up. */
  raiseHandTime: number
  /** Moment at which the hand went up, in seconds since 1970 by the service's clock: a record's `raiseHandTime`. */
  raisedAt: number
  classStage?: unknown
}

export function initialStudentStatus(): StudentStatus {
  return {
    ...newStatus,
    version: -1,
    raisedAt: 0,
    integrals: null,
    roleType: null,
    integralsSkip: null,
  }
}

/** A record's fields that are taken as they stand; the microphone and the moment of raising go their own ways. */
const copiedFields = [
  'version',
  'raiseHandStatus',
  'prohibitRaiseHandStatus',
  'lock',
  'videoLock',
  'videoPlay',
  'busyStatus',
  'teacherCameraSetTopStatus',
  'teacherCameraStatus',
  'teacherAudioStatus',
  'classModel',
  'classStage',
  'studentIsGroupChat',
  'integrals',
  'integralsSkip',
] as const satisfies (keyof StudentStatusRecord)[]

export function applyStudentStatus(status: StudentStatus, record: StudentStatusRecord): void {
  const wasUp = status.raiseHandStatus === RaiseHandState.start
  for (const field of copiedFields) if (field in record) Object.assign(status, { [field]: record[field] })
  if ('roleType' in record) status.roleType = record.roleType ?? 0
  if (status.raiseHandStatus !== RaiseHandState.start) return
  if (record.raiseHandTime) status.raisedAt = record.raiseHandTime
  else if (!wasUp) status.raisedAt = now() / 1000
}
