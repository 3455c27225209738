import type { UnknownAction } from '@reduxjs/toolkit'
import { captureEvent } from '../capture'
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

/** The two creators of a dialog. Those with a key in the mirrored state report to a watching host first. */
function dialog(modal: Modal, mirrored?: string) {
  const capture = (open: boolean) =>
    mirrored && captureEvent(null, null, { eventType: 'updateGui', data: { [mirrored]: open } })
  return [
    () => {
      capture(true)
      return openModal(modal)
    },
    () => {
      capture(false)
      return closeModal(modal)
    },
  ] as const
}

export const [openBackdropLibrary, closeBackdropLibrary] = dialog('backdropLibrary', 'backdropLibState')
export const [openCameraCapture, closeCameraCapture] = dialog('cameraCapture', 'cameraState')
export const [openCostumeLibrary, closeCostumeLibrary] = dialog('costumeLibrary', 'costumeLibState')
export const [openSoundLibrary, closeSoundLibrary] = dialog('soundLibrary', 'soundLibState')
export const [openSpriteLibrary, closeSpriteLibrary] = dialog('spriteLibrary', 'spriteLibState')
export const [openSoundRecorder, closeSoundRecorder] = dialog('soundRecorder', 'soundRecorderState')
export const [openPaint, closePaint] = dialog('showPaint', 'paintState')
export const [openSoundEditor, closeSoundEditor] = dialog('soundEditor', 'soundEditorState')
export const [openLoadingProject, closeLoadingProject] = dialog('loadingProject')
export const [openLayerLibrary, closeLayerLibrary] = dialog('layerLibrary')

export function modals(state = start, action: UnknownAction): Modals {
  if (openModal.match(action)) return { ...state, [action.payload.modal]: true }
  if (closeModal.match(action)) return { ...state, [action.payload.modal]: false }
  return state
}
