/*
 * Draws the row of settings for the stage. Full screen, grid and size mode are read from the GUI
 * store, the size lock and the pointer from the stage state. Full screen and grid are changed by a
 * dispatch alone, whereas a size goes through switchStageSize and the lock through the VM, since
 * both concern the VM as well. In full screen the size menu and the readout are left out.
 */
import { useEffect } from 'react'
import { useIntl } from 'react-intl'
import { composes } from '#common/ui/typing'
import { ContextMenu } from '../kit/ContextMenu'
import { Tooltip } from '../kit/Tooltip'
import { useSession } from '../session/use-session'
import { setFullScreen } from '../store/mode'
import type { StageSizeMode } from '../store/stage-dimensions'
import { type GridType, setStageGrid } from '../store/stage-grid'
import { useGui } from '../store/store'
import { type Choice, ChoiceMenu } from './ChoiceMenu'
import { FullScreenIcon, GridIcon, LockFlag, StageSizeIcon } from './icons'
import styles from './StageBar.module.css'
import { switchStageSize } from './size-mode'
import { useStageState } from './stage-state'

/** What is set about the stage, and where the pointer is on it. */
export function StageBar() {
  const isFullScreen = useGui(gui => gui.mode.isFullScreen)
  return (
    <div className={styles.header}>
      <FullScreenButton isFullScreen={isFullScreen} />
      <GridMenu />
      {!isFullScreen && <SizeMenu />}
      {!isFullScreen && <PointerReadout />}
    </div>
  )
}

/**
 * The button toggles the mode in both directions, while Escape only leaves it and is listened for
 * only as long as full screen lasts.
 */
function FullScreenButton({ isFullScreen }: { isFullScreen: boolean }) {
  const { store } = useSession()
  const { formatMessage } = useIntl()
  useEffect(() => {
    // Returning without a cleanup also means that the resize event is sent only after full screen
    // has been on.
    if (!isFullScreen) return
    const leave = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !composes(event)) store.dispatch(setFullScreen(false))
    }
    document.addEventListener('keydown', leave)
    // The timeout lets React finish its current work first, so listeners to resize find the
    // restored layout.
    return () => {
      document.removeEventListener('keydown', leave)
      // What was hidden measures itself again, once it is back.
      setTimeout(() => dispatchEvent(new Event('resize')))
    }
  }, [isFullScreen])

  // The label names what a press will do and is what a screen reader gets; the tooltip has a text
  // of its own.
  const label = isFullScreen
    ? formatMessage({ id: 'gui.stageHeader.stageSizeUnFull', defaultMessage: 'Exit full screen mode' })
    : formatMessage({ id: 'gui.stageHeader.stageSizeFull', defaultMessage: 'Enter full screen mode' })
  const hint = formatMessage({
    id: 'gui.stageHeader.fullscreenControl',
    defaultMessage: 'Full Screen Control',
  })
  return (
    <Tooltip text={isFullScreen ? '退出全屏' : hint} place="top">
      <button
        type="button"
        className={styles.button}
        aria-label={label}
        onClick={() => store.dispatch(setFullScreen(!isFullScreen))}
      >
        <FullScreenIcon isFullScreen={isFullScreen} />
      </button>
    </Tooltip>
  )
}

/**
 * The menu passes these values to setStageGrid unchanged. 0 stands for no grid, and GridMenu shows
 * its icon as off for it.
 */
const grids: Choice<GridType>[] = [
  { value: 2, text: '深色' },
  { value: 1, text: '浅色' },
  { value: 0, text: '无' },
]

function GridMenu() {
  const { store } = useSession()
  const gridType = useGui(gui => gui.stageGrid.gridType)
  const choose = (type: GridType) => store.dispatch(setStageGrid(type))
  return (
    <ChoiceMenu label="网格类型" choices={grids} chosen={gridType} onChoose={choose}>
      <GridIcon isOn={gridType !== 0} />
    </ChoiceMenu>
  )
}

const sizes: Choice<StageSizeMode>[] = [
  { value: 'landscape_4_3', text: '横屏4:3', icon: <StageSizeIcon mode="landscape_4_3" /> },
  { value: 'landscape_16_9', text: '横屏16:9', icon: <StageSizeIcon mode="landscape_16_9" /> },
  { value: 'portrait', text: '竖屏', icon: <StageSizeIcon mode="portrait" /> },
]

/** Authors can lock the size, and then only authors see the menu. */
function SizeMenu() {
  const { vm, store } = useSession()
  const { formatMessage } = useIntl()
  const mode = useGui(gui => gui.stageSize.stageSize)
  // Being an author means no more here than that the workspace's debug flag is set.
  const isAuthor = useGui(gui => gui.workspace.debug)
  const isLocked = useStageState(state => state.isSizeLocked)
  // This return has to stay below the hooks: the lock can change while the bar is shown, and React
  // needs the same hooks in every render.
  if (isLocked && !isAuthor) return null
  const label = formatMessage({
    id: 'gui.stageHeader.stageSizeLarge',
    defaultMessage: 'Switch to large stage',
  })
  // Names the change and not the state: a locked stage offers "unlock", in line with the negation
  // in the click below.
  const lock = isLocked
    ? formatMessage({ id: 'gui.spriteSelectorItem.contextMenuUnlock', defaultMessage: 'unlock' })
    : formatMessage({ id: 'gui.spriteSelectorItem.contextMenuLock', defaultMessage: 'lock' })
  // Disabling the context menu takes only the lock entry from other users; the choice of sizes
  // inside keeps working.
  return (
    <ContextMenu disabled={!isAuthor} entries={[{ label: lock, onClick: () => vm.lockStageSize(!isLocked) }]}>
      <ChoiceMenu
        label={label}
        choices={sizes}
        chosen={mode}
        onChoose={mode => switchStageSize(vm, store, mode)}
      >
        <StageSizeIcon mode={mode} />
        {isLocked && <LockFlag />}
      </ChoiceMenu>
    </ContextMenu>
  )
}

function PointerReadout() {
  // Read in a component of its own, so that a moving pointer redraws these two numbers and not the
  // whole bar.
  const [x, y] = useStageState(state => state.pointer)
  return (
    <output className={styles.pointer} aria-label="鼠标位置">
      (x: {x}, y: {y})
    </output>
  )
}
