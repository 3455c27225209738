import { arithmetic, countingWords, sieve, sorting } from './program-speed/calculating'
import { compiling } from './program-speed/compiling'
import { flock, stepOfClones } from './program-speed/moving'

/** Block programs beside JavaScript that does the same by hand, with the same conversions and target operations. */
const programs = { arithmetic, sieve, stepOfClones, flock, countingWords, sorting, compiling }

Object.assign(globalThis, { speedOf: (name: keyof typeof programs) => programs[name]() })
