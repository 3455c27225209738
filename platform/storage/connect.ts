import { shellGlobals } from '#common/deployment'
import { StorageError } from './storage-error'
import type { UploadOptions } from './upload-in-parts'
import type { News, Task } from './worker'

/** Temporary credentials, as the service hands them out for one upload. */
export interface StorageCredentials {
  accessKey: string
  /** Spelled so by the service. */
  asscessSecret: string
  token: string
  bucket: string
  endpoint: string
  /** Prefix of new keys. */
  dir: string
  /** Public base address: an object lies at `host`/key. */
  host: string
  /** Where the storage delivers the record of a finished upload. */
  callback: string
}

export interface StorageClient {
  /** Stores a small object in one piece. */
  put(key: string, blob: Blob): Promise<void>
  /** Stores a file in parts, and gives the answer of the callback's receiver. */
  upload<Reply>(key: string, file: Promise<Blob>, options: UploadOptions): Promise<Reply>
}

/** Milliseconds in which the worker must have begun: a browser can hold it back for ever, without an error. */
const patience = 15_000

let worker: Worker | undefined

/** Sends all files, since a page that saves is busy. Whoever will upload something soon has it ready. */
export function prepareStorage(): Worker {
  if (worker) return worker
  const started = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name: 'storage' })
  started.addEventListener('error', () => giveUp(started), { once: true })
  worker = started
  return started
}

/** The next upload tries again. */
function giveUp(storage: Worker): void {
  storage.terminate()
  if (worker === storage) worker = undefined
}

export function connect(credentials: StorageCredentials): StorageClient {
  return {
    put: (key, blob) => run({ credentials, key, mime: blob.type, inParts: false }, Promise.resolve(blob)),
    upload: (key, file, { mime, ...options }) =>
      run({ credentials, key, mime, inParts: true }, file, options),
  }
}

function run<Reply>(
  task: Omit<Task, 'shell'>,
  file: Promise<Blob>,
  { callback, onProgress, onFailure }: Partial<UploadOptions> = {},
): Promise<Reply> {
  const storage = prepareStorage()
  const { port1: port, port2 } = new MessageChannel()
  const ended = new AbortController()
  const upload = new Promise<Reply>((done, fail) => {
    const lost = () => fail(new StorageError({ message: 'The uploads could not be started' }))
    const late = setTimeout(() => {
      giveUp(storage)
      lost()
    }, patience)
    ended.signal.addEventListener('abort', () => clearTimeout(late))
    port.onmessage = ({ data }: MessageEvent<News>) => {
      clearTimeout(late)
      if ('started' in data) return
      if ('progress' in data) onProgress?.(data.progress)
      else if ('failure' in data) onFailure?.(new StorageError(data.failure))
      else if ('asksCallback' in data) callback?.().then(answer => port.postMessage(answer), fail)
      else if ('error' in data) fail(new StorageError(data.error))
      else done(data.reply as Reply)
    }
    storage.addEventListener('error', lost, ended)
    file.then(blob => port.postMessage(blob), fail)
  })
  const { tavomiDeployment, tavomiRelay } = shellGlobals()
  storage.postMessage({ ...task, shell: { tavomiDeployment, tavomiRelay } } satisfies Task, [port2])
  return upload.finally(() => {
    port.close()
    ended.abort()
  })
}
