import type OSS from 'ali-oss'
import { deployment } from '#common/deployment'
import { relayed, unreachableHeader } from '#common/relay'

/** Temporary credentials, as the service hands them out for one upload. */
export interface StorageCredentials {
  accessKey: string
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

export interface UploadOptions {
  callback: { url: string; body: string; contentType: string }
  /** Fraction of the file that is stored, after each part. */
  onProgress?: (fraction: number) => void
  /** An attempt has failed; another may follow. */
  onFailure?: (error: StorageError) => void
}

export interface StorageClient {
  /** Stores a small object in one piece. */
  put(key: string, blob: Blob): Promise<void>
  /** Stores a file in parts, takes a broken upload up again or starts it anew, and gives the answer of the callback's receiver. */
  upload<Reply>(key: string, blob: Blob, options: UploadOptions): Promise<Reply>
}

/** What may be told of a failure: the client library's own errors hold the credentials. */
export class StorageError extends Error {
  override readonly name: string
  readonly status: number
  readonly cancelled: boolean

  constructor(error: unknown) {
    const { name = 'Error', message = '', status = 0 } = (error ?? {}) as Partial<StorageError>
    super(message)
    this.name = name
    this.status = status
    this.cancelled = name === 'cancel'
  }
}

const partSize = 524_288
const retries = 3

/** The client library is large: whoever will upload something soon has it loaded meanwhile. */
export const loadClient = () => import('ali-oss')

export async function connect(credentials: StorageCredentials): Promise<StorageClient> {
  const { default: Client } = await loadClient()
  const client = new Client({
    accessKeyId: credentials.accessKey,
    accessKeySecret: credentials.asscessSecret,
    stsToken: credentials.token,
    bucket: credentials.bucket,
    region: credentials.endpoint,
    secure: true,
    urllib: { request: send },
  } as OSS.Options)
  // The library would read every part into the page first, which takes the browser as long as the sending.
  const pieces = { _createBuffer: async (file: Blob, start: number, end: number) => file.slice(start, end) }
  Object.assign(client, pieces)

  return {
    async put(key, blob) {
      await client.put(key, blob, { timeout: 30_000, mime: blob.type }).catch(fail)
    },
    async upload<Reply>(key: string, blob: Blob, { callback, onProgress, onFailure }: UploadOptions) {
      let checkpoint: OSS.Checkpoint | undefined
      for (let retry = 0; ; retry++) {
        try {
          const result = await client.multipartUpload(key, blob, {
            mime: blob.type,
            partSize,
            parallel: 1,
            timeout: 15_000 + 5_000 * retry,
            checkpoint,
            callback,
            progress: async (fraction: number, reached?: OSS.Checkpoint) => {
              checkpoint = reached
              onProgress?.(fraction)
            },
          } as OSS.MultipartUploadOptions)
          return (result as unknown as { data: Reply }).data
        } catch (error) {
          const failure = new StorageError(error)
          onFailure?.(failure)
          if (retry === retries || failure.cancelled) throw failure
          // What the storage has refused, such as an upload that it no longer has, it refuses again.
          if (failure.status > 0 && failure.status < 500) checkpoint = undefined
        }
      }
    },
  }
}

function fail(error: unknown): never {
  throw new StorageError(error)
}

interface Sent {
  method: string
  headers: Record<string, string>
  content?: BodyInit
  timeout?: number
}

/** The library's transport, so that its requests take the relay as all others do. */
async function send(address: string, { method, headers, content, timeout = 60_000 }: Sent) {
  try {
    const reply = await fetch(relayed(storageAddress(address)), {
      method,
      headers,
      body: content,
      signal: AbortSignal.timeout(timeout),
    })
    if (reply.headers.has(unreachableHeader)) throw new TypeError('The storage cannot be reached')
    const answer = { status: reply.status, headers: Object.fromEntries(reply.headers) }
    return { ...answer, data: await reply.text(), res: answer }
  } catch (error) {
    const { name, message } = error as Error
    const timedOut = name === 'TimeoutError'
    throw Object.assign(new Error(message), {
      name: timedOut ? 'ResponseTimeoutError' : 'RequestError',
      status: timedOut ? -2 : -1,
    })
  }
}

/** The library makes its address of bucket and region; the settings can put another host in their place. */
function storageAddress(address: string): string {
  const { storageOrigin } = deployment()
  if (!storageOrigin) return address
  const { pathname, search } = new URL(address)
  return `${storageOrigin.replace(/\/$/, '')}${pathname}${search}`
}
