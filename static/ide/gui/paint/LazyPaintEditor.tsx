/*
 * Fetches the paint dialog and its state side by side and shows the dialog once both are there; a
 * failed load is logged and thrown on with its cause.
 */
import { FirstUse } from '../kit/FirstUse'
import { record } from '../log'
import { idePage } from '../page'
import type { PaintEditorProps } from './PaintEditorModal'

async function load() {
  try {
    const [editor, { addPaintState }] = await Promise.all([
      import('./PaintEditorModal'),
      import('./paint-state'),
    ])
    // Must come before the first render of the dialog, whose selectors read fields of this slice.
    addPaintState(idePage.store!)
    return editor
  } catch (error) {
    const message = 'load scratch-paint exception'
    idePage.tracker?.error({ ...record('scratch-paint', ['error'], message), code: 1 })
    throw new Error(message, { cause: error })
  }
}

/** The editor for one costume or backdrop. Its code comes when it is first opened. */
export function LazyPaintEditor(props: PaintEditorProps) {
  return (
    <FirstUse load={load} onFail={props.onCancel}>
      {({ PaintEditorModal }) => <PaintEditorModal {...props} />}
    </FirstUse>
  )
}
