import { createHmac, randomBytes } from 'node:crypto'
import type { MultipartFile, MultipartValue } from '@fastify/multipart'

export type UploadForm = Partial<
  Record<
    'OSSAccessKeyId' | 'policy' | 'signature' | 'success_action_status' | 'callback' | 'key',
    MultipartValue<string>
  >
> & { file?: MultipartFile & { value?: undefined } }

export interface FormGrants {
  give(dir: string): { accessid: string; policy: string; signature: string }
  /** Why an upload is refused, as code and text; undefined for one that may be stored. */
  problem(field: (name: keyof UploadForm) => string): [code: string, text: string] | undefined
}

const validity = 600_000

/** Signed policies: each says until when and below which name a page may store a file. */
export function formGrants(now: () => number): FormGrants {
  const secret = randomBytes(32)
  const sign = (policy: string) => createHmac('sha1', secret).update(policy).digest('base64')
  return {
    give(dir) {
      const expiration = new Date(now() + validity).toISOString()
      const policy = Buffer.from(
        JSON.stringify({ expiration, conditions: [['starts-with', '$key', dir]] }),
      ).toString('base64')
      return { accessid: 'local', policy, signature: sign(policy) }
    },
    problem(field) {
      const policy = field('policy')
      if (field('OSSAccessKeyId') !== 'local' || sign(policy) !== field('signature'))
        return ['SignatureDoesNotMatch', 'The signature does not match the policy.']
      const { expiration, conditions } = JSON.parse(Buffer.from(policy, 'base64').toString())
      if (Date.parse(expiration) < now()) return ['AccessDenied', 'The policy has expired.']
      if (!field('key').startsWith(conditions[0][2])) return ['AccessDenied', 'The policy has another key.']
    },
  }
}
