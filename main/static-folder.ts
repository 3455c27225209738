import { join } from 'node:path'

/** The built pages of the class client and the IDEs. */
export const staticFolder = join(import.meta.dirname, '../static')

/** What the operator adds, the same in a clone and in an installation: the Python interpreter and the robot's tools. */
export const toolsFolder = join(import.meta.dirname, '../../static')
