import { useEffect, useRef, useState } from 'react'
import type { VariableScope } from '#ide/blocks/hooks'
import type { BlockLibrary } from '#ide/blocks/library'
import { ConfirmDialog } from '../kit/ConfirmDialog'
import { useSession } from '../layout/use-session'
import { deactivateCustomProcedures } from '../store/custom-procedures'
import { useGui } from '../store/store'
import styles from './BlocksWorkspace.module.css'
import { MakeBlockModal } from './MakeBlockModal'
import { type NamePrompt, openWorkspace, type Question } from './open-workspace'
import { VariablePrompt } from './VariablePrompt'

/** The blocks area: the palette, and the scripts of the edited target. */
export function BlocksWorkspace() {
  const session = useSession()
  const { vm, store } = session
  const pane = useRef<HTMLDivElement>(null)
  const editor = useRef<ReturnType<typeof openWorkspace>>(null)
  const [prompt, setPrompt] = useState<NamePrompt | null>(null)
  const [question, setQuestion] = useState<Question | null>(null)
  const { active, mutator } = useGui(gui => gui.customProcedures)
  useEffect(() => {
    const opened = openWorkspace(pane.current!, session, { ask: setPrompt, confirm: setQuestion })
    editor.current = opened
    return opened.close
  }, [session])

  const isFullScreen = useGui(gui => gui.workspace.isFullScreen)
  useEffect(() => editor.current!.updateFullScreen(isFullScreen), [isFullScreen])

  const answer = (confirmed: boolean) => {
    setQuestion(null)
    question?.callback(confirmed)
  }
  const name = (name: string, scope: VariableScope) => {
    setPrompt(null)
    prompt?.callback(name, scope)
  }
  return (
    <>
      <div ref={pane} className={styles.pane} />
      {prompt && (
        <VariablePrompt
          {...prompt}
          isStage={vm.editingTarget?.isStage ?? false}
          onOk={name}
          onCancel={() => setPrompt(null)}
        />
      )}
      {question && (
        <ConfirmDialog
          title="提示"
          message={question.message}
          onConfirm={() => answer(true)}
          onCancel={() => answer(false)}
          onClose={() => answer(false)}
        />
      )}
      {active && mutator && (
        <MakeBlockModal
          library={store.getState().scratchGui.workspace.blockly as BlockLibrary}
          mutator={mutator}
          onRequestClose={mutation => {
            store.dispatch(deactivateCustomProcedures(mutation))
            editor.current?.showOwnBlocks()
          }}
        />
      )}
    </>
  )
}
