/*
 * Hashes passwords with scrypt under a fresh random salt, and checks one by hashing it again with
 * the salt read from the stored text.
 */
import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'

const length = 32

/** A salted hash, as it is stored. */
export function hashPassword(password: string): string {
  const salt = randomBytes(16)
  return `${salt.toString('base64url')}.${scryptSync(password, salt, length).toString('base64url')}`
}

export function isPassword(password: string, stored: string): boolean {
  const [salt = '', hash = ''] = stored.split('.')
  // Both buffers must have the same length, or this throws instead of answering false.
  return timingSafeEqual(
    Buffer.from(hash, 'base64url'),
    scryptSync(password, Buffer.from(salt, 'base64url'), length),
  )
}
