/*
 * Checks how readDeployment layers its sources, with a real `deployment.json` in a temporary
 * folder that is removed at the end. Each test overwrites that one file before it reads, so none
 * depends on what another left. The list of folders begins with one that does not exist, which has
 * to pass without a complaint.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { deploymentAt } from '#common/deployment'
import { readDeployment } from './deployment-settings'

const folder = mkdtempSync(join(tmpdir(), 'deployment-'))
const write = (content: string) => writeFileSync(join(folder, 'deployment.json'), content)
// Without this the calls of `console.error` would add up from row to row, and the exact count
// below would fail.
afterEach(() => vi.restoreAllMocks())
afterAll(() => rmSync(folder, { recursive: true }))

test('the file changes the defaults, the environment changes both', () => {
  write('{"siteOrigin":"https://file","apiOrigin":"https://file"}')
  // `apiOrigin` stands in all three layers and ends as the environment's; `siteOrigin` keeps the
  // file's value over the service's.
  const settings = readDeployment([join(folder, 'none'), folder], {
    TAVOMI_SERVICE: 'http://127.0.0.1:1',
    TAVOMI_API_ORIGIN: 'https://environment',
    TAVOMI_RELAY_ORIGINS: '["https://more"]',
    TAVOMI_MOBILE_ORIGIN: 'https://phone',
    TAVOMI_PORTAL: '{"introduction":"https://film"}',
  })
  expect(settings).toMatchObject({
    siteOrigin: 'https://file',
    apiOrigin: 'https://environment',
    assetsOrigin: 'http://127.0.0.1:1',
    relayOrigins: ['https://more'],
    mobileOrigin: 'https://phone',
    portal: { introduction: 'https://film' },
  })
})

// An empty variable still counts as set: `parsed('')` gives back the empty text, which is no list.
test.for([
  ['{"apiOrigin":"api.example"}', {}, 'apiOrigin'],
  ['{"siteOrigin":""}', {}, 'siteOrigin'],
  ['{"logStore":[]}', {}, 'logStore'],
  ['{"portal":null}', {}, 'portal'],
  ['{"mobileOrigin":"phone"}', {}, 'mobileOrigin'],
  ['{"relayOrigins":["x"]}', {}, 'relayOrigins'],
  ['{"monitoringIgnored":"x"}', {}, 'monitoringIgnored'],
  ['{', {}, 'deployment.json'],
  ['{}', { TAVOMI_RELAY_ORIGINS: '' }, 'TAVOMI_RELAY_ORIGINS'],
  ['{}', { TAVOMI_SERVICE: 'x' }, 'TAVOMI_SERVICE'],
] as const)('the unusable %s %o is named, and changes nothing', ([content, environment, name]) => {
  const told = vi.spyOn(console, 'error').mockReturnValue()
  write(content)
  expect(readDeployment([join(folder, 'none'), folder], environment)).toEqual(deploymentAt())
  // Exactly one complaint for each row; for `{` it comes from the failed parse and carries the
  // file's path.
  expect(told.mock.calls).toEqual([[expect.stringContaining(name)]])
})
