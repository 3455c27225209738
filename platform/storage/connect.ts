import type OSS from 'ali-oss'
import { deployment } from '#common/deployment'
import { relayed, unreachableHeader } from '#common/relay'
import { StorageError } from './storage-error'
import { type UploadOptions, uploadInParts } from './upload-in-parts'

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

export interface StorageClient {
  /** Stores a small object in one piece. */
  put(key: string, blob: Blob): Promise<void>
  /** Stores a file in parts, and gives the answer of the callback's receiver. */
  upload<Reply>(key: string, file: Promise<Blob>, options: UploadOptions): Promise<Reply>
}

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
  Object.assign(client, { _createBuffer: async (piece: Blob) => piece })

  return {
    async put(key, blob) {
      await client.put(key, blob, { timeout: 30_000, mime: blob.type }).catch(error => {
        throw new StorageError(error)
      })
    },
    upload: (key, file, options) => uploadInParts(client, key, file, options),
  }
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
