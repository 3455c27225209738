import { Tracker } from '#common/log-tracker'
import { isMac, isWindows } from './platform'

/** The portal's log. Nothing is sent: it holds the newest records, in the browser's storage under this name. */
export const $tracker = new Tracker({ projectName: 'zIreru' })
$tracker.addDefaultParams({ client_type: isMac ? 'mac' : isWindows ? 'win' : 'web' })
