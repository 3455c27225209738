import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startService } from './service'
import { Store } from './store'

test('what is confirmed is written, and only for this computer', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-service-'))
  const { origin, close } = await startService({
    folder,
    areas: [
      {
        name: 'notes',
        register({ app, store }) {
          const notes = store.table('notes', () => ({ texts: [] as string[] }))
          app.post('/notes', async ({ body }) => {
            notes.texts.push((body as { text: string }).text)
            store.changed('notes')
            return {}
          })
        },
      },
    ],
  })
  const send = (headers: Record<string, string>) =>
    fetch(`${origin}/notes`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...headers },
      body: '{"text":"小星星"}',
    })
  expect((await send({})).status).toBe(200)
  expect(JSON.parse(readFileSync(join(folder, 'notes.json'), 'utf8'))).toEqual({ texts: ['小星星'] })
  expect((await send({ origin: 'https://elsewhere.example' })).status).toBe(403)
  await close()
  rmSync(folder, { recursive: true })
})

test('what cannot be written now is written later', () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockReturnValue()
  const parent = mkdtempSync(join(tmpdir(), 'tavomi-service-'))
  onTestFinished(() => {
    vi.useRealTimers()
    vi.restoreAllMocks()
    rmSync(parent, { recursive: true })
  })
  const folder = join(parent, 'later')
  const store = new Store(folder)
  store.table('notes', () => ({ texts: ['小星星'] }))
  store.changed('notes')
  vi.advanceTimersByTime(100)
  mkdirSync(folder)
  vi.advanceTimersByTime(1000)
  expect(JSON.parse(readFileSync(join(folder, 'notes.json'), 'utf8'))).toEqual({ texts: ['小星星'] })
})
