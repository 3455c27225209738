/*
 * Starts real services on temporary folders and checks what their answers promise about the files.
 * The helper `notes` sets up one area with a single table: a POST adds a text and marks the table
 * as changed, and the service flushes the store before the answer leaves. The tests then compare
 * the status of an answer with what `written` finds on disk.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { startService } from './service'

afterEach(() => void vi.restoreAllMocks())

function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-service-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  return folder
}

/**
 * Gives undefined while the file is missing, unreadable or no JSON, so that polling can go on
 * until it is there.
 */
const written = (folder: string) => {
  try {
    return JSON.parse(readFileSync(join(folder, 'notes.json'), 'utf8'))
  } catch {
    return undefined
  }
}

/** A service that keeps notes. */
async function notes(folder = join(newFolder(), 'notes')) {
  const service = await startService({
    folder,
    areas: [
      {
        name: 'notes',
        register({ app, store }) {
          const notes = store.table('notes', () => ({ texts: [] as string[] }))
          app.get('/notes', async () => notes)
          app.post('/notes', async ({ body }) => {
            notes.texts.push((body as { text: string }).text)
            store.changed('notes')
            return {}
          })
        },
      },
    ],
  })
  // Callbacks run in reverse order, so the service closes, which flushes its store once more,
  // before `newFolder` removes the folder.
  onTestFinished(service.close)
  const add = async (text: string, headers: Record<string, string> = {}) => {
    const reply = await fetch(`${service.origin}/notes`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...headers },
      body: JSON.stringify({ text }),
    })
    return reply.status
  }
  const read = async () => (await fetch(`${service.origin}/notes`)).status
  return { folder, service, add, read }
}

test('what is confirmed is written, and only for this account of this computer', async () => {
  const { folder, add } = await notes()
  expect(await add('小星星')).toBe(200)
  expect(written(folder)).toEqual({ texts: ['小星星'] })
  // The mask keeps the bits of group and others: 0o700 & 0o077 is 0, while 0o644 would leave
  // 0o044.
  for (const path of [folder, join(folder, 'notes.json')]) expect(statSync(path).mode & 0o077).toBe(0)
  expect(await add('小月亮', { origin: 'https://elsewhere.example' })).toBe(403)
})

test('what cannot be written is not confirmed, and written as soon as it can be', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const { folder, add, read } = await notes()
  // Nothing can be renamed to a folder.
  mkdirSync(join(folder, 'notes.json'))
  // The POST fails because its flush throws in `onSend`; the GET meets the same error there but is
  // answered, as it confirms nothing new.
  expect([await add('小星星'), await read()]).toEqual([500, 200])
  rmdirSync(join(folder, 'notes.json'))
  // No request is sent while polling, so the write has to come without one. The text is still in
  // the table, as the handler added it before the flush failed.
  await expect.poll(() => written(folder), { timeout: 5000 }).toEqual({ texts: ['小星星'] })
  expect(await add('小月亮')).toBe(200)
})

test.each([
  ['empty', ''],
  ['cut off', '{"texts":["小'],
  ['no record', 'null'],
])('the service starts with a table that is %s, and sets it aside', async (_name, damaged) => {
  vi.spyOn(console, 'error').mockReturnValue()
  const folder = newFolder()
  writeFileSync(join(folder, 'notes.json'), damaged)
  const { add } = await notes(folder)
  expect(await add('小星星')).toBe(200)
  expect(written(folder)).toEqual({ texts: ['小星星'] })
  const aside = readdirSync(folder).find(name => name.endsWith('.damaged'))!
  expect(readFileSync(join(folder, aside), 'utf8')).toBe(damaged)
})

test('a second service on the same port leaves the files of the first alone', async () => {
  const { folder, service } = await notes()
  const register = vi.fn()
  const port = Number(new URL(service.origin).port)
  const second = startService({ folder, port, areas: [{ name: 'second', register }] })
  await expect(second).rejects.toMatchObject({ code: 'EADDRINUSE' })
  // Areas register only after the port is taken, so a call here would mean that the second service
  // had already opened the store in the first one's folder.
  expect(register).not.toHaveBeenCalled()
})
