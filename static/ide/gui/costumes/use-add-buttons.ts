/*
 * Builds the entries of the menu that adds a costume or backdrop, worded for whichever is edited.
 * Camera and library open a modal through the store, while an uploaded file and a blank picture go
 * to the callbacks that the caller passes in. The texts and targets are worked out anew at each
 * render, so they follow a change between sprite and stage.
 */
import { useRef } from 'react'
import { useIntl } from 'react-intl'
import type { CostumeRecord } from '#ide/vm/costume'
import { emptyCostume } from '../assets/empty-costume'
import { type FileContent, handleFileUpload } from '../assets/import-file'
import type { ActionMenuButton } from '../kit/ActionMenu'
import { isIpad } from '../kit/device'
import { useSession } from '../session/use-session'
import { openBackdropLibrary, openCameraCapture, openCostumeLibrary } from '../store/modals'

/** The ways to add a costume or backdrop. */
export function useAddButtons(
  addCostume: (costume: CostumeRecord & { md5: string }) => unknown,
  addPicture: (data: FileContent, mimeType: string, name: string) => unknown,
): [ActionMenuButton, ...ActionMenuButton[]] {
  const { vm, store } = useSession()
  const { formatMessage } = useIntl()
  // Handed on with the upload entry, whose click passes to this input to open the file dialog. It
  // must be attached by then, or the click throws.
  const fileInput = useRef<HTMLInputElement>(null)
  // Without an edited target the entries are worded as for a sprite.
  const isStage = vm.editingTarget?.isStage ?? false

  const main: ActionMenuButton = { title: isStage ? '添加背景' : '添加造型', iconName: 'plus' }
  const fromDevice: ActionMenuButton[] = [
    {
      title: formatMessage({ id: 'gui.costumeTab.addCameraCostume', defaultMessage: 'Camera' }),
      iconName: 'camera',
      onClick: () => store.dispatch(openCameraCapture()),
    },
    {
      title: isStage
        ? formatMessage({ id: 'gui.costumeTab.addFileBackdrop', defaultMessage: 'Upload Backdrop' })
        : formatMessage({ id: 'gui.costumeTab.addFileCostume', defaultMessage: 'Upload Costume' }),
      iconName: 'upload',
      onClick: () => fileInput.current!.click(),
      fileInput,
      fileAccept: '.svg, .png, .jpg, .jpeg',
      fileChange: ({ target }) => void handleFileUpload(target, addPicture),
    },
  ]
  const blank: ActionMenuButton = {
    title: formatMessage({ id: 'gui.costumeTab.addBlankCostume', defaultMessage: 'Paint' }),
    iconName: 'brush',
    onClick() {
      // The index is 1 each time, however many costumes there are: a sprite gets 造型1, the stage
      // 背景1.
      const name = isStage
        ? formatMessage(
            { id: 'gui.sharedMessages.backdrop', defaultMessage: 'backdrop{index}' },
            { index: 1 },
          )
        : formatMessage({ id: 'gui.sharedMessages.costume', defaultMessage: 'costume{index}' }, { index: 1 })
      addCostume(emptyCostume(name))
    },
  }
  const fromLibrary: ActionMenuButton = {
    title: isStage
      ? formatMessage({ id: 'gui.costumeTab.addBackdropFromLibrary', defaultMessage: 'Choose a Backdrop' })
      : formatMessage({ id: 'gui.costumeTab.addCostumeFromLibrary', defaultMessage: 'Choose a Costume' }),
    iconName: 'library',
    onClick: () => store.dispatch(isStage ? openBackdropLibrary() : openCostumeLibrary()),
  }
  // The main button has to stay first, as the return type demands at least one entry. On an iPad
  // the camera and upload entries are left out.
  return [main, ...(isIpad ? [] : fromDevice), blank, fromLibrary]
}
