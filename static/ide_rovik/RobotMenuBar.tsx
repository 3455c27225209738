/*
 * Puts together the robot's menu bar from the shared buttons and menus and the robot's own actions
 * for connecting, uploading and installing the driver. The session is what these actions work on.
 * useBarDialogs supplies the functions that ask the student and show results, together with the
 * dialog elements that are rendered at the end of the bar.
 */
import { FormattedMessage } from 'react-intl'
import { isWin } from '#ide/gui/kit/device'
import { useSession } from '#ide/gui/session/use-session'
import { BarButton } from '#ide/gui/works/BarButton.tsx'
import { FileMenu } from '#ide/gui/works/FileMenu.tsx'
import { Logo } from '#ide/gui/works/Logo.tsx'
import styles from '#ide/gui/works/MenuBar.module.css'
import { askToReset } from '#ide/gui/works/open-project'
import { ProjectName } from '#ide/gui/works/ProjectName.tsx'
import { saveWork } from '#ide/gui/works/save-work'
import { useBarDialogs } from '#ide/gui/works/use-bar-dialogs.tsx'
import { ConnectMenu } from './upload/ConnectMenu'
import { installDriver } from './upload/install-driver'
import { uploadProgram } from './upload/upload-program'

export function RobotMenuBar() {
  const session = useSession()
  const { ask, showResult, openWorksCenter, handInButton, dialogs } = useBarDialogs()
  // Shared by the file menu and the save button. The click does not wait for the saving; its
  // outcome goes to showResult.
  const save = () => void saveWork(session, showResult)

  return (
    <header className={styles.bar}>
      <Logo />
      <FileMenu
        ask={ask}
        showResult={showResult}
        openWorksCenter={openWorksCenter}
        saveToCenter={{ id: 'gui.menuBar.saveToCenterNew', defaultMessage: '保存到作品中心', run: save }}
        reset={{
          id: 'gui.menuBar.reset',
          defaultMessage: '重置项目',
          run: () => askToReset(session, ask, showResult),
        }}
        driver={
          isWin
            ? {
                id: 'gui.menuBar.installDriver',
                defaultMessage: '安装驱动',
                // Offered on Windows only; elsewhere the file menu gets undefined in place of this
                // entry.
                run: () => installDriver(session),
              }
            : undefined
        }
      />
      <ConnectMenu />
      <BarButton icon="upload" onClick={() => uploadProgram(session)}>
        <FormattedMessage id="gui.menuBar.rovikCompile" defaultMessage="上传" />
      </BarButton>
      <ProjectName />
      <BarButton icon="save" onClick={save}>
        <FormattedMessage id="gui.menuBar.save" defaultMessage="保存" />
      </BarButton>
      {handInButton}
      {dialogs}
    </header>
  )
}
