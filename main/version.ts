import { readFileSync } from 'node:fs'
import { join } from 'node:path'

/** The built program lies in `dist/main`, below the package file of its version. */
const packageFile = join(import.meta.dirname, '../../package.json')

export const applicationVersion: string = JSON.parse(readFileSync(packageFile, 'utf8')).version
