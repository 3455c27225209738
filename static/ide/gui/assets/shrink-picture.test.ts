// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { sizeVector } from './shrink-picture'

// jsdom has no `matchMedia`, and hoisting puts this one in place before the imports are evaluated.
vi.hoisted(() => Object.assign(globalThis, { matchMedia: () => ({ matches: false }) }))

const svg = (attributes: string) => `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}><g/></svg>`

// 10cm is 10 * 96 / 2.54, rounded to 378 pixels. 60in would be 5760 by 1920, and is divided by six
// to fit the stage. Rows without a size must come back unchanged: no view box, no paper unit, or
// one side in percent.
test.for([
  ['width="10cm" height="5cm" viewBox="0 0 10 5"', [378, 189]],
  ['width="100mm" height="50mm" viewBox="0 0 10000 5000"', [378, 189]],
  ['width="72pt" height="1in" viewBox="0 0 9 9"', [96, 96]],
  ['width="60in" height="20in" viewBox="0 0 60 20"', [960, 320]],
  ['width="10cm" height="5cm"'],
  ['width="100" height="50px" viewBox="0 0 10 5"'],
  ['width="10cm" height="100%" viewBox="0 0 10 5"'],
] as const)('a vector of %s', ([attributes, size]) => {
  const text = svg(attributes)
  const sized = new TextDecoder().decode(sizeVector(new TextEncoder().encode(text)))
  if (!size) return expect(sized).toBe(text)
  const root = new DOMParser().parseFromString(sized, 'image/svg+xml').documentElement
  expect(['width', 'height'].map(side => Math.round(Number(root.getAttribute(side))))).toEqual(size)
})
