import { mkdirSync, mkdtempSync, readFileSync, rmdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { SettingsStore } from './settings-store'

function newPath(): string {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-settings-'))
  onTestFinished(() => {
    vi.restoreAllMocks()
    rmSync(folder, { recursive: true })
  })
  return join(folder, 'config.json')
}
const written = (path: string) => JSON.parse(readFileSync(path, 'utf8'))

test('a setting that cannot be written yet holds, and is written as soon as possible', async () => {
  const told = vi.spyOn(console, 'error').mockReturnValue()
  const store = new SettingsStore(newPath())
  const obstacle = `${store.path}.new`
  mkdirSync(obstacle)
  store.set('volume', 3)
  expect(store.get('volume')).toBe(3)
  expect(told).toHaveBeenCalledOnce()
  rmdirSync(obstacle)
  await vi.waitFor(() => expect(written(store.path)).toEqual({ volume: 3 }), 5000)
})

test('settings that cannot be read yet are not overwritten, and come as soon as possible', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const path = newPath()
  mkdirSync(path)
  const store = new SettingsStore(path)
  store.set('volume', 3)
  store.set('guide', undefined)
  const heard = vi.fn()
  store.changes.on('change', heard)
  rmdirSync(path)
  writeFileSync(path, '{"token":"t","volume":1,"guide":true}')
  await vi.waitFor(() => expect(written(path)).toEqual({ token: 't', volume: 3 }), 5000)
  expect(store.values).toEqual({ token: 't', volume: 3 })
  expect(heard.mock.calls).toEqual([['token', 't']])
})
