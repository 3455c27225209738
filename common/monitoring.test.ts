// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { setMonitoringUser, startMonitoring } from './monitoring'

// The user set before the agent can listen is kept and handed over by the script's load event; a
// later one goes to the agent at once.
test('the agent hears who the student is, whichever of them comes first', () => {
  vi.stubGlobal('tavomiDeployment', { monitoringAppId: 'a', monitoringIgnored: [] })
  startMonitoring({ release: '1', development: false })
  setMonitoringUser(7, '小明')
  const users: unknown[] = []
  const setConfig = (change: { setUsername(): string; c1?: string }) =>
    users.push([change.setUsername(), change.c1])
  // Until now the agent's object has no setConfig, so user 7 has reached nobody.
  Object.assign((globalThis as { __bl?: object }).__bl!, { setConfig })
  document.querySelector('script')!.dispatchEvent(new Event('load'))
  setMonitoringUser(8)
  expect(users).toEqual([
    ['7', '小明'],
    ['8', undefined],
  ])
})
