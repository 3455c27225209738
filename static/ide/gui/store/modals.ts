/*
 * Tracks which dialogs are open, as one flag per dialog. Each exported pair of creators is bound
 * to one key of the start state, and the reducer writes true or false under the key that the
 * payload brings. The flags are independent, so several dialogs can be open at the same time.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

const start = {
  backdropLibrary: false,
  cameraCapture: false,
  costumeLibrary: false,
  loadingProject: false,
  soundLibrary: false,
  spriteLibrary: false,
  soundRecorder: false,
  layerLibrary: false,
  showPaint: false,
  soundEditor: false,
}
export type Modals = typeof start
type Modal = keyof Modals

const openModal = action('scratch-gui/modals/OPEN_MODAL', (modal: Modal) => ({ modal }))
const closeModal = action('scratch-gui/modals/CLOSE_MODAL', (modal: Modal) => ({ modal }))

/** The two creators of a dialog. */
const dialog = (modal: Modal) => [() => openModal(modal), () => closeModal(modal)] as const

/**
 * The order within a pair is fixed, first open, then close; swapping the two names would still
 * compile.
 */
export const [openBackdropLibrary, closeBackdropLibrary] = dialog('backdropLibrary')
export const [openCameraCapture, closeCameraCapture] = dialog('cameraCapture')
export const [openCostumeLibrary, closeCostumeLibrary] = dialog('costumeLibrary')
export const [openSoundLibrary, closeSoundLibrary] = dialog('soundLibrary')
export const [openSpriteLibrary, closeSpriteLibrary] = dialog('spriteLibrary')
export const [openSoundRecorder, closeSoundRecorder] = dialog('soundRecorder')
/**
 * The flag behind this pair is called `showPaint`, so that is the key to read in the state.
 */
export const [openPaint, closePaint] = dialog('showPaint')
export const [openSoundEditor, closeSoundEditor] = dialog('soundEditor')
export const [openLoadingProject, closeLoadingProject] = dialog('loadingProject')
export const [openLayerLibrary, closeLayerLibrary] = dialog('layerLibrary')

export function modals(state = start, action: UnknownAction): Modals {
  if (openModal.match(action)) return { ...state, [action.payload.modal]: true }
  if (closeModal.match(action)) return { ...state, [action.payload.modal]: false }
  return state
}
