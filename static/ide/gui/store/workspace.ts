/*
 * Keeps the view's switches in the store, next to the blocks workspace and the block library
 * themselves. The actions listed for `merged` carry payload keys that are also field names, so one
 * merging reducer serves them. `showFullScreen` names its value differently and is handled before
 * that reducer is asked.
 */
import { action } from './action'
import { mergingReducer } from './merging-reducer'

export interface Workspace {
  isFullScreen: boolean
  /** Author mode: sprites and scripts can be locked and unlocked. */
  debug: boolean
  isHideLockBlocks: boolean
  popoverOpen: boolean
  popoverDigOpen: boolean
  digitalType: string
  /** The blocks workspace and the block library, once they are there. */
  workspace: unknown
  blockly: unknown
}

/**
 * The payload says `full` where the state says `isFullScreen`, so this action is missing from the
 * list of `merged`.
 */
export const showFullScreen = action('WS_SHOW_FULL_SCREEN', (isFullScreen: boolean) => ({
  full: isFullScreen,
}))
export const setDebug = action('WS_DEBUG', (debug: boolean) => ({ debug }))
export const setHideLockBlocks = action('WS_LOCK_BLOCKS_VISIBLE', (isHideLockBlocks: boolean) => ({
  isHideLockBlocks,
}))
export const setPopoverOpen = action('WS_POPOVER_OPEN', (popoverOpen: boolean) => ({ popoverOpen }))
/**
 * Both values travel in one action, so the popover does not open with the type of an earlier call.
 */
export const setPopoverDigOpen = action(
  'WS_POPOVER_DIG_OPEN',
  (popoverDigOpen: boolean, digitalType: string) => ({ popoverDigOpen, digitalType }),
)
export const setWorkspace = action('WS_WORKSPACE', (workspace: unknown) => ({ workspace }))
export const setBlockly = action('WS_BLOCKLY', (blockly: unknown) => ({ blockly }))

const merged = mergingReducer<Workspace>(
  {
    isFullScreen: false,
    debug: false,
    isHideLockBlocks: false,
    popoverOpen: false,
    popoverDigOpen: false,
    digitalType: '',
    workspace: null,
    blockly: null,
  },
  [setDebug, setHideLockBlocks, setPopoverOpen, setPopoverDigOpen, setWorkspace, setBlockly],
)

/**
 * The `!` counts on the store's first action having filled the state through `merged`.
 */
export const workspace: typeof merged = (state, action) =>
  showFullScreen.match(action) ? { ...state!, isFullScreen: action.payload.full } : merged(state, action)
