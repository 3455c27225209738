import type { RecordFields } from './shared-records'

declare module './shared-records' {
  interface SharedRecords {
    /** A student who wants into a class or its room, by the name that its messages use: "class-20", "room-5". */
    seat: { student: number; place: string }
    /** Two people, by the names that their messages use: "u-5", "t-301". */
    pair: { people: [string, string] }
  }
}

/** Whether the student belongs there. The area that keeps the lessons says so; where nobody does, nobody belongs. */
export function hasSeat(fields: RecordFields, student: number, place: string): boolean {
  return (fields.of('seat', { student, place }) as { isBooked?: boolean }).isBooked === true
}

/** Whether they belong to one class: strangers do not reach a student. */
export function shareClass(fields: RecordFields, ...people: [string, string]): boolean {
  return (fields.of('pair', { people }) as { shareClass?: boolean }).shareClass === true
}
