/*
 * Puts the IDE's page together from the state in the store. In player-only mode the stage is all
 * there is; otherwise a frame holds the menu bar, the stage column and the editor, with the
 * sprites in the column or, for a portrait stage, in a row of their own. The editor's tabs depend
 * on whether the stage or a sprite is being edited, and a cover lies over them while the program
 * runs.
 */
import { BlocksWorkspace } from '../blocks/BlocksWorkspace'
import { paletteOf } from '../blocks/palette'
import { CostumeTab } from '../costumes/CostumeTab'
import { AssetDragLayer } from '../drag/AssetDragLayer'
import { usePageCover } from '../kit/use-page-cover'
import { useSession } from '../session/use-session'
import { SoundTab } from '../sounds/SoundTab'
import { SpriteInfo } from '../sprites/SpriteInfo'
import { SpritePane } from '../sprites/SpritePane'
import { StageWrapper } from '../stage/StageWrapper'
import { WebGlModal } from '../stage/WebGlModal'
import { webGlSupported } from '../stage/web-gl'
import { activateTab } from '../store/editor-tab'
import { getStageDimensions } from '../store/stage-dimensions'
import { useGui } from '../store/store'
import { MenuBar } from '../works/MenuBar'
import { type EditorTab, EditorTabs } from './EditorTabs'
import styles from './GuiLayout.module.css'
import { PageFrame } from './PageFrame'
import { Trash } from './Trash'
import { useWindowSize } from './use-window-size'

/** The block IDE's page: menu bar, stage, sprites and editor in their places. */
export function GuiLayout() {
  const size = useWindowSize()
  const { isFullScreen, isPlayerOnly } = useGui(gui => gui.mode)
  const stageSizeMode = useGui(gui => gui.stageSize.stageSize)
  // Not the same flag as mode.isFullScreen: this one gives the page to the editor and takes the
  // stage column away, the other enlarges the stage.
  const editorAlone = useGui(gui => gui.workspace.isFullScreen)
  const loadingProject = useGui(gui => gui.modals.loadingProject)
  const isRendererSupported = webGlSupported()
  const stage = (
    <StageWrapper isRendererSupported={isRendererSupported} isPlayerOnly={isPlayerOnly} {...size} />
  )
  // Stands after the hooks, since React needs them called in the same order when the mode changes.
  if (isPlayerOnly) return stage

  const portrait = stageSizeMode === 'portrait'
  const { width } = getStageDimensions(stageSizeMode, isFullScreen)
  // A portrait stage leaves the sprites to this row, and the column below then draws no pane, so
  // there is one SpritePane at most.
  const spriteRow = portrait && !editorAlone && (
    <section data-place="sprites" className={styles.spriteRow}>
      <SpritePane />
    </section>
  )
  // Full screen only hides the sprite pane and leaves the editor mounted, so both keep their state
  // until the student comes back.
  return (
    <>
      <PageFrame menuBar={<MenuBar />} loadingProject={loadingProject} below={spriteRow}>
        {!editorAlone && (
          <section
            data-place="stage"
            className={`${styles.stageColumn} ${isFullScreen ? styles.fullScreen : ''}`}
            style={isFullScreen ? undefined : { width: width + 2 }}
          >
            {stage}
            {!portrait && <SpritePane hidden={isFullScreen} />}
          </section>
        )}
        <BlockEditor />
      </PageFrame>
      {!isRendererSupported && <WebGlModal onBack={() => {}} />}
      <AssetDragLayer />
      {isFullScreen && <FullScreenStage />}
    </>
  )
}

/** Nothing of the page around the IDE shall lie on the stage. */
function FullScreenStage() {
  // A component of its own because a hook cannot be called conditionally: mounting it adds a
  // cover, unmounting takes it away.
  usePageCover()
  return null
}

/**
 * Scripts is declared further down; function declarations are hoisted, so it can be used here
 * already.
 */
const codeTab: EditorTab = { icon: 'code', id: 'gui.gui.codeTab', defaultMessage: 'Code', Panel: Scripts }
const costumeTab: EditorTab = {
  icon: 'costume',
  id: 'gui.gui.costumesTab',
  defaultMessage: 'Costumes',
  Panel: CostumeTab,
}
/**
 * Has no Panel: spread over the costume tab, it changes icon and label while CostumeTab stays.
 */
const backdrops = { icon: 'image', id: 'gui.gui.backdropsTab', defaultMessage: 'Backdrops' } as const
const soundTab: EditorTab = {
  icon: 'sound',
  id: 'gui.gui.soundsTab',
  defaultMessage: 'Sounds',
  Panel: SoundTab,
}
const spriteTabs = [codeTab, costumeTab, soundTab]
/**
 * Order and panels must match spriteTabs. EditorTabs keys its panels by index, so going from a
 * sprite to the stage keeps them mounted, and the active index still means the same panel.
 */
const stageTabs = [codeTab, { ...costumeTab, ...backdrops }, soundTab]

function BlockEditor() {
  const { store } = useSession()
  const activeTab = useGui(gui => gui.editorTab.activeTabIndex)
  // Without the check for undefined, a stage and an editing target that are both unset would count
  // as equal and bring up the stage's tabs.
  const stageIsEdited = useGui(
    gui => gui.targets.stage.id !== undefined && gui.targets.stage.id === gui.targets.editingTarget,
  )
  return (
    <EditorTabs
      tabs={stageIsEdited ? stageTabs : spriteTabs}
      activeTab={activeTab}
      onSelect={index => store.dispatch(activateTab(index))}
    >
      <RunningCover />
    </EditorTabs>
  )
}

function Scripts() {
  const fillThePage = useGui(gui => gui.workspace.isFullScreen)
  // True under the full-screen stage or as soon as one entry of modals is set, whichever dialog
  // that is.
  const isCovered = useGui(gui => gui.mode.isFullScreen || Object.values(gui.modals).some(isOpen => isOpen))
  const isRunning = useGui(gui => gui.stageControl.isToggleOn)
  const edited = useGui(gui => gui.targets.editingTarget)
  return (
    <>
      <BlocksWorkspace
        palette={paletteOf}
        isCovered={isCovered}
        isRunning={isRunning}
        edited={edited}
        monitors
        eyedropper
        customBlocks
        broadcastMarks
        cloudVariables
      />
      {!fillThePage && <SpriteInfo />}
      <Trash />
    </>
  )
}

/** While the program runs, the scripts cannot be edited. */
function RunningCover() {
  const { stopAll } = useSession()
  // Left out in full screen, where the stage has the page and a running program is no reason to
  // cover the editor.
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
