import { ref } from 'vue'
import { downloadDialog } from '../../learning/courseware/download-dialog'
import { $msgBox } from '../feedback/msg-box'
import { reminder } from '../lesson-reminder/reminder'

/** The student has no name yet. */
export const asksName = ref(false)

/** What comes over a page by itself, the first in front. */
const inFront = {
  name: () => asksName.value,
  question: () => $msgBox.view.value.visible && !$msgBox.view.value.request?.ofDeviceCheck,
  lesson: () => reminder.visible,
  courseware: () => downloadDialog.visible,
  deviceCheck: () => false,
}
type Row = keyof typeof inFront

/** A child sees one thing at a time: each waits until those before it have gone. */
export function waits(own: Row): boolean {
  const rows = Object.keys(inFront) as Row[]
  return rows.slice(0, rows.indexOf(own)).some(row => inFront[row]())
}
