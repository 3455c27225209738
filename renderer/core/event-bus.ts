import { Emitter } from '#common/emitter'

/** Events between the portal's pages, dialogs and stores. */
export type PortalEvents = {
  /** The student's profile has been loaded. */
  GetUsersProfile: []
  /** The student has signed out, or another one takes over. The stores forget by themselves; others listen. */
  studentLeft: []
  /** The student has gone to another page. */
  pageLeft: []
  /** A page has come: one where students sign in, or one of a student. */
  pageShown: [at: { login: boolean }]
  /** The service has been asked for the current lesson. Without an answer things go on as if there were none. */
  lessonAsked: []
  /** The service has seen the money for an order. */
  orderPaid: []
  /** Opens the device check; the callback runs once its result has been stored. */
  'checkDevice:startTestDevice': [stored?: () => void]
}

export const $EventBus = new Emitter<PortalEvents>()
