import { request as plain } from 'node:http'
import { request as secured } from 'node:https'

const pieceSize = 65_536
const boundary = 'tavomi-speed-test'

/**
 * Sends a form with a file of so many zeros, and tells how many of them have left. A page cannot measure that: what lies
 * between it and the network takes everything at once.
 */
export function sendZeros(
  address: string,
  {
    size,
    fields,
    progress,
    signal,
  }: {
    size: number
    fields: Record<string, string>
    progress: (sent: number) => void
    signal: AbortSignal
  },
): Promise<void> {
  const part = `--${boundary}\r\nContent-Disposition: form-data; name=`
  const head = [
    ...Object.entries(fields).map(([name, value]) => `${part}"${name}"\r\n\r\n${value}\r\n`),
    `${part}"files"; filename="zeros"\r\nContent-Type: application/octet-stream\r\n\r\n`,
  ].join('')
  const tail = `\r\n--${boundary}--\r\n`
  return new Promise((resolve, reject) => {
    const request = (address.startsWith('https:') ? secured : plain)(address, {
      method: 'POST',
      signal,
      headers: {
        'content-type': `multipart/form-data; boundary=${boundary}`,
        'content-length': Buffer.byteLength(head) + size + Buffer.byteLength(tail),
      },
    })
    request.on('error', reject)
    request.on('response', response => response.resume().on('end', resolve).on('error', reject))
    request.write(head)
    const piece = new Uint8Array(pieceSize)
    const write = (sent: number) => {
      if (sent) progress(sent)
      if (signal.aborted) return
      if (sent === size) request.end(tail)
      else {
        const next = Math.min(pieceSize, size - sent)
        request.write(piece.subarray(0, next), failure => failure || write(sent + next))
      }
    }
    write(0)
  })
}
