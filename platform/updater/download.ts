import { createHash } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { get, type IncomingMessage } from 'node:http'
import { get as getSecure } from 'node:https'
import { pipeline } from 'node:stream/promises'
import { clearAway } from '#platform/disk/held-files'

export interface Progress {
  /** 0 to 100, with fractions. */
  percent: number
  /** Bytes received so far. */
  transferred: number
}

export interface DownloadOptions {
  /** Sum of the whole file, as base64 or as hexadecimal digits. */
  sha512: string
  size?: number
  signal: AbortSignal
  onProgress(progress: Progress): void
  /** Without a byte for so long the download has failed. */
  silence?: number
}

/** The source did not answer, fell silent or broke off; another one may do better. */
export class ConnectionLost extends Error {}

/** The source has answered that it does not give the package. */
export class PackageRefused extends Error {
  constructor(readonly status: number) {
    super(`The package cannot be loaded: HTTP status ${status}`)
  }
}

/** Further addresses that a source may send on to. */
const mostRedirects = 5

/** Loads a file and keeps it only when its sum is right. */
export async function download(address: string, file: string, options: DownloadOptions): Promise<void> {
  const { sha512, signal, onProgress, silence = 60_000 } = options
  if (!/^([0-9a-f]{128}|[0-9A-Za-z+/]{86}==)$/i.test(sha512 ?? ''))
    throw new Error('The package has no checksum')
  try {
    const reply = await open(address, signal, silence)
    const total = Number(reply.headers['content-length']) || options.size || 0
    const hash = createHash('sha512')
    let transferred = 0
    reply.on('data', (chunk: Buffer) => {
      hash.update(chunk)
      transferred += chunk.length
      onProgress({ percent: total ? Math.min(100, (100 * transferred) / total) : 0, transferred })
    })
    await pipeline(reply, createWriteStream(file), { signal })
    const sum = hash.digest()
    if (sum.toString(sha512.length === 128 ? 'hex' : 'base64') !== normalised(sha512))
      throw new Error('The checksum of the package is wrong')
  } catch (error) {
    await clearAway(file)
    // Failures of the network and of streams carry a code, ours do not.
    const { code, message } = error as NodeJS.ErrnoException
    throw code && !signal.aborted && code !== 'ENOSPC' ? new ConnectionLost(message) : error
  }
}

/** Hexadecimal digits come in either letter case; base64 does not. */
function normalised(sha512: string): string {
  return sha512.length === 128 ? sha512.toLowerCase() : sha512
}

function open(
  address: string,
  signal: AbortSignal,
  silence: number,
  redirects = mostRedirects,
): Promise<IncomingMessage> {
  return new Promise((done, fail) => {
    const request = (address.startsWith('https:') ? getSecure : get)(
      address,
      { signal, timeout: silence },
      reply => {
        const { statusCode = 0, headers } = reply
        if (statusCode === 200) return done(reply)
        reply.resume()
        if (redirects && headers.location && URL.canParse(headers.location, address))
          done(open(new URL(headers.location, address).href, signal, silence, redirects - 1))
        else fail(new PackageRefused(statusCode))
      },
    )
    request.on('timeout', () => request.destroy(new ConnectionLost('The download has stopped')))
    request.on('error', fail)
  })
}
