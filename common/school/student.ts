/** Students and mentors. Spelled so by the service. */

/** A student's profile; of the others in a class the service sends only the first fields. */
export interface Student {
  id: number
  /** The real name; empty until the student has filled it in. */
  name?: string
  nickname?: string
  mobile?: string
  avatar_url?: string
  bio?: string
  birthday?: string
  has_guided?: boolean
  /** How often the student is still reminded that the password is the one the school has given. */
  update_default_passwd?: number
  /** `device_info` is what the last device check has found. */
  fixture?: { device_info?: Record<string, unknown> }
}

/** The student's mentor. */
export interface Mentor {
  qr_code_url?: string
  nick_name?: string
}
