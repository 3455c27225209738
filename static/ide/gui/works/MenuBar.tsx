import { useEffect, useMemo, useReducer, useState } from 'react'
import { FormattedMessage } from 'react-intl'
import logo from '#common/icon.svg'
import { BufferedField } from '../kit/BufferedField'
import { fiveClicks } from '../kit/five-clicks'
import { Icon, type IconName } from '../kit/Icon'
import { log, record } from '../log'
import { idePage } from '../page'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import { EditMenu } from './EditMenu'
import { FileMenu } from './FileMenu'
import styles from './MenuBar.module.css'
import { type ChosenWork, openChosenWork } from './open-project'
import { ProjectLibrary } from './ProjectLibrary'
import { PublishDialog } from './PublishDialog'
import { publishWork, shareWork } from './publish-work'
import { useResultToast } from './ResultToast'
import { ShareDialog } from './ShareDialog'
import { StarRewardDialog } from './StarRewardDialog'
import { handInHomework, saveWork } from './save-work'
import { useQuestion } from './use-question'

type Dialog = 'works center' | 'publish' | undefined

/** The menus, the project's name, and what can be done with a work. */
export function MenuBar() {
  const session = useSession()
  const { vm, stopAll } = session
  const isHomework = useGui(gui => gui.mode.isHomeworkMode)
  const sample = useGui(gui => gui.project.sample)
  const { toast, showResult } = useResultToast()
  const { question, ask } = useQuestion()
  const [dialog, open] = useState<Dialog>()
  const [qrPicture, showQrPicture] = useState<string>()
  const [starCount, showStars] = useState<number>()

  useEffect(() => vm.on('SHOW_TOAST', text => showResult(text, true)), [])

  const closeWorksCenter = () => {
    log('project_library', ['event'], 'close project library')
    open(undefined)
  }
  const choose = (work: ChosenWork) => {
    const address = work.address.split('?')[0]
    const entry = record(
      'project_library',
      ['event'],
      `load project projectUrl = ${address}; id = ${work.id}`,
    )
    idePage.tracker?.logger({ ...entry, sub_event_id: 'load_project' })
    const load = () => openChosenWork(session, work, showResult).then(closeWorksCenter)
    ask({ message: '确认替换当前项目吗？', onConfirm: load })
  }
  const commit = async () => {
    if (!(await handInHomework(session, showResult, showStars))) return
    ask({
      title: '作业提交成功',
      message: '作业已提交，若继续编辑此项目，保存后将在我的作品中生成一个新的作品文件，请知悉哦～',
      confirmTxt: '我知道了',
      hideCancel: true,
    })
  }
  const askToCommit = () => {
    stopAll()
    const message = '确认提交作业吗？提交后老师将收到你提交的作业。'
    ask({ title: '提交作业', message, confirmTxt: '提交', onConfirm: commit })
  }
  const publish = (name: string, description: string, operation_guide: string) => {
    open(undefined)
    void publishWork(session, { name, description, operation_guide }, showResult).then(showQrPicture)
  }

  return (
    <header className={styles.bar}>
      <Logo />
      <FileMenu ask={ask} showResult={showResult} openWorksCenter={() => open('works center')} />
      <EditMenu ask={ask} showResult={showResult} />
      <ProjectName />
      <BarButton icon="save" onClick={() => saveWork(session, showResult)}>
        <FormattedMessage id="gui.menuBar.save" defaultMessage="保存" />
      </BarButton>
      {isHomework ? (
        <BarButton icon="check" onClick={askToCommit}>
          <FormattedMessage id="gui.menuBar.commitWork" defaultMessage="提交作业" />
        </BarButton>
      ) : (
        <>
          <BarButton
            icon="publish"
            onClick={() => {
              stopAll()
              open('publish')
            }}
          >
            <FormattedMessage id="gui.menuBar.send" defaultMessage="发布" />
          </BarButton>
          <BarButton icon="share" onClick={() => shareWork(session, showResult).then(showQrPicture)}>
            <FormattedMessage id="gui.menuBar.share" defaultMessage="分享" />
          </BarButton>
        </>
      )}
      {dialog === 'works center' && (
        <ProjectLibrary onRequestClose={closeWorksCenter} onChoosedProject={choose} />
      )}
      {dialog === 'publish' && (
        <PublishDialog
          projectName={vm.runtime.getProjectName()}
          sample={sample}
          onRequestClose={() => open(undefined)}
          onPublishProject={publish}
        />
      )}
      {qrPicture && <ShareDialog shareQRImg={qrPicture} onRequestClose={() => showQrPicture(undefined)} />}
      {question}
      {starCount !== undefined && (
        <StarRewardDialog starCount={starCount} onConfirm={() => showStars(undefined)} />
      )}
      {toast}
    </header>
  )
}

/** Five quick clicks show the version, for those who help a student. */
function Logo() {
  const { product, layers } = useSession()
  const click = useMemo(
    () =>
      fiveClicks(() => {
        // The login token must not end up in a picture of the screen.
        const address = location.href.replace(/([?&])token=[^&#]*&?/g, '$1')
        const { version } = product
        layers.customAlert(`tavoIde version: ${version}, userAgent: ${navigator.userAgent}, host: ${address}`)
      }),
    [],
  )
  return <img src={logo} alt="塔沃米优" draggable={false} onClick={click} />
}

function ProjectName() {
  const { vm } = useSession()
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  useEffect(() => vm.setProjectNameChangeLisener(redraw), [])
  return (
    <label className={styles.name}>
      <BufferedField
        kind="text"
        placeholder="项目名称"
        value={vm.runtime.getProjectName()}
        onSubmit={name => {
          vm.runtime.setProjectName(name)
          redraw()
        }}
      />
      <Icon name="pencil" size={16} />
    </label>
  )
}

function BarButton({ icon, ...button }: { icon: IconName; onClick(): void; children: React.ReactNode }) {
  const { children, onClick } = button
  return (
    <button type="button" className={styles.button} onClick={onClick}>
      <Icon name={icon} />
      {children}
    </button>
  )
}
