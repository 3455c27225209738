/** The lights of the robot's face. */
export const face = { columns: 16, rows: 8 }

/** Columns that a digit takes, with the gap to the next one. */
export const digitWidth = 4

/** The places where a digit fits on the face, from the left: 1, 2 … */
export const facePositions = Array.from({ length: face.columns / digitWidth }, (_, index) => `${index + 1}`)
