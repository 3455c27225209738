import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startService } from './service'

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
