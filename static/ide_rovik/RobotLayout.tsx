/*
 * Fills the shared page frame with the robot's own menu bar, a single tab and the code panel. The
 * tab shows Scripts, which gives the shared blocks workspace the robot's palette, rows and
 * messages.
 */
import { BlocksWorkspace } from '#ide/gui/blocks/BlocksWorkspace.tsx'
import { type EditorTab, EditorTabs } from '#ide/gui/layout/EditorTabs.tsx'
import { PageFrame } from '#ide/gui/layout/PageFrame.tsx'
import { Trash } from '#ide/gui/layout/Trash.tsx'
import { useGui } from '#ide/gui/store/store'
import { robotMessages } from './blocks/messages'
import { makeRobotToolbox } from './blocks/palette'
import { robotRows } from './blocks/rows'
import { CodePanel } from './CodePanel'
import { RobotMenuBar } from './RobotMenuBar'

/** The robot IDE's page: the menu bar, the scripts, and the program that they become. */
export function RobotLayout() {
  // In full screen the code panel is unmounted, not hidden, so its editor is destroyed and made
  // anew afterwards.
  const editorAlone = useGui(gui => gui.workspace.isFullScreen)
  return (
    <PageFrame menuBar={<RobotMenuBar />}>
      <EditorTabs tabs={tabs} />
      {!editorAlone && <CodePanel />}
    </PageFrame>
  )
}

const tabs: EditorTab[] = [{ icon: 'code', id: 'gui.gui.codeTab', defaultMessage: 'Code', Panel: Scripts }]

function Scripts() {
  return (
    <>
      <BlocksWorkspace palette={makeRobotToolbox} rows={robotRows} messages={robotMessages} cloudVariables />
      <Trash />
    </>
  )
}
