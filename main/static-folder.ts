import { existsSync } from 'node:fs'
import { join } from 'node:path'

/** The built pages of the class client and the IDEs. */
export const staticFolder = join(import.meta.dirname, '../static')

const root = join(import.meta.dirname, '../..')
const ofSystem = join(root, 'tools', process.platform)

/** What the operator adds: the Python interpreter and the robot's tools. A clone has a folder of them for each system. */
export const toolsFolder = existsSync(ofSystem) ? ofSystem : join(root, 'static')
