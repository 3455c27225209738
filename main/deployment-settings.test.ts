import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { readDeployment } from './deployment-settings'

test('the file changes the defaults, the environment changes both', () => {
  const folder = mkdtempSync(join(tmpdir(), 'deployment-'))
  writeFileSync(join(folder, 'deployment.json'), '{"siteOrigin":"https://file","apiOrigin":"https://file"}')
  const settings = readDeployment(folder, {
    TAVOMI_SERVICE: 'http://127.0.0.1:1',
    TAVOMI_API_ORIGIN: 'https://environment',
    TAVOMI_RELAY_ORIGINS: '["https://more"]',
  })
  rmSync(folder, { recursive: true })
  expect(settings).toMatchObject({
    siteOrigin: 'https://file',
    apiOrigin: 'https://environment',
    assetsOrigin: 'http://127.0.0.1:1',
    relayOrigins: ['https://more'],
  })
})
