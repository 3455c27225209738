import type OSS from 'ali-oss'
import { nextTurn } from '#common/next-turn'
import { StorageError } from './storage-error'

export interface UploadOptions {
  /** Media type of the file. */
  mime: string
  /** What the storage tells, and whom: asked for once the parts are there. Without it nobody hears of the file. */
  callback: () => Promise<{ url: string; body: string; contentType: string }>
  /** Fraction of the file that is stored, after each part. */
  onProgress?: (fraction: number) => void
  /** An attempt has failed; another may follow. */
  onFailure?: (error: StorageError) => void
}

interface Begun {
  uploadId: string
  stored: { number: number; etag: string }[]
}

const partSize = 524_288
const retries = 3
/** Bytes in a millisecond, on a slow line. */
const slowest = 10

/**
 * Stores a file one part after the other. The storage is told of it while the file is still made. A broken upload goes
 * on where it was, or starts anew when the storage has given it up.
 */
export async function uploadInParts<Reply>(
  client: OSS,
  key: string,
  file: Promise<Blob>,
  { mime, callback, onProgress, onFailure }: UploadOptions,
): Promise<Reply> {
  let begun: Begun | undefined
  let failures = 0

  const insist = async <Value>(step: (timeout: number) => Promise<Value>): Promise<Value> => {
    for (;;)
      try {
        return await step(15_000 + 5_000 * failures)
      } catch (error) {
        const failure = new StorageError(error)
        onFailure?.(failure)
        if (failures++ === retries) throw failure
        // What the storage has refused, such as an upload that it no longer has, it refuses again.
        if (failure.status > 0 && failure.status < 500) begun = undefined
      }
  }

  const begin = async (timeout: number): Promise<Begun> => {
    begun ??= { ...(await client.initMultipartUpload(key, { mime, timeout })), stored: [] }
    return begun
  }

  const sendParts = async (blob: Blob, timeout: number): Promise<Begun> => {
    const upload = await begin(timeout)
    const { uploadId, stored } = upload
    const count = Math.max(1, Math.ceil(blob.size / partSize))
    const part = (number: number) => blob.slice((number - 1) * partSize, number * partSize)
    let next = part(stored.length + 1)
    while (stored.length < count) {
      const number = stored.length + 1
      // A first silence is most often that of a dead connection: a new one comes sooner than the time of a slow line.
      const sending = failures ? next.size / slowest : 0
      const options = { mime, timeout: timeout + sending, disabledMD5: true }
      const sent = client.uploadPart(key, uploadId, number, next, 0, next.size, options)
      // To cut a piece takes the browser a while: it does so once the one before is on its way.
      const cut = nextTurn().then(() => part(number + 1))
      const [{ etag }, piece] = await Promise.all([sent, cut])
      next = piece
      stored.push({ number, etag })
      onProgress?.(number / (count + 1))
    }
    return upload
  }

  await insist(begin)
  const blob = await file
  await insist(timeout => sendParts(blob, timeout))
  const told = await callback()
  const { data } = await insist(async timeout => {
    const { uploadId, stored } = await sendParts(blob, timeout)
    const options = { timeout, callback: told } as OSS.CompleteMultipartUploadOptions
    return client.completeMultipartUpload(key, uploadId, stored, options)
  })
  onProgress?.(1)
  return data as Reply
}
