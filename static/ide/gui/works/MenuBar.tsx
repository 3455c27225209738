/*
 * Lays out the menu bar and joins its parts to the functions that save, publish and share.
 * `useBarDialogs` supplies the question, the result message and the works center that the menus
 * are given, and its `dialogs` are drawn at the end. Publishing and sharing both end in a picture,
 * which goes into `qrPicture` and so opens the share dialog.
 */
import { useState } from 'react'
import { FormattedMessage } from 'react-intl'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import { BarButton } from './BarButton'
import { EditMenu } from './EditMenu'
import { FileMenu } from './FileMenu'
import { Logo } from './Logo'
import styles from './MenuBar.module.css'
import { ProjectName } from './ProjectName'
import { PublishDialog } from './PublishDialog'
import { keepTexts, publishWork, shareWork } from './publish-work'
import { ShareDialog } from './ShareDialog'
import { saveCopy, saveWork } from './save-work'
import { useBarDialogs } from './use-bar-dialogs'

/** The menus, the project's name, and what can be done with a work. */
export function MenuBar() {
  const session = useSession()
  const { vm, stopAll } = session
  const sample = useGui(gui => gui.project.sample)
  // A `handInButton` takes the place of both publish and share; saving stays either way.
  const { ask, showResult, openWorksCenter, handInButton, dialogs } = useBarDialogs()
  // The publish dialog is mounted only while this is true, so what was typed into it is gone from
  // its state once it closes.
  const [publishing, setPublishing] = useState(false)
  // Undefined means no share dialog. A publish or share that yields no picture therefore shows
  // none.
  const [qrPicture, showQrPicture] = useState<string>()

  // Two answers come back from `publishWork`: the callback closes the form, and the promise brings
  // the picture for the share dialog.
  const publish = (name: string, description: string, operation_guide: string) => {
    const texts = { name, description, operation_guide }
    // Until then the dialog keeps what the student has typed.
    void publishWork(session, texts, showResult, () => setPublishing(false)).then(showQrPicture)
  }

  return (
    <header className={styles.bar}>
      <Logo />
      <FileMenu
        ask={ask}
        showResult={showResult}
        openWorksCenter={openWorksCenter}
        saveToCenter={{
          id: 'gui.menuBar.saveToCenter',
          defaultMessage: '另存到作品中心',
          // Saves through `saveCopy`, whereas the save button of the bar uses `saveWork`.
          run: () => void saveCopy(session, showResult),
        }}
      />
      <EditMenu ask={ask} showResult={showResult} />
      <ProjectName />
      <BarButton icon="save" onClick={() => saveWork(session, showResult)}>
        <FormattedMessage id="gui.menuBar.save" defaultMessage="保存" />
      </BarButton>
      {handInButton || (
        <>
          <BarButton
            icon="publish"
            onClick={() => {
              // Scripts stop before the dialog covers the stage.
              stopAll()
              setPublishing(true)
            }}
          >
            <FormattedMessage id="gui.menuBar.send" defaultMessage="发布" />
          </BarButton>
          <BarButton icon="share" onClick={() => shareWork(session, showResult).then(showQrPicture)}>
            <FormattedMessage id="gui.menuBar.share" defaultMessage="分享" />
          </BarButton>
        </>
      )}
      {publishing && (
        <PublishDialog
          projectName={vm.runtime.getProjectName()}
          sample={sample}
          onRequestClose={texts => {
            // Only closing by the student keeps the description and the guide. `onDismiss` drops
            // them, as they belong to the project that is being replaced.
            keepTexts(session, texts)
            setPublishing(false)
          }}
          onDismiss={() => setPublishing(false)}
          onPublishProject={publish}
        />
      )}
      {qrPicture && <ShareDialog shareQRImg={qrPicture} onRequestClose={() => showQrPicture(undefined)} />}
      {dialogs}
    </header>
  )
}
