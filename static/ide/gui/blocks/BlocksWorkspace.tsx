import { useEffect, useRef, useState } from 'react'
import type { BlockRow } from '#common/blocks/row'
import type { VariableScope } from '#ide/blocks/hooks'
import type { BlockLibrary } from '#ide/blocks/library'
import type { DrawableTarget } from '#ide/vm/drawable-target'
import { ConfirmDialog } from '../kit/ConfirmDialog'
import { useLayers, useSession } from '../session/use-session'
import { deactivateCustomProcedures } from '../store/custom-procedures'
import { useGui } from '../store/store'
import styles from './BlocksWorkspace.module.css'
import { MakeBlockModal } from './MakeBlockModal'
import { type NamePrompt, openWorkspace, type Question } from './open-workspace'
import { VariablePrompt } from './VariablePrompt'

/** The scripts of an editor, and what it offers beyond them. */
export interface BlocksWorkspaceProps {
  palette(target: DrawableTarget): string
  /** Blocks beside the system's own, and their texts by locale. */
  rows?: readonly BlockRow[]
  messages?: Record<string, Record<string, string>>
  /** Something lies over the scripts, and open menus of theirs close. */
  isCovered?: boolean
  /** The program runs, and nothing can be edited. */
  isRunning?: boolean
  /** The id of the sprite that is edited, where there are several. */
  edited?: string | null
  /** Reporters have boxes in the palette that show their values on the stage. */
  monitors?: boolean
  /** A block asks for a colour of the stage. */
  eyedropper?: boolean
  /** Students make blocks of their own. */
  customBlocks?: boolean
  /** Menus mark the sprites that send or receive a message. */
  broadcastMarks?: boolean
  /** The palette offers cloud variables. Where programs run, works that have some get an id of the service. */
  cloudVariables?: boolean
}

/** The blocks area: the palette, and the scripts of the edited target. */
export function BlocksWorkspace(props: BlocksWorkspaceProps) {
  const session = useSession()
  const { vm } = session
  const pane = useRef<HTMLDivElement>(null)
  const [editor, setEditor] = useState<ReturnType<typeof openWorkspace> | null>(null)
  const [prompt, setPrompt] = useState<NamePrompt | null>(null)
  const [question, setQuestion] = useState<Question | null>(null)
  useEffect(() => {
    let close = () => {}
    // In a turn of its own: the pictures of the first project come meanwhile.
    const turn = setTimeout(() => {
      const opened = openWorkspace(pane.current!, session, props, { ask: setPrompt, confirm: setQuestion })
      close = opened.close
      setEditor(opened)
    })
    return () => {
      clearTimeout(turn)
      close()
    }
  }, [session])

  const { isCovered, isRunning, edited } = props
  useEffect(() => {
    if (isCovered) editor?.hideChaff()
  }, [isCovered, editor])

  const isFullScreen = useGui(gui => gui.workspace.isFullScreen)
  useEffect(() => editor?.updateFullScreen(isFullScreen), [isFullScreen, editor])

  const { alert } = useLayers()
  const isAsking = Boolean(prompt || question || alert)
  useEffect(() => {
    if (!isAsking) editor?.takeFocus()
  }, [isAsking, editor])
  const isFree = !isAsking && !isCovered && !isRunning
  useEffect(() => {
    // Who has pressed "stop" or another sprite goes on among the blocks, if they are in sight.
    if (isFree && pane.current!.clientWidth && document.hasFocus()) editor?.takeFocus()
  }, [isFree, edited, editor])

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
        // The scripts ask before they delete, and only then.
        <ConfirmDialog
          title="提示"
          message={question.message}
          danger
          onConfirm={() => answer(true)}
          onCancel={() => answer(false)}
          onClose={() => answer(false)}
        />
      )}
      {props.customBlocks && (
        <OwnBlock onMade={() => editor?.showOwnBlocks()} onClosed={() => editor?.takeFocus()} />
      )}
    </>
  )
}

/** The dialog for a block of the student's own, while one is made or changed. */
function OwnBlock({ onMade, onClosed }: { onMade(): void; onClosed(): void }) {
  const { store } = useSession()
  const { active, mutator } = useGui(gui => gui.customProcedures)
  useEffect(() => {
    if (!active) onClosed()
  }, [active])
  if (!active || !mutator) return null
  return (
    <MakeBlockModal
      library={store.getState().scratchGui.workspace.blockly as BlockLibrary}
      mutator={mutator}
      onRequestClose={mutation => {
        store.dispatch(deactivateCustomProcedures(mutation))
        onMade()
      }}
    />
  )
}
