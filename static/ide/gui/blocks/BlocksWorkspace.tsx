import { useEffect, useRef, useState } from 'react'
import type { VariableScope } from '#ide/blocks/hooks'
import type { BlockLibrary } from '#ide/blocks/library'
import type { DrawableTarget } from '#ide/vm/drawable-target'
import { ConfirmDialog } from '../kit/ConfirmDialog'
import { useSession } from '../session/use-session'
import { deactivateCustomProcedures } from '../store/custom-procedures'
import { useGui } from '../store/store'
import styles from './BlocksWorkspace.module.css'
import { MakeBlockModal } from './MakeBlockModal'
import { type NamePrompt, openWorkspace, type Question } from './open-workspace'
import { VariablePrompt } from './VariablePrompt'

/** What an editor offers beyond plain scripts. */
export interface BlocksWorkspaceProps {
  palette(target: DrawableTarget): string
  /** A block asks for a colour of the stage. */
  eyedropper?: boolean
  /** Students make blocks of their own. */
  customBlocks?: boolean
  /** Menus mark the sprites that send or receive a message. */
  broadcastMarks?: boolean
  /** Works with cloud variables get an id of the service. */
  cloudIds?: boolean
}

/** The blocks area: the palette, and the scripts of the edited target. */
export function BlocksWorkspace(props: BlocksWorkspaceProps) {
  const session = useSession()
  const { vm, store } = session
  const pane = useRef<HTMLDivElement>(null)
  const editor = useRef<ReturnType<typeof openWorkspace>>(null)
  const [prompt, setPrompt] = useState<NamePrompt | null>(null)
  const [question, setQuestion] = useState<Question | null>(null)
  const { active, mutator } = useGui(gui => gui.customProcedures)
  useEffect(() => {
    const opened = openWorkspace(pane.current!, session, props, { ask: setPrompt, confirm: setQuestion })
    editor.current = opened
    return opened.close
  }, [session])

  const isCovered = useGui(gui => gui.mode.isFullScreen || Object.values(gui.modals).some(isOpen => isOpen))
  useEffect(() => {
    if (isCovered) editor.current!.hideChaff()
  }, [isCovered])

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
