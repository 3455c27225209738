import { staticFolder } from '../static-folder'
import { userDataFolder } from '../user-data'

/** The Python interpreter of this computer. */
export function python() {
  return {
    /** Answers what is wrong with the interpreter, or nothing. */
    async selfTest() {
      // Loaded when first needed: the terminal comes with a native part.
      const [{ selfTest }, { findInterpreter }] = await Promise.all([
        import('../python/self-test'),
        import('../python/interpreter'),
      ])
      const interpreter = findInterpreter({ os: process.platform, staticFolder, environment: process.env })
      return selfTest(interpreter, userDataFolder)
    },
  }
}
