import type { Ace } from 'ace-builds'
import ace from 'ace-builds/src-noconflict/ace'
import 'ace-builds/src-noconflict/mode-c_cpp'
import 'ace-builds/src-noconflict/theme-xcode'
import { useEffect, useRef } from 'react'
import styles from './CodePanel.module.css'
import { useRobotGui } from './store'

/** The row at which the program of the blocks begins, after what they need. */
const startOf = (code: string) => Math.max(0, code.split('\n').indexOf('void setup() {'))

/**
 * The row of the new text that comes to the top: where the program begins, or further down in a long one, so that its
 * change is in view.
 * @param top the row that was at the top of the old text
 * @param room rows in view
 */
function topFor(before: string, after: string, top: number, room: number): number {
  const start = startOf(after)
  const lines = after.split('\n').slice(start)
  if (lines.length <= room) return start
  const old = before.split('\n').slice(startOf(before))
  const changed = lines.findIndex((line, row) => line !== old[row])
  const same = Math.max(0, top - startOf(before))
  const isInView = changed >= same && changed < same + room - 1
  return start + Math.min(isInView ? same : Math.max(0, changed - Math.floor(room / 2)), lines.length - room)
}

/** The program text that the blocks have become. */
export function CodePanel() {
  const code = useRobotGui(gui => gui.workspace.rovikCode)
  const area = useRef<HTMLDivElement>(null)
  const editor = useRef<Ace.Editor>(null)
  useEffect(() => {
    const opened: Ace.Editor = ace.edit(area.current!, {
      mode: 'ace/mode/c_cpp',
      theme: 'ace/theme/xcode',
      readOnly: true,
      useWorker: false,
      fontSize: 16,
      tabSize: 2,
      // A short program stands at the top all the same.
      scrollPastEnd: 1,
    })
    editor.current = opened
    return () => opened.destroy()
  }, [])
  useEffect(() => {
    const { session, renderer } = editor.current!
    const room = Math.floor(area.current!.clientHeight / renderer.lineHeight)
    const row = topFor(session.getValue(), code, renderer.getFirstFullyVisibleRow(), room)
    session.setValue(code)
    renderer.updateFull(true)
    renderer.scrollToRow(row)
  }, [code])
  return (
    <section data-place="code" className={styles.panel}>
      <h2>自动转码</h2>
      <div ref={area} className={styles.code} />
    </section>
  )
}
