import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

/** The package file of this version lies above the sources, and two folders above the built program. */
const packageFile = ['../package.json', '../../package.json']
  .map(path => join(import.meta.dirname, path))
  .find(existsSync)!

export const applicationVersion: string = JSON.parse(readFileSync(packageFile, 'utf8')).version
