import type { Area } from '#service/core/service'

/** Stands for the lessons in a service without them: the students up to this number belong to every class. */
export const bookings = (last: number): Area => ({
  name: 'bookings',
  register: ({ fields }) => fields.add('seat', ({ student }) => ({ isBooked: student <= last })),
})
