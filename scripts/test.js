// `npm test [vitest arguments]`: sets up, checks, builds and runs every test.
import { nodeProgram } from './installers/node-program.js'
import { run, setUp } from './setup.js'

setUp()
nodeProgram('linux-x64')
const { check } = await import('./check.js')
const { build } = await import('./build.js')
await Promise.all([check(), build()])
run(process.execPath, ['node_modules/vitest/vitest.mjs', 'run', ...process.argv.slice(2)])
