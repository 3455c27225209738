import { useRef } from 'react'
import { useIntl } from 'react-intl'
import type { CostumeRecord } from '#ide/vm/costume'
import { chooseCostume } from '#ide/vm/edit-costumes'
import { AssetPanel } from '../asset-list/AssetPanel'
import { emptyCostume } from '../assets/empty-costume'
import { costumeUpload, type FileContent, handleFileUpload } from '../assets/import-file'
import type { Drop } from '../drag/drop'
import type { ActionMenuButton } from '../kit/ActionMenu'
import { isIpad } from '../kit/device'
import { LazyMaterialLibrary } from '../materials/LazyMaterialLibrary'
import { captureEvent } from '../mirror/capture'
import { LazyPaintEditor } from '../paint/LazyPaintEditor'
import { useSession } from '../session/use-session'
import {
  closeBackdropLibrary,
  closeCameraCapture,
  closeCostumeLibrary,
  closePaint,
  openBackdropLibrary,
  openCameraCapture,
  openCostumeLibrary,
  openPaint,
} from '../store/modals'
import { setRestore } from '../store/restore-deletion'
import { useGui } from '../store/store'
import { highlightTarget } from '../store/targets'
import { CameraModal } from './CameraModal'
import { useCostumeSelection } from './use-costume-selection'

/** The edited sprite's costumes, or the stage's backdrops. */
export function CostumeTab() {
  const { vm, store } = useSession()
  const { cameraCapture, showPaint, costumeLibrary, backdropLibrary } = useGui(gui => gui.modals)
  // Every change of the costumes comes with a new list of targets.
  useGui(gui => gui.targets)
  const [selected, select] = useCostumeSelection()
  const buttons = useAddButtons(addCostume, addPicture)
  const { editingTarget: target } = vm
  if (!target) return null
  const costumes = target.getCostumes()

  function addCostume(costume: CostumeRecord & { md5: string }) {
    return vm.addCostume(costume.md5, costume)
  }
  function addPicture(data: FileContent, mimeType: string, name: string) {
    return costumeUpload(data, mimeType, name, vm.runtime.storage!, addCostume)
  }
  function handleSelectCostume(index: number) {
    chooseCostume(target!, index)
    select(index)
    store.dispatch(highlightTarget(target!.isStage ? null : target!.id))
  }
  function handleDeleteCostume(index: number) {
    const restoreFun = vm.deleteCostume(index)
    // Otherwise nothing was deleted, and what went before can still be restored.
    if (restoreFun) store.dispatch(setRestore({ restoreFun, deletedItem: 'Costume' }))
  }
  function handleDrop({ dragType, index, newIndex }: Drop) {
    if (dragType !== 'COSTUME') return
    const selectedCostume = costumes[selected]
    const data = { targetId: target!.id, index, newIndex }
    vm.reorderCostume(data.targetId, index, newIndex)
    captureEvent(vm, null, { eventType: 'reorderCostume', data })
    if (selectedCostume) select(costumes.indexOf(selectedCostume))
  }

  return (
    <AssetPanel
      buttons={buttons}
      items={costumes.map(costume => ({
        name: costume.name,
        assetId: costume.assetId,
        dragPayload: costume,
      }))}
      dragType="COSTUME"
      selectedItemIndex={selected}
      onItemClick={handleSelectCostume}
      onDeleteClick={costumes.length > 1 ? handleDeleteCostume : undefined}
      onDuplicateClick={index => void vm.duplicateCostume(index)}
      onShowEditor={() => store.dispatch(openPaint())}
      onDrop={handleDrop}
    >
      {showPaint && (
        <LazyPaintEditor selectedCostumeIndex={selected} onCancel={() => store.dispatch(closePaint())} />
      )}
      {costumeLibrary && (
        <LazyMaterialLibrary
          libraryType="CHARACTER"
          onRequestClose={() => store.dispatch(closeCostumeLibrary())}
        />
      )}
      {backdropLibrary && (
        <LazyMaterialLibrary
          libraryType="BACKGROUND"
          onRequestClose={() => store.dispatch(closeBackdropLibrary())}
        />
      )}
      {cameraCapture && (
        <CameraModal onNewCostume={addPicture} onClose={() => store.dispatch(closeCameraCapture())} />
      )}
    </AssetPanel>
  )
}

/** The ways to add a costume or backdrop. */
function useAddButtons(
  addCostume: (costume: CostumeRecord & { md5: string }) => unknown,
  addPicture: (data: FileContent, mimeType: string, name: string) => unknown,
): [ActionMenuButton, ...ActionMenuButton[]] {
  const { vm, store } = useSession()
  const { formatMessage } = useIntl()
  const fileInput = useRef<HTMLInputElement>(null)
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
  return [main, ...(isIpad ? [] : fromDevice), blank, fromLibrary]
}
