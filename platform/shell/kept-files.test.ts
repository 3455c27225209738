import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import type { PageSession } from './browser-control'
import { KeptFiles } from './kept-files'

const folder = mkdtempSync(join(tmpdir(), 'kept-'))
afterAll(() => rmSync(folder, { recursive: true }))

/** How often the browser is told to forget its files while two windows open after a start. */
async function forgotten(): Promise<number> {
  const send = vi.fn(async () => {})
  const files = new KeptFiles(folder, join(folder, 'note'))
  for (let window = 0; window < 2; window++) await files.renew({ send } as unknown as PageSession)
  return send.mock.calls.length
}

test('files that changed under their names between two starts are forgotten, once', async () => {
  mkdirSync(join(folder, 'renderer/scripts'), { recursive: true })
  const script = join(folder, 'renderer/scripts/start-M9Av_S4P.js')
  writeFileSync(script, 'damaged')
  expect(await forgotten()).toBe(1)
  expect(await forgotten()).toBe(0)
  writeFileSync(script, 'good')
  expect(await forgotten()).toBe(1)
})
