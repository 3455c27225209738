import type OSS from 'ali-oss'
import { expect, test } from 'vitest'
import { uploadInParts } from './upload-in-parts'

const part = 524_288

test('a line that is too slow for the first time limit gets the time that its parts take', async () => {
  const limits: number[] = []
  /** At 16 KB/s. */
  const uploadPart = async (...[, , , , , size, options]: Parameters<OSS['uploadPart']>) => {
    const { timeout } = options as { timeout: number }
    limits.push(timeout)
    if (size / 16 > timeout) throw { name: 'ResponseTimeoutError', status: -1 }
    return { etag: '' }
  }
  const client = {
    initMultipartUpload: async () => ({ uploadId: '' }),
    uploadPart,
    completeMultipartUpload: async () => ({ data: '已保存' }),
  }
  const file = Promise.resolve(new Blob([new Uint8Array(4 * part)]))
  const callback = async () => ({ url: '', body: '', contentType: '' })
  const upload = uploadInParts(client as unknown as OSS, 'a.sb3', file, { mime: '', callback })
  expect(await upload).toBe('已保存')
  // A dead connection soon gives way to a new one.
  expect(limits[0]).toBe(15_000)
  expect(limits).toHaveLength(5)
})
