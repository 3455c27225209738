/** Id of the student whose account the first start makes; areas give this student something to begin with. */
export const firstStudent = 1001
