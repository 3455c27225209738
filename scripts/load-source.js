import { join } from 'node:path'
import { createRunnableDevEnvironment, resolveConfig } from 'vite'
import { root } from './setup.js'

let opened

/** It stays open: what sources import later, such as the service's films, comes through it too. */
async function open() {
  const settings = { configFile: false, envDir: false, logLevel: 'error', root }
  const resolve = { external: true, mainFields: [], conditions: ['node'] }
  const environments = { sources: { consumer: 'server', dev: { moduleRunnerTransform: true }, resolve } }
  const config = await resolveConfig({ ...settings, environments }, 'serve')
  const environment = createRunnableDevEnvironment('sources', config, { hot: false })
  await environment.init()
  return environment
}

/** What a TypeScript file of the project exports. */
export async function loadSource(file) {
  opened ??= open()
  const { runner } = await opened
  return runner.import(join(root, file))
}
