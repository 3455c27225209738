import type { Area } from '#service/core/service'

/** Stands for the lessons in a service without them: the students up to this number belong to every class. */
export const bookings = (last: number): Area => ({
  name: 'bookings',
  register({ fields }) {
    const isBooked = (student: number) => student <= last
    fields.add('seat', ({ student }) => ({ isBooked: isBooked(student) }))
    fields.add('pair', ({ people }) => ({
      shareClass: people.every(person => person.startsWith('t-') || isBooked(Number(person.slice(2)))),
    }))
  },
})
