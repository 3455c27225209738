/*
 * Offers undo, redo, restoring what was deleted, a reset, the switch for locked blocks and, in the
 * tablet app, the way out. Whether the menu is open, what can be restored and whether locked
 * blocks are hidden come from the store; the undo and redo stacks are asked of the VM at each
 * render. Undo and redo leave the menu open, while the other entries close it before they act.
 */
import { useReducer } from 'react'
import { FormattedMessage } from 'react-intl'
import { MenuItem, MenuSection } from '../kit/DropdownMenu'
import { iPadApp } from '../kit/device'
import { errorText, logFailure } from '../log'
import { captureEvent } from '../mirror/capture'
import { hostPage, idePage } from '../page'
import { useSession } from '../session/use-session'
import { closeEditMenu, openEditMenu } from '../store/menus'
import { setRestore } from '../store/restore-deletion'
import { useGui } from '../store/store'
import { BarMenu } from './BarMenu'
import { askToReset } from './open-project'
import type { ShowResult } from './save-work'
import type { Ask } from './use-question'

interface EditMenuProps {
  ask: Ask
  showResult: ShowResult
}

export function EditMenu({ ask, showResult }: EditMenuProps) {
  const session = useSession()
  const { vm, store, stopAll } = session
  const isOpen = useGui(gui => gui.menus.editMenu)
  // `deletedItem` is also the end of a message id: 'Sprite' would give
  // `gui.menuBar.restoreSprite`. Without a `restoreFun` the entry is disabled.
  const { restoreFun, deletedItem } = useGui(gui => gui.restoreDeletion)
  const isHideLockBlocks = useGui(gui => gui.workspace.isHideLockBlocks)
  // The stacks are no part of the store, so a step has to ask for the render that enables or
  // disables undo and redo.
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  const close = () => void store.dispatch(closeEditMenu())

  /** The menu stays open: a student often takes back more than one step. */
  const step = (take: () => boolean) => () => {
    // Running scripts are stopped first, so that they do not go on changing what the step takes
    // back.
    stopAll()
    take()
    redraw()
  }
  const restore = async () => {
    stopAll()
    close()
    // The second click must not bring a second copy.
    store.dispatch(setRestore({ restoreFun: null, deletedItem: '' }))
    try {
      // The store was cleared above, but this is still the function of the render that was
      // clicked. Awaiting it brings a rejected promise into the catch as well.
      await restoreFun?.()
    } catch (error) {
      logFailure('restore_deletion', ['event'], errorText(error))
      showResult('恢复失败', false)
    }
  }
  const reset = () => {
    close()
    askToReset(session, ask, showResult)
  }
  const turnLockedBlocks = () => {
    close()
    // The new value goes to the VM and into the captured event, with no dispatch here. The entry's
    // text follows the store, so it turns only when the flag there does.
    const hide = !isHideLockBlocks
    vm.setHideLockBlocks(hide)
    captureEvent(vm, null, { eventType: 'setHideLockBlocks', data: { hide } })
  }
  const exit = () => {
    close()
    // The host's hook runs before the question, so it has been called even if the student then
    // stays. Without such a hook the chain ends quietly.
    idePage.tavoIde?.listenerList?.autoSaveLisener?.()
    stopAll()
    ask({ message: '确认退出塔沃米优创作平台吗', onConfirm: leave })
  }

  return (
    <BarMenu
      title={<FormattedMessage id="gui.menuBar.edit" defaultMessage="Edit" />}
      isOpen={isOpen}
      onOpen={() => store.dispatch(openEditMenu())}
      onClose={close}
    >
      <MenuItem disable={!vm.hasUndoStack()} onClick={step(() => vm.undoSpriteOption())}>
        <FormattedMessage id="gui.menuBar.undo" defaultMessage="撤销对角色操作" />
      </MenuItem>
      <MenuItem disable={!vm.hasRedoStack()} onClick={step(() => vm.redoSpriteOption())}>
        <FormattedMessage id="gui.menuBar.redo" defaultMessage="恢复对角色操作" />
      </MenuItem>
      <MenuItem disable={!restoreFun} onClick={restore}>
        <FormattedMessage
          id={`gui.menuBar.restore${deletedItem}`}
          defaultMessage={`Restore ${deletedItem}`.trim()}
        />
      </MenuItem>
      <MenuSection>
        <MenuItem onClick={reset}>
          <FormattedMessage id="gui.menuBar.reset" defaultMessage="重置项目" />
        </MenuItem>
        <MenuItem onClick={turnLockedBlocks}>
          {isHideLockBlocks ? (
            <FormattedMessage id="gui.menuBar.showLock" defaultMessage="显示锁定积木" />
          ) : (
            <FormattedMessage id="gui.menuBar.hideLock" defaultMessage="隐藏锁定积木" />
          )}
        </MenuItem>
      </MenuSection>
      {iPadApp && (
        <MenuSection>
          <MenuItem onClick={exit}>
            <FormattedMessage id="gui.menuBar.exit" defaultMessage="退出创作" />
          </MenuItem>
        </MenuSection>
      )}
    </BarMenu>
  )
}

/** Back to the tablet app, whichever page it has put its object on. */
function leave(): void {
  // The host page's `pop` is preferred. Failing that, a `UIManager` on the IDE's own page leads to
  // the root of the current host, and with neither nothing happens.
  const { UIManager } = hostPage.tavomi ?? {}
  if (UIManager?.pop) UIManager.pop()
  else if (idePage.tavomi?.UIManager) location.assign(`https://${location.host}`)
}
