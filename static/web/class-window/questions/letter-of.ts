/** Options are named A, B, C … */
export const letterOf = (option: number) => String.fromCharCode(65 + option)
