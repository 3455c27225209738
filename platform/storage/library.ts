import OSS from 'ali-oss'
import { deployment } from '#common/deployment'
import { relayed, unreachableHeader } from '#common/relay'
import type { StorageCredentials } from './connect'

/** The storage's own client library. */
export function openLibrary(credentials: StorageCredentials): OSS {
  const client = new OSS({
    accessKeyId: credentials.accessKey,
    accessKeySecret: credentials.asscessSecret,
    stsToken: credentials.token,
    bucket: credentials.bucket,
    region: credentials.endpoint,
    secure: true,
    urllib: { request: send },
  } as OSS.Options)
  // It would read every part into memory first, which takes the browser as long as the sending.
  return Object.assign(client, { _createBuffer: async (piece: Blob) => piece })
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
      // The storage knows neither cookies nor copies, and the browser is quicker without looking for them.
      credentials: 'omit',
      cache: 'no-store',
      signal: AbortSignal.timeout(timeout),
    })
    if (reply.headers.has(unreachableHeader)) throw new TypeError('The storage cannot be reached')
    const answer = { status: reply.status, headers: Object.fromEntries(reply.headers) }
    // To a part there is nothing but a head, and the next one waits for it.
    const data = answer.headers['content-length'] === '0' ? '' : await reply.text()
    return { ...answer, data, res: answer }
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
