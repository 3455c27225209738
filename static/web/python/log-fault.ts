import { $tracker } from '../shell/services/tracker'
import { TrackerEvent } from '../shell/vocabulary/tracker-event'

/** Notes down in the log what went wrong while the student programmed. */
export function report(message: string, payload: Record<string, string>): void {
  $tracker.info({ event_id: TrackerEvent.PYTHON_RUN_AMBIENT, tags: ['python'], message, payload, code: 0 })
}
