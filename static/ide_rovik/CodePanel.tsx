import type { Ace } from 'ace-builds'
import ace from 'ace-builds/src-noconflict/ace'
import 'ace-builds/src-noconflict/mode-c_cpp'
import 'ace-builds/src-noconflict/theme-xcode'
import { useEffect, useRef } from 'react'
import styles from './CodePanel.module.css'
import { useRobotGui } from './store'

/** The row at which the program of the blocks begins, after what they need. */
const startOf = (code: string) => Math.max(0, code.split('\n').indexOf('void setup() {'))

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
    })
    editor.current = opened
    return () => opened.destroy()
  }, [])
  useEffect(() => {
    const { session, renderer } = editor.current!
    // The student's own part stays where it is, whatever stands above it.
    const above = renderer.getScrollTop() - startOf(session.getValue()) * renderer.lineHeight
    session.setValue(code)
    renderer.updateFull(true)
    renderer.scrollToY(above + startOf(code) * renderer.lineHeight)
  }, [code])
  return (
    <section data-place="code" className={styles.panel}>
      <h2>自动转码</h2>
      <div ref={area} className={styles.code} />
    </section>
  )
}
