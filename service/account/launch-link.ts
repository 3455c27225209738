import { createHmac, timingSafeEqual } from 'node:crypto'

/** What another site puts into the address of the launcher page. Spelled so by the real service. */
export interface LaunchRecord {
  userid: string
  object_id: string
  timestamp: number
  object_type: number
}

/** Signature of a launch address, which only the sites that know the key can make. */
export function signLaunch({ userid, object_id, timestamp, object_type }: LaunchRecord, key: string): string {
  return createHmac('sha256', key)
    .update(JSON.stringify([userid, object_id, timestamp, object_type]))
    .digest('hex')
}

export function isSigned(record: LaunchRecord, sign: string, key: string): boolean {
  const right = Buffer.from(signLaunch(record, key))
  const given = Buffer.from(sign)
  return given.length === right.length && timingSafeEqual(given, right)
}
