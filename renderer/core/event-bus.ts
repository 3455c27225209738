import { Emitter } from '#common/emitter'

/** Events between the portal's pages, dialogs and stores. */
export type PortalEvents = {
  /** The student's profile has been loaded. */
  GetUsersProfile: []
}

export const $EventBus = new Emitter<PortalEvents>()
