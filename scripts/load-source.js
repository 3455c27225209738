import { join } from 'node:path'
import { runnerImport } from 'vite'
import { root } from './setup.js'

/** What a TypeScript file of the project exports. */
export async function loadSource(file) {
  const { module } = await runnerImport(join(root, file), { configFile: false, logLevel: 'error', root })
  return module
}
