import type { Reporter, TestModule } from 'vitest/node'

/** Names the tests that passed only at their second try, and why: they are to be mended, not to be lived with. */
export default class SecondTries implements Reporter {
  onTestRunEnd(modules: readonly TestModule[]) {
    const names = modules.flatMap(module =>
      [...module.children.allTests('passed')]
        .filter(test => test.diagnostic()?.retryCount)
        .map(test => `  ${module.relativeModuleId}: ${test.name}\n    ${test.result().errors?.[0]?.stack}`),
    )
    if (names.length) console.log(`Passed only at a second try:\n${names.join('\n')}\n`)
  }
}
