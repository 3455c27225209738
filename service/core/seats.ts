import type { RecordFields } from './shared-records'

declare module './shared-records' {
  interface SharedRecords {
    /** A student who wants into a class or its room, by the name that its messages use: "class-20", "room-5". */
    seat: { student: number; place: string }
  }
}

/** Whether the student belongs there. The area that keeps the lessons says so; where nobody does, nobody belongs. */
export function hasSeat(fields: RecordFields, student: number, place: string): boolean {
  return (fields.of('seat', { student, place }) as { isBooked?: boolean }).isBooked === true
}
