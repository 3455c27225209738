/*
 * Plays an update that is given up while its package is being unpacked. The messages go through
 * updateHandlers as the portal would send them, while download and install are replaced, so the
 * test decides when unpacking ends. The version must still be listed, but the page hears nothing
 * and no box is opened.
 */
import { rmSync } from 'node:fs'
import { afterAll, expect, test, vi } from 'vitest'
import type { Application } from '../application'
import { userDataFolder } from '../user-data'
import { updateHandlers } from './update-app'

/**
 * Hoisted with the vi.mock calls, whose factories run before ordinary constants of this module
 * exist.
 */
const held = vi.hoisted(() => ({
  endUnpacking: undefined as (() => void) | undefined,
  listVersion: vi.fn(),
  askBox: vi.fn(),
}))
vi.mock('./updates-folder', () => ({ installation: { folder: 'app' } }))
vi.mock('./windows-program-list', () => ({ listVersion: held.listVersion }))
vi.mock('../user-data', async () => {
  const { mkdtempSync } = await import('node:fs')
  const { tmpdir } = await import('node:os')
  return { userDataFolder: mkdtempSync(`${tmpdir()}/tavomi-`) }
})
vi.mock('#platform/shell/message-box', () => ({ askBox: held.askBox }))
// The rest stays real, as the update code tests errors with `instanceof` against this module's
// classes.
vi.mock(import('#platform/updater/download'), async original => ({
  ...(await original()),
  download: async () => {},
}))
vi.mock('#platform/updater/installed-versions', () => ({
  install: () => new Promise<void>(done => (held.endUnpacking = done)),
}))

afterAll(() => rmSync(userDataFolder, { recursive: true }))

test('a version that is unpacked when a lesson comes near is listed, and nobody is asked for a restart', async () => {
  const send = vi.fn()
  const app = { mainWindow: { send } } as unknown as Application
  const tell = (name: 'set_update_info' | 'start_download_app' | 'end_download_app', ...given: unknown[]) =>
    (updateHandlers[name] as (...given: unknown[]) => void)(app, undefined, ...given)
  tell('set_update_info', { version: '2.0.0', resource_url: 'http://files/2.zip' })
  tell('start_download_app')
  // Once install has been called the download is over, so the abort falls into the unpacking.
  await vi.waitFor(() => expect(held.endUnpacking).toBeDefined())
  tell('end_download_app')
  held.endUnpacking!()
  await vi.waitFor(() => expect(held.listVersion).toHaveBeenCalledExactlyOnceWith('2.0.0'))
  // Lets the remaining promise steps run first; otherwise a late message or question would go
  // unnoticed.
  await new Promise(done => setTimeout(done))
  expect([send.mock.calls, held.askBox.mock.calls]).toEqual([[], []])
})
