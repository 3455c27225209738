/** Four different digits from 1 to 8, for the child to read aloud. */
export function drawDigits(random = Math.random): number[] {
  const digits: number[] = []
  while (digits.length < 4) {
    const digit = Math.floor(10 * random())
    if (digit >= 1 && digit <= 8 && !digits.includes(digit)) digits.push(digit)
  }
  return digits
}

/**
 * Which of the shown digits were heard at their place. The recognised text counts from the first place of the first
 * digit on; without it, the others are compared with the text's beginning.
 */
export function markDigits(shown: number[], text: string): boolean[] {
  const heard = [...text]
  const start = heard.indexOf(String(shown[0]))
  return shown.map((digit, index) => heard[start < 0 ? index - 1 : start + index] === String(digit))
}

const loudEnough = 0.15
const attemptsAtMost = 3

/** The microphone has heard something; what it said may still be unclear. */
export const isHeard = (peak: number) => peak > loudEnough

/** What comes of an attempt that did not pass: 2 not heard, 4 not understood, 5 no use in trying on. */
export function failedState({
  peak,
  attempts,
  refused,
}: {
  peak: number
  attempts: number
  /** The recogniser itself has failed. */
  refused: boolean
}): 2 | 4 | 5 {
  if (refused && attempts >= attemptsAtMost) return 5
  return isHeard(peak) ? 4 : 2
}
