import './worker-window'
import type { StorageCredentials } from './connect'
import { openLibrary } from './library'
import { StorageError } from './storage-error'
import { uploadInParts } from './upload-in-parts'

/** Milliseconds in which the storage must have answered: the student waits. */
const silence = 20_000
/** Bytes in a millisecond: a slow line needs its time. */
const slowest = 10

/** What a page wants to have stored. The file follows through the port that comes along. */
export interface Task {
  credentials: StorageCredentials
  key: string
  mime: string
  inParts: boolean
  /** What the shell has put into the page: where the storage is, and the way there. */
  shell: object
}

/** Errors lose what is our own on their way to the page. */
type PlainError = Pick<StorageError, 'name' | 'message' | 'status'>

/** What the page hears; a reply or an error is the last. */
export type News =
  | { started: true }
  | { progress: number }
  | { failure: PlainError }
  | { asksCallback: true }
  | { error: PlainError }
  | { reply: unknown }

self.onmessage = async ({ data: task, ports }: MessageEvent<Task>) => {
  const port = ports[0]!
  port.postMessage({ started: true } satisfies News)
  Object.assign(self, task.shell)
  try {
    port.postMessage({ reply: await store(task, port) } satisfies News)
  } catch (error) {
    port.postMessage({ error: plain(error) } satisfies News)
  }
}

async function store({ credentials, key, mime, inParts }: Task, port: MessagePort): Promise<unknown> {
  const tell = (news: News) => port.postMessage(news)
  const client = openLibrary(credentials)
  const file = next<Blob>(port)
  if (!inParts) {
    const blob = await file
    await client.put(key, blob, { timeout: silence + blob.size / slowest, mime })
    return
  }
  return uploadInParts(client, key, file, {
    mime,
    callback() {
      tell({ asksCallback: true })
      return next(port)
    },
    onProgress: progress => tell({ progress }),
    onFailure: error => tell({ failure: plain(error) }),
  })
}

function next<Message>(port: MessagePort): Promise<Message> {
  return new Promise(done => {
    port.onmessage = ({ data }) => done(data)
  })
}

function plain(error: unknown): PlainError {
  const { name, message, status } = new StorageError(error)
  return { name, message, status }
}
