import { BlocksWorkspace } from '#ide/gui/blocks/BlocksWorkspace.tsx'
import { Editor, type EditorTab } from '#ide/gui/layout/Editor.tsx'
import { PageFrame } from '#ide/gui/layout/PageFrame.tsx'
import { Trash } from '#ide/gui/layout/Trash.tsx'
import { robotMessages } from './blocks/messages'
import { makeRobotToolbox } from './blocks/palette'
import { robotRows } from './blocks/rows'
import { RobotMenuBar } from './RobotMenuBar'

/** The robot IDE's page: the menu bar, and the scripts under it. */
export function RobotLayout() {
  return (
    <PageFrame menuBar={<RobotMenuBar />}>
      <Editor tabs={tabs} />
    </PageFrame>
  )
}

const tabs: EditorTab[] = [{ icon: 'code', id: 'gui.gui.codeTab', defaultMessage: 'Code', Panel: Scripts }]

function Scripts() {
  return (
    <>
      <BlocksWorkspace palette={makeRobotToolbox} rows={robotRows} messages={robotMessages} />
      <Trash />
    </>
  )
}
