import { FormattedMessage } from 'react-intl'
import { BlocksWorkspace } from '../blocks/BlocksWorkspace'
import { paletteOf } from '../blocks/palette'
import { captureEvent } from '../capture'
import { AssetDragLayer } from '../drag/AssetDragLayer'
import { Icon, type IconName } from '../kit/Icon'
import { WebGlModal } from '../kit/WebGlModal'
import { SpriteInfoPanel } from '../sprites/SpriteInfoPanel'
import { TargetPane } from '../sprites/TargetPane'
import { StageWrapper } from '../stage/StageWrapper'
import { activateTab, BLOCKS_TAB_INDEX } from '../store/editor-tab'
import { useGui } from '../store/store'
import { MenuBar } from '../works/MenuBar'
import { Dialogs } from './Dialogs'
import styles from './GuiLayout.module.css'
import { getStageDimensions } from './stage-dimensions'
import { Trash } from './Trash'
import { useSession } from './use-session'
import { useWindowSize } from './use-window-size'
import { webGlSupported } from './web-gl'

/** The block IDE's page: menu bar, stage, sprites and editor in their places. */
export function GuiLayout() {
  const size = useWindowSize()
  const { isFullScreen, isPlayerOnly } = useGui(gui => gui.mode)
  const stageSizeMode = useGui(gui => gui.stageSize.stageSize)
  const editorAlone = useGui(gui => gui.workspace.isFullScreen)
  const loadingProject = useGui(gui => gui.modals.loadingProject)
  const isRendererSupported = webGlSupported()
  const stage = (
    <StageWrapper isRendererSupported={isRendererSupported} isPlayerOnly={isPlayerOnly} {...size} />
  )
  if (isPlayerOnly) return stage

  const portrait = stageSizeMode === 'portrait'
  const { width } = getStageDimensions(stageSizeMode, isFullScreen)
  return (
    <div className={styles.page}>
      <Dialogs loadingProject={loadingProject} />
      {!isRendererSupported && <WebGlModal onBack={() => {}} />}
      {!editorAlone && <MenuBar />}
      <main className={styles.body}>
        {!editorAlone && (
          <section
            data-place="stage"
            className={`${styles.stageColumn} ${isFullScreen ? styles.fullScreen : ''}`}
            style={isFullScreen ? undefined : { width: width + 2 }}
          >
            {stage}
            {!portrait && !isFullScreen && <TargetPane />}
          </section>
        )}
        <Editor alone={editorAlone} />
      </main>
      {portrait && !editorAlone && (
        <section data-place="sprites" className={styles.spriteRow}>
          <TargetPane />
        </section>
      )}
      <AssetDragLayer />
    </div>
  )
}

function Editor({ alone }: { alone: boolean }) {
  const activeTab = useGui(gui => gui.editorTab.activeTabIndex)
  return (
    <section data-place="editor" className={styles.editor}>
      {!alone && (
        <header className={styles.editorBar}>
          <Tabs />
          <SpriteInfoPanel />
        </header>
      )}
      <div className={styles.panel} hidden={activeTab !== BLOCKS_TAB_INDEX}>
        <BlocksWorkspace palette={paletteOf} eyedropper customBlocks broadcastMarks cloudIds />
        <Trash />
      </div>
      <RunningCover />
    </section>
  )
}

const tabs: { icon: IconName; id: string; defaultMessage: string; ready: boolean }[] = [
  { icon: 'code', id: 'gui.gui.codeTab', defaultMessage: 'Code', ready: true },
  { icon: 'costume', id: 'gui.gui.costumesTab', defaultMessage: 'Costumes', ready: false },
  { icon: 'sound', id: 'gui.gui.soundsTab', defaultMessage: 'Sounds', ready: false },
]
const backdrops = { icon: 'image', id: 'gui.gui.backdropsTab', defaultMessage: 'Backdrops' } as const

function Tabs() {
  const { vm, store } = useSession()
  const activeTab = useGui(gui => gui.editorTab.activeTabIndex)
  const stageIsEdited = useGui(
    gui => gui.targets.stage.id !== undefined && gui.targets.stage.id === gui.targets.editingTarget,
  )
  const select = (index: number) => {
    captureEvent(vm, null, { eventType: 'updateGui', data: { activateTab: index } })
    store.dispatch(activateTab(index))
  }
  return (
    <div className={styles.tabs} role="tablist">
      {tabs.map((tab, index) => {
        const { icon, ...label } = index === 1 && stageIsEdited ? { ...tab, ...backdrops } : tab
        return (
          <button
            key={tab.id}
            type="button"
            role="tab"
            aria-selected={index === activeTab}
            disabled={!tab.ready}
            onClick={() => select(index)}
          >
            <Icon name={icon} />
            <FormattedMessage id={label.id} defaultMessage={label.defaultMessage} />
          </button>
        )
      })}
    </div>
  )
}

/** While the program runs, the scripts cannot be edited. */
function RunningCover() {
  const { stopAll } = useSession()
  const running = useGui(gui => gui.stageControl.isToggleOn && !gui.mode.isFullScreen)
  if (!running) return null
  return (
    <button
      type="button"
      className={styles.running}
      onClick={event => {
        event.preventDefault()
        stopAll()
      }}
    >
      <span>运行中，不可编辑积木，点击停止</span>
    </button>
  )
}
