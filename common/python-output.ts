/** Nobody reads more than the newest letters of a program that prints without end. */
export const newestLetters = 200_000
