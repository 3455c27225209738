/** The student's profile. The service may send further fields; a save sends them back as they came. */
export interface User {
  id?: number
  name?: string
  nickname?: string
  avatar_url?: string
  bio?: string
  birthday?: string
  mobile?: string
  has_guided?: boolean
  update_default_passwd?: number
  [field: string]: unknown
}

/** The student's mentor. */
export interface TlInfo {
  qr_code_url?: string
  nick_name?: string
}

/** May look around, but has no courses, orders, shop or help. */
export const demonstrationAccount = 1000037
