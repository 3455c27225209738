import { createHmac, randomBytes } from 'node:crypto'
import type { MultipartFile, MultipartValue } from '@fastify/multipart'

/** Spelled so by the object storage. */
export type UploadForm = Partial<
  Record<
    'OSSAccessKeyId' | 'policy' | 'signature' | 'success_action_status' | 'callback' | 'key',
    MultipartValue<string>
  >
> & { file?: MultipartFile & { value?: undefined } }

export interface FormGrants {
  give(student: number, dir: string): { accessid: string; policy: string; signature: string }
  /** Whose upload it is, or why it is refused, as code and text. */
  check(field: (name: keyof UploadForm) => string): number | [code: string, text: string]
}

const validity = 600_000

/** Signed policies: each says until when and below which name a page may store a file. */
export function formGrants(now: () => number): FormGrants {
  const secret = randomBytes(32)
  const sign = (policy: string) => createHmac('sha1', secret).update(policy).digest('base64')
  return {
    give(student, dir) {
      const expiration = new Date(now() + validity).toISOString()
      const policy = Buffer.from(
        JSON.stringify({ student, expiration, conditions: [['starts-with', '$key', dir]] }),
      ).toString('base64')
      return { accessid: 'local', policy, signature: sign(policy) }
    },
    check(field) {
      const policy = field('policy')
      if (field('OSSAccessKeyId') !== 'local' || sign(policy) !== field('signature'))
        return ['SignatureDoesNotMatch', 'The signature does not match the policy.']
      const { student, expiration, conditions } = JSON.parse(Buffer.from(policy, 'base64').toString())
      if (Date.parse(expiration) < now()) return ['AccessDenied', 'The policy has expired.']
      if (!field('key').startsWith(conditions[0][2])) return ['AccessDenied', 'The policy has another key.']
      return student
    },
  }
}
