/*
 * Sets up the class client's single log, stamped by the page's clock, whose entries carry the kind
 * of client and its version. `logInClass` writes to it at info level.
 */
import { now } from '#common/clock'
import { Tracker, type TrackerItem } from '#common/log-tracker'
import { format } from '#common/time-text'
import { isMac } from '../browser'
import { clientVersion } from '../version'
import { TrackerTag } from '../vocabulary/tracker-event'
import { WebConfig } from '../web-config'

/** The class client's log. */
export const $tracker = new Tracker({
  projectName: 'web',
  config: { MAX_CACHED_ERROR_LOG_COUNT: 200 },
  upload: { source: () => (WebConfig.usesTestService ? 'web-test' : 'web'), keepEvery: true },
  // The browser's own formatter takes 50 ms to make.
  timestamp: () => format(now(), 'yyyy/M/d hh:mm:ss'),
})
// A browser on a Mac still counts as "web"; the system matters only in the desktop application.
$tracker.addDefaultParams({
  client_type: WebConfig.isDesktopClient ? (isMac() ? 'mac' : 'win') : 'web',
  web_version: clientVersion,
})

/** Notes down what happens in class. */
export function logInClass(event_id: string, message: string, more: TrackerItem = {}): void {
  // `more` comes last, so its fields win: tags given there replace the class tag instead of
  // joining it.
  $tracker.info({ event_id, message, code: 0, tags: [TrackerTag.classRecord], ...more })
}
