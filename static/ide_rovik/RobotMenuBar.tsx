import { useEffect } from 'react'
import { FormattedMessage } from 'react-intl'
import { useSession } from '#ide/gui/session/use-session'
import { BarButton } from '#ide/gui/works/BarButton.tsx'
import { FileMenu } from '#ide/gui/works/FileMenu.tsx'
import { Logo } from '#ide/gui/works/Logo.tsx'
import styles from '#ide/gui/works/MenuBar.module.css'
import { askToReset } from '#ide/gui/works/open-project'
import { ProjectName } from '#ide/gui/works/ProjectName.tsx'
import { useResultToast } from '#ide/gui/works/ResultToast.tsx'
import { saveWork } from '#ide/gui/works/save-work'
import { useHandIn } from '#ide/gui/works/use-hand-in.tsx'
import { useQuestion } from '#ide/gui/works/use-question.tsx'
import { useWorksCenter } from '#ide/gui/works/use-works-center.tsx'

export function RobotMenuBar() {
  const session = useSession()
  const { toast, showResult } = useResultToast()
  const { question, ask } = useQuestion()
  const { worksCenter, open: openWorksCenter } = useWorksCenter(ask, showResult)
  const { handInButton, stars } = useHandIn(ask, showResult)
  const save = () => void saveWork(session, showResult)

  useEffect(() => session.vm.on('SHOW_TOAST', text => showResult(text, true)), [])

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
      />
      <ProjectName />
      <BarButton icon="save" onClick={save}>
        <FormattedMessage id="gui.menuBar.save" defaultMessage="保存" />
      </BarButton>
      {handInButton}
      {worksCenter}
      {question}
      {stars}
      {toast}
    </header>
  )
}
