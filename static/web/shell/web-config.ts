import { apiBase } from '#common/deployment'
import { inputPatterns } from '#common/input-rules'

/** Fixed values of the class client, and what it must know about the place that it runs in. */
export const WebConfig = {
  regex: {
    ...inputPatterns,
    verifyCode: /^\d{6}$/,
    /** Finds the web addresses in a text. Without a limit for the name before "@", long texts would take seconds. */
    url: /(?:[a-z]{3,9}:(?:\/\/)?(?:[-;:&=+$,\w]{1,64}@)?[a-z\d.-]+|(?:www\.|[-;:&=+$,\w]{1,64}@)[a-z\d.-]+)(?::\d+)?(?:\/[-+~%/.\w]*)?(?:\?[-+=&;%@.\w]*)?(?:#[.!/\\\w]*)?/gi,
    /** Finds the emoticons in a chat text. */
    faceMsg: /\[[^[\]]*\]/g,
  },
  /** A file message of this name is a voice note, for the teacher's client too. */
  recordRandomText: 'SDKLFJSEWRNFNSVSD',
  scratchProjectType: { COURSE_SUBMIT: 'COURSE_SUBMIT', HOMEWORK: 'HOMEWORK', NORMAL: 'NORMAL' },
  scratchProjectStatus: { DRAFT: 'DRAFT', SUBMITTED: 'SUBMITTED' },

  /** The page runs in the desktop application. The tablet app has its name, too. */
  get isDesktopClient(): boolean {
    return globalThis.tavomiDesktop !== undefined
  },
  get isTestEnvironment(): boolean | undefined {
    return globalThis.tavomiDesktop?.getGlobal('isTestEnvironment')
  },
  get usesTestService(): boolean {
    return this.isTestEnvironment === true || location.host.includes('sandbox')
  },
  /** The page comes from the school's web site, not from the application's own folder. */
  get isRemotePage(): boolean {
    return location.protocol === 'https:'
  },
  /** Base address of the service's API. */
  get apiBase(): string {
    return apiBase(this.usesTestService)
  },
}
